/*
 * Shows the running step with its share done and a way to cancel, and otherwise the outcome of the
 * last export. A running step takes precedence, so an earlier outcome is hidden meanwhile.
 */
import { Button } from '@/app/ui/Button';
import { OutcomeNotice } from '@/app/ui/OutcomeNotice';
import { ProgressBar } from '@/app/ui/ProgressBar';
import type { CardExports } from './useCardExports';
import './ExportLine.css';

/** How far an export is, and how the last one ended. */
export function ExportLine({ exports: { step, outcome, cancel } }: { exports: CardExports }) {
  if (step) {
    return (
      <div className="export-line" data-print="hide">
        <span role="status">{step.text}</span>
        <ProgressBar label="Download" value={(step.done / step.total) * 100} />
        <Button size="sm" onClick={cancel}>
          Cancel
        </Button>
      </div>
    );
  }
  return <OutcomeNotice outcome={outcome} />;
}
