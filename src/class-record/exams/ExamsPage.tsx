import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { LearnerExams } from './catalogue/LearnerExams';
import { StaffExams } from './courses/StaffExams';
import { ExamHall } from './session/ExamHall';

/** The examinations of the connected learning system: learners take them, staff look after them. */
export function ExamsPage() {
  const { access } = useWorkspace();
  if (access.isStudent) {
    return (
      <ExamHall>
        {({ launch, launching }) => (
          <LearnerExams
            action={(exam) => (
              <Button variant="primary" busy={launching === exam.id} onClick={() => launch(exam)}>
                {launching === exam.id ? 'Verifying location…' : 'Take exam'}
              </Button>
            )}
          />
        )}
      </ExamHall>
    );
  }
  return access.isFamily ? <LearnerExams /> : <StaffExams />;
}
