/*
 * Shows the facts, the progress and the teachers of one subject. The subject holds only the ids of
 * its teachers; their records come from the learner's overview data, and a click on one passes it
 * to onOpen.
 */
import { FactList } from '@/app/ui/FactList';
import type { OverviewSubject, OverviewTeacher, StudentOverview } from '../records';
import { periodWord, subjectClass, subjectPeriods } from './overviewLists';
import { RecordedTaskProgress } from './RecordedTaskProgress';
import { TeacherList } from './TeacherList';

type Props = {
  subject: OverviewSubject;
  data: StudentOverview;
  periodMode?: string | null;
  onOpen: (teacher: OverviewTeacher) => void;
};

export function SubjectDetails({ subject, data, periodMode, onOpen }: Props) {
  const { description, progress, curriculum, teacher_ids } = subject;
  // Keeps the order of the overview data, not that of teacher_ids, and leaves out an id that has
  // no record there. If nothing matches, a sentence takes the place of the list.
  const teachers = (data.teachers ?? []).filter(({ id }) => teacher_ids.includes(id));
  return (
    <>
      <FactList
        facts={[
          ['Subject classification', subjectClass(subject, 'Specialized')],
          ['Curriculum', curriculum?.toUpperCase()],
          [`${periodWord(periodMode)}s`, subjectPeriods(subject)],
          ['Recorded assessment tasks', progress && `${progress.recorded} / ${progress.total}`],
        ]}
      />
      {description && <p>{description}</p>}
      <RecordedTaskProgress progress={progress} />
      {data.progress_basis && <p>{data.progress_basis}</p>}
      <h3>Subject teachers</h3>
      {teachers.length > 0 ? (
        <TeacherList teachers={teachers} subjects={data.subjects ?? []} onOpen={onOpen} />
      ) : (
        <p>No linked teachers are assigned yet.</p>
      )}
    </>
  );
}
