/*
 * Shows a learner's result for the selected term on the same kind of card that carries grades,
 * marked as a preview until the record is finalized. The grade comes from `termGradeOf`, and the
 * weighted scores come from the term's stored summary or, failing that, the learner's current
 * summary. The footer leads on to the learner's full record.
 */
import { Button } from '@/app/ui/Button';
import { learnerSortName } from '@/papers/learnerOrder';
import { gradeDescriptor } from '../../gradeBands';
import { termGradeOf } from '../../scores';
import type { ClassRecord, ClassRecordLearner } from '../../types';
import { ClassRecordDialog } from '../../views/ClassRecordDialog';
import { GradeCard } from '../../views/GradeCard';
import type { ClassRecordPageState } from '../useClassRecord';

type Props = { page: ClassRecordPageState; record: ClassRecord; learner: ClassRecordLearner };

/** A learner's term grade as the learner will see it. */
export function GradePreviewDialog({ page, record, learner }: Props) {
  const { term } = page.selection;
  const { load, periods } = record;
  const name = learnerSortName(learner);
  const grade = termGradeOf(learner, term, periods);
  // Each weighted score falls back on its own when the term summary lacks it. The fallback uses
  // `??`, so a stored 0 stays 0 and does not give way to the other source.
  const ofTerm = learner.period_summaries?.[term];
  const components = learner.summary?.components;
  // The same id goes into the subject's `teacher_ids` and the `teachers` list, so the two still
  // match when the load has no teacher and both hold 0.
  const teacherId = load.teacher_id ?? 0;
  return (
    <ClassRecordDialog
      title={`${name} · Term ${term} result`}
      onClose={page.closeDialog}
      footer={<Button onClick={() => page.openLearner(learner)}>View assessment details</Button>}
    >
      <GradeCard
        preview={!record.is_finalized}
        periodMode="terms"
        subject={{ id: load.subject?.id ?? 0, name: load.subject?.name ?? '', teacher_ids: [teacherId] }}
        result={{
          period: term,
          grade,
          written_work: ofTerm?.written_work_ws ?? components?.written_work?.weighted_score,
          performance_task: ofTerm?.performance_task_ws ?? components?.performance_task?.weighted_score,
          summative_test: ofTerm?.quarterly_exam_ws ?? components?.quarterly_exam?.weighted_score,
          remarks: gradeDescriptor(grade),
        }}
        teachers={[{ id: teacherId, name: load.teacher || 'Subject teacher' }]}
        student={{ name, lrn: learner.lrn, grade: load.section?.grade, section: load.section?.name }}
      />
    </ClassRecordDialog>
  );
}
