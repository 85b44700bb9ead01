/*
 * Loads one borrowing request by mode and id and shows it in a dialog, passing the person and item
 * openers on to BorrowingRecord. The footer hangs on the loaded request: the slip is built from
 * it, and the workflow buttons also need an onAction and no unsent action waiting for the same id.
 * Until data arrives, a state panel stands in for the body and shows either loading or the error
 * with a retry.
 */
import { isNativeShell } from '@/app/config/config';
import { useWorkspace } from '@/app/shell/workspace';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { type BorrowingMode, getBorrowing } from '../../borrowing/api';
import { useUnsentActions } from '../../borrowing/useUnsentActions';
import { type WorkflowAction, workflowSteps } from '../../borrowing/workflow/actions';
import { PrintButtons } from '../../PrintButtons';
import { buildInventorySlip } from '../../slips/inventorySlip';
import { useKeptLoad } from '../../useKeptLoad';
import { BorrowingRecord } from './BorrowingRecord';
import type { OpenedRequest, RecordOpeners } from './openers';

type Props = Pick<RecordOpeners, 'openPerson' | 'openItem'> & {
  /**
   * Only the id is certain here; the other fields may be missing until the load is done.
   */
  record: OpenedRequest;
  mode: BorrowingMode;
  onClose: () => void;
  onAction?: (action: WorkflowAction) => void;
};

/** A borrowing request with everything that is connected to it. */
export function BorrowingRecordModal({ record, mode, onClose, onAction, ...openers }: Props) {
  const { school } = useWorkspace().nimbraContext;
  // Mode and id together make the key, because the same request number is read from a different
  // address in each mode, such as releases/8 and requests/8.
  const { data, error, reload } = useKeptLoad(
    'borrowing-record',
    { mode, id: record.id },
    (signal) => getBorrowing(mode, record.id, signal),
    { fallback: 'Borrowing details could not be loaded.' },
  );
  // A reply can come without a request. The footer then stays empty, and the body falls back to
  // the record that the dialog was opened with.
  const request = data?.data;
  // Without an entry for this id the chain gives undefined, so the comparison is false and the
  // workflow buttons stay.
  const waits = useUnsentActions().get(record.id)?.refusal === '';
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Connected borrowing record"
      title={`Request #${record.id}`}
      onClose={onClose}
      footer={
        request && (
          <>
            <PrintButtons
              print="Print combined slip"
              slips={async () => [await buildInventorySlip(request, school)]}
            />
            {waits && <Badge tone="warning">Waits on this device</Badge>}
            {onAction &&
              !waits &&
              workflowSteps(mode, request).map(({ kind, label, variant }) => (
                <Button key={kind} variant={variant} onClick={() => onAction({ kind, record: request })}>
                  {label}
                </Button>
              ))}
          </>
        )
      }
    >
      {data ? (
        <>
          {data.cachedAt && (
            <Notice tone="warning" title="Offline record">
              This complete borrowing record was cached on the device.{' '}
              {isNativeShell
                ? 'Eligible actions will be synchronized after reconnecting.'
                : 'Reconnect to record anything.'}
            </Notice>
          )}
          <BorrowingRecord request={request ?? record} {...openers} />
        </>
      ) : (
        <StatePanel
          type={error ? 'error' : 'loading'}
          title={error ? undefined : 'Loading complete request'}
          message={error}
          onRetry={reload}
        />
      )}
    </ModalDialog>
  );
}
