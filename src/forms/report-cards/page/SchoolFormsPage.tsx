/*
 * Puts together the page of one school form, both for a student and for those who look after
 * sections. SchoolForm makes the two shared objects, the page state and the exports, and hands
 * them whole to the buttons, roster and dialog, which thus work on the same section and learner. A
 * student gets the own record in the page; others get a roster, with a dialog beside it. The tabs
 * come from the form definitions, cut to what the access flags of the workspace allow.
 */
import { RefreshCw } from 'lucide-react';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { StatePanel } from '@/app/ui/StatePanel';
import { TabLinks } from '@/app/ui/TabLinks';
import { WorkPage } from '@/app/ui/WorkPage';
import type { ReportForm } from '../api';
import { CardPdfButtons } from './CardPdfButtons';
import { ExportLine } from './ExportLine';
import { FormFilters } from './FormFilters';
import { schoolFormDefinitions } from './formDefinitions';
import { LearnerRoster } from './LearnerRoster';
import { OwnRecord } from './OwnRecord';
import { RecordDialog } from './RecordDialog';
import { SectionCardsButtons } from './SectionCardsButtons';
import { useCardExports } from './useCardExports';
import { useSchoolForms } from './useSchoolForms';

/** Report cards and permanent records. Each form opens afresh. */
export function SchoolFormsPage({ type }: { type: ReportForm }) {
  // A new key makes React mount SchoolForm anew, so the chosen learner and the export outcome
  // don't carry over to another form; an export still under way is aborted by the unmount.
  return <SchoolForm key={type} form={type} />;
}

function SchoolForm({ form }: { form: ReportForm }) {
  const page = useSchoolForms(form);
  // The id tells the exports when another learner is shown, so that the last outcome is dropped.
  const exports = useCardExports(page.learner?.id);
  const { title, description } = schoolFormDefinitions[form];
  const { isStudent, options, section } = page;
  // A reload with data already there keeps that data on the page instead of the waiting panel.
  const isWaiting = options.loading && !options.data;

  return (
    <WorkPage
      eyebrow="Official learner records"
      title={title}
      about={description}
      actions={
        <>
          {!isStudent && section && <SectionCardsButtons page={page} exports={exports} />}
          <Button icon={RefreshCw} onClick={page.refresh}>
            Refresh
          </Button>
          {isStudent && form === 'sf9' && <CardPdfButtons page={page} exports={exports} />}
        </>
      }
      views={<FormTabs current={form} />}
      outcome={(!page.learner || isStudent) && <ExportLine exports={exports} />}
      choices={!isStudent && page.sections.length > 0 && <FormFilters page={page} />}
    >
      {isWaiting && <StatePanel />}
      {!options.data && options.error && (
        <StatePanel type="error" message={options.error} onRetry={options.reload} />
      )}
      {options.data && !section && (
        <StatePanel type="empty" message="Select an authorized section to view its learner records.">
          {page.sections.length === 0 && (
            <p>{`No ${form === 'sf9b' ? 'senior high ' : ''}section is assigned to you.`}</p>
          )}
        </StatePanel>
      )}
      {section && (isStudent ? <OwnRecord page={page} exports={exports} /> : <LearnerRoster page={page} />)}
      {!isStudent && <RecordDialog page={page} exports={exports} />}
    </WorkPage>
  );
}

function FormTabs({ current }: { current: ReportForm }) {
  const { canViewSchoolForms, canViewSf9 } = useWorkspace().access;
  // sf9 has a permission of its own, sf9b and sf10 share the other: with canViewSf9 alone one form
  // is left, and no tabs are drawn.
  const forms = (Object.keys(schoolFormDefinitions) as ReportForm[]).filter((form) =>
    form === 'sf9' ? canViewSf9 : canViewSchoolForms,
  );
  if (forms.length < 2) return null;
  return (
    <TabLinks
      label="School forms"
      items={forms.map((form) => ({
        to: `/reports/${form}`,
        label: schoolFormDefinitions[form].tab,
        icon: schoolFormDefinitions[form].icon,
        current: form === current,
      }))}
    />
  );
}
