/*
 * Confirms a new borrowing request with its QR code, the item and the lesson it is for, and offers
 * to print the slip. It takes everything shown from the request it is given; only the slip is
 * prepared separately, from the request's id and the school.
 */
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { formatInventoryDate } from '../../inventory/formats';
import { PrintButtons } from '../../PrintButtons';
import { TransactionQrFigure } from '../../slips/TransactionQrFigure';
import type { BorrowingRequest } from '../records';
import { ownSlip } from './ownSlip';

type Props = { request: BorrowingRequest; onClose: () => void };

/** What a learner shows at the storeroom. */
export function CreatedRequestDialog({ request, onClose }: Props) {
  const { school } = useWorkspace().nimbraContext;
  const { id, item_name, subject_name, supervising_teacher_name, usage_start_at } = request;
  const lesson = [
    subject_name,
    supervising_teacher_name || 'Assigned teacher',
    formatInventoryDate(usage_start_at),
  ];
  // It is open for as long as it is rendered, so the caller closes it by no longer rendering it
  // after onClose. The slip is passed as a function, so nothing is prepared merely by showing the
  // dialog.
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="Borrowing transaction created"
      title={`Request #${id}`}
      onClose={onClose}
      footer={
        <>
          <PrintButtons print="Print now" slips={() => ownSlip(id, school)} />
          <Button variant="primary" onClick={onClose}>
            Done — teacher may print later
          </Button>
        </>
      }
    >
      <TransactionQrFigure system="inventory" record={request} />
      <p>
        <strong>{item_name}</strong>
        <br />
        {lesson.filter(Boolean).join(' · ')}
      </p>
      <p>
        Show this QR transaction to the assigned subject teacher or custodian. The teacher may print and sign
        now or select this record later for bulk printing. The same slip is used again for the signed return
        inspection.
      </p>
    </ModalDialog>
  );
}
