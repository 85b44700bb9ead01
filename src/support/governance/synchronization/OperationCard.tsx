/*
 * Shows one offline attendance change with its state and facts, and offers to try it again unless
 * it is synchronized. The button runs retry through useOperation, which tells the card whether it
 * is busy and how the run ended. A failed run shows its text as a notice on the card; after a
 * successful one the ledger is loaded anew and the card gets its new record.
 */
import { RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { dateLabel } from '@/app/dates/calendarDates';
import { momentText } from '@/app/dates/clock';
import { useOperation } from '@/app/http/useOperation';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { FactList } from '@/app/ui/FactList';
import { Notice } from '@/app/ui/Notice';
import { titleCaseText } from '@/directory/recordRules';
import { retrySynchronizationRecord } from './api';
import type { SynchronizationRecord } from './records';

/**
 * There is no fallback in the lookup, so a new status needs its tone here.
 */
const tones = { pending: 'info', synchronized: 'success', failed: 'danger', conflicting: 'warning' } as const;

type Props = { record: SynchronizationRecord; reload: () => Promise<void> };

/** One change that was made offline. Each is tried again by itself, while others may be under way. */
export function OperationCard({ record, reload }: Props) {
  const { busy, outcome, run } = useOperation();
  // The hook gives null while nothing runs; anything else blocks the button.
  const isBusy = busy !== null;
  const { uuid, status, student, section, attendance_date, requested_status, last_sync } = record;

  // The order matters: the ledger is read only after the server has answered the retry, or it
  // could still show the old state. If the retry is refused, the error skips the reload and
  // reaches run, which turns it into the outcome shown below. As the reload is awaited too, the
  // button stays busy until the ledger has arrived.
  async function retry() {
    await retrySynchronizationRecord(record.id);
    await reload();
  }
  return (
    <Card className="report-case" label={student}>
      <p className="report-case__state">
        <Badge tone={tones[status]}>{titleCaseText(status)}</Badge>
        Request {uuid}
      </p>
      <div>
        <h2>{student}</h2>
        <p>
          {section} · {dateLabel(attendance_date)} · requested{' '}
          <strong>{titleCaseText(requested_status ?? '')}</strong>
        </p>
      </div>
      <FactList
        className={status === 'failed' || status === 'conflicting' ? 'report-facts--alarming' : ''}
        facts={[
          [
            'Device and user',
            <Two key="who" first={record.device} second={record.user || 'Authorized learner'} />,
          ],
          ['Last synchronization', last_sync ? momentText(last_sync) : 'Not attempted'],
          [
            'Retry status',
            <Two
              key="retry"
              first={`${record.retry_count} retries`}
              second={
                record.retry_status || (
                  <>
                    Automatic/
                    <wbr />
                    idempotent
                  </>
                )
              }
            />,
          ],
          ['Resolution rule', titleCaseText(record.resolution_rule ?? '')],
        ]}
      />
      {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
      {status !== 'synchronized' && (
        <div className="report-case__actions" data-print="hide">
          <Button icon={RefreshCw} busy={isBusy} disabled={isBusy} onClick={() => void run('retry', retry)}>
            {isBusy ? 'Checking…' : 'Safe retry'}
          </Button>
        </div>
      )}
    </Card>
  );
}

/**
 * Puts two values on separate lines of one fact. The first may be null, which leaves its line
 * empty. The second may be markup, as the retry status needs a place where a long word can break.
 */
const Two = ({ first, second }: { first: string | null; second: ReactNode }) => (
  <>
    {first}
    <br />
    {second}
  </>
);
