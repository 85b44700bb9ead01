/*
 * Shows the chosen learner's record in a dialog, to be printed or exported. The dialog is open as
 * long as the page has a learner, and closing it goes through the page. Loading, an error and the
 * record each appear as the report request stands.
 */
import { Printer } from 'lucide-react';
import { useEffect, useState } from 'react';
import { printAlone, printElement } from '@/app/export/printElement';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { StatePanel } from '@/app/ui/StatePanel';
import { CardPdfButtons } from './CardPdfButtons';
import { ExportLine } from './ExportLine';
import { learnerOf, schoolFormDefinitions } from './formDefinitions';
import { RecordPaper } from './RecordPaper';
import type { CardExports } from './useCardExports';
import type { SchoolForms } from './useSchoolForms';

type Props = { page: SchoolForms; exports: CardExports };

/** The record of the learner whom the user has chosen from the roster. */
export function RecordDialog({ page, exports }: Props) {
  // State instead of a ref, because the effect below has to run again whenever the paper element
  // appears or goes away with the record.
  const [paper, setPaper] = useState<HTMLDivElement | null>(null);
  // What printAlone returns serves as the effect's cleanup, so a paper that leaves the dialog no
  // longer takes part in printing.
  useEffect(() => (paper ? printAlone(paper) : undefined), [paper]);
  const { report, form } = page;
  const { title } = schoolFormDefinitions[form];
  // Also the title handed to printing, such as “School Form 9 · Learner 121, Ana”. Until the
  // report is there, the filter drops the missing name and the form's title stands alone.
  const name = [title, report.data && learnerOf(report.data)?.name].filter(Boolean).join(' · ');
  return (
    <ModalDialog
      open={Boolean(page.learner)}
      size="xl"
      eyebrow="Official learner record"
      title={name}
      onClose={page.close}
      footer={
        <>
          <Button onClick={page.close}>Close</Button>
          <Button
            icon={Printer}
            disabled={!report.data}
            onClick={() => paper && void printElement(paper, name)}
          >
            Print / PDF
          </Button>
          <CardPdfButtons page={page} exports={exports} />
        </>
      }
    >
      <ExportLine exports={exports} />
      {report.loading && <StatePanel compact title={`Preparing ${title}`} />}
      {report.error && <StatePanel type="error" compact message={report.error} onRetry={report.reload} />}
      {report.data && <RecordPaper form={form} record={report.data} inDialog paper={setPaper} />}
    </ModalDialog>
  );
}
