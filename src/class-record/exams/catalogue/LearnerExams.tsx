/*
 * Lays out the exam page for learners and their families: filters on top, the list below and a
 * button that loads it again. One catalogue object feeds both parts, so a changed filter reaches
 * the list through the hook and not through this component. A caller that passes no action gets a
 * plain note in each row instead of a button.
 */
import { RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '@/app/ui/Button';
import { WorkPage } from '@/app/ui/WorkPage';
import type { ExamListEntry } from '../records';
import { CataloguePanel } from './CataloguePanel';
import { ExamFilterFields } from './ExamFilterFields';
import { useExamCatalogue } from './useExamCatalogue';

type Props = {
  /** The button that opens an examination. Parents only see that it is open. */
  action?: (exam: ExamListEntry) => ReactNode;
};

/** What the learner's section may write now. */
export function LearnerExams({ action = () => <small>Taken with the learner’s own account</small> }: Props) {
  // As this is not the staff view, the catalogue asks for no grades or sections, and the filter
  // fields show just term and subject.
  const catalogue = useExamCatalogue({ isStaff: false });
  const { exams, filters, setFilters, integrated } = catalogue;
  return (
    <WorkPage
      eyebrow="Tavrel · Quillet Learning System"
      title="Quillet Courses & Assessments"
      description="Only exams currently available to your section are shown."
      actions={
        <Button icon={RefreshCw} disabled={exams.loading} onClick={exams.reload}>
          Refresh
        </Button>
      }
      choices={<ExamFilterFields filters={filters} subjects={integrated} onChange={setFilters} />}
    >
      <CataloguePanel
        catalogue={catalogue}
        empty={{
          title: 'No exam is available right now',
          message: 'Your teacher will publish an exam here when it is ready.',
        }}
        action={action}
      />
    </WorkPage>
  );
}
