/*
 * Loads one borrowing request by its id, shows its record and offers its slip for printing. A
 * forbidden or missing request replaces the whole page, while other failures show an error with a
 * retry inside it. The slip is built from the loaded record, so the print button waits for it.
 */
import { replyStatus } from '@/app/http/send';
import { useLoad } from '@/app/http/useLoad';
import { refusals } from '@/app/routes/guardRules';
import { useWorkspace } from '@/app/shell/workspace';
import { StatePanel } from '@/app/ui/StatePanel';
import { WorkPage } from '@/app/ui/WorkPage';
import { BorrowingRecord } from '../../inventory/records/BorrowingRecord';
import { PrintButtons } from '../../PrintButtons';
import { buildInventorySlip } from '../../slips/inventorySlip';
import { getBorrowing } from '../api';

/** The one request that the code on a slip names, for the teacher who signs it: to read and to print. */
export function SignedRequestPage({ id }: { id: number }) {
  const { school } = useWorkspace().nimbraContext;
  const {
    data: request,
    error,
    failure,
    reload,
  } = useLoad((signal) => getBorrowing('requests', id, signal), [id], {
    fallback: 'This protected borrowing transaction could not be opened.',
  });
  // Both statuses lead to the same panel, so a missing request looks like a forbidden one. Without
  // a reply status the 0 matches neither.
  if ([403, 404].includes(replyStatus(failure) ?? 0)) {
    return <StatePanel type="forbidden" wholePage {...refusals.inventory} />;
  }
  return (
    <WorkPage
      eyebrow="Protected borrowing transaction"
      title={`Request #${id}`}
      actions={
        request && (
          <PrintButtons print="Print slip" slips={async () => [await buildInventorySlip(request, school)]} />
        )
      }
    >
      {request ? (
        <BorrowingRecord request={request} />
      ) : (
        <StatePanel type={error ? 'error' : 'loading'} message={error} onRetry={reload} />
      )}
    </WorkPage>
  );
}
