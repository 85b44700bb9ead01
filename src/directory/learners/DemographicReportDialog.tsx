/*
 * Shows the report in a window before it is printed. The preview and the print get the same
 * `report` object, so the paper holds what the reader has just seen.
 */
import { useState } from 'react';
import { describeRequestError } from '@/app/http/reply';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { DemographicReport, type DemographicReportProps, printDemographicReport } from './DemographicReport';

type Props = { report: DemographicReportProps; onClose: () => void };

export function DemographicReportDialog({ report, onClose }: Props) {
  // An empty text means that there is nothing to tell, and the notice is left out.
  const [problem, setProblem] = useState('');

  // Printing starts directly in the click handler, with nothing awaited before it. The old message
  // goes first, so that a second try doesn't stand beside the first one's failure.
  function print() {
    setProblem('');
    printDemographicReport(report).catch((failure) =>
      setProblem(describeRequestError(failure, 'The report could not be printed.')),
    );
  }

  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Authorized learner records"
      title="Learner profile report"
      onClose={onClose}
      footer={
        <>
          {problem && <Notice tone="warning">{problem}</Notice>}
          <Button onClick={onClose}>Close</Button>
          <Button variant="primary" onClick={print}>
            Print / Save PDF
          </Button>
        </>
      }
    >
      <DemographicReport {...report} />
    </ModalDialog>
  );
}
