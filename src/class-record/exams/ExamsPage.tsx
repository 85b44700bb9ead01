/*
 * Picks the view by the reader's access. Families get the learner's list without a launch button,
 * and the others who are not students get the staff view. For students ExamHall surrounds the list
 * and hands down launch and the id of the exam being launched, so that just that exam's button
 * turns busy.
 */
import { OfOneYear } from '@/app/routes/OfOneYear';
import { useAddressOfScope } from '@/app/shell/useAddressOfScope';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { LearnerExams } from './catalogue/LearnerExams';
import { StaffExams } from './courses/StaffExams';
import { ExamHall } from './session/ExamHall';

/** The examinations of the connected learning system: learners take them, staff look after them. */
export function ExamsPage() {
  const { access } = useWorkspace();
  useAddressOfScope();
  if (!access.isStudent) return <OfOneYear>{access.isFamily ? <LearnerExams /> : <StaffExams />}</OfOneYear>;
  return (
    <ExamHall>
      {({ launch, launching }) => (
        <OfOneYear>
          <LearnerExams
            action={(exam) => (
              <Button variant="primary" busy={launching === exam.id} onClick={() => launch(exam)}>
                {launching === exam.id ? 'Verifying location…' : 'Take exam'}
              </Button>
            )}
          />
        </OfOneYear>
      )}
    </ExamHall>
  );
}
