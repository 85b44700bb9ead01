/*
 * Shows one of the learner's own requests in a dialog, with buttons to print its slip or to begin
 * a return. The row handed in by the list is shown at once, while a fresh copy is loaded by its id
 * and takes its place on arrival. The refusal, the facts and the return button are worked out from
 * that same copy, so they agree with each other. Nothing is written here: onReturn hands the
 * request to the parent, which opens the next dialog.
 */
import { Undo2 } from 'lucide-react';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { FactList } from '@/app/ui/FactList';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { formatPeriod } from '../../inventory/formats';
import { PrintButtons } from '../../PrintButtons';
import { TransactionQrFigure } from '../../slips/TransactionQrFigure';
import { type BorrowingRequest, getOwnBorrowing } from '../api';
import { canRequestReturn, refusalOf, selfBorrowStatusLabel } from './loanStatus';
import { ownSlip } from './ownSlip';

type Props = {
  /** As the list has it, until it is known how it stands now. */
  request: BorrowingRequest;
  /**
   * Gets the request as it is shown, so the return form starts from the reloaded remarks and
   * condition once they have arrived.
   */
  onReturn: (request: BorrowingRequest) => void;
  onClose: () => void;
};

/** One request of the learner's own, with the code by which a custodian finds it. */
export function OwnRequestDialog({ request: listed, onReturn, onClose }: Props) {
  const { school } = useWorkspace().nimbraContext;
  const { data } = useLoad((signal) => getOwnBorrowing(listed.id, signal), [listed.id]);
  // Until a reply with a request has come, the listed row stands in, so the fields below never
  // read from undefined.
  const request = data?.request ?? listed;
  const { id, usage_start_at, usage_end_at } = request;
  // Empty when there is nothing to tell, or when a return was sent back without remarks; the
  // notice is then left out.
  const refusal = refusalOf(request);
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="Protected borrowing transaction"
      title={`Request #${id}`}
      onClose={onClose}
      footer={
        <>
          <PrintButtons print="Print slip" slips={() => ownSlip(id, school)} />
          {canRequestReturn(request) && (
            <Button variant="primary" icon={Undo2} onClick={() => onReturn(request)}>
              Record return
            </Button>
          )}
          <Button onClick={onClose}>Close</Button>
        </>
      }
    >
      {refusal && (
        <Notice tone="warning" title={selfBorrowStatusLabel(request).text}>
          {refusal}
        </Notice>
      )}
      <TransactionQrFigure system="inventory" record={request} />
      <FactList
        facts={[
          ['Item', request.item_name],
          ['Equipment no.', request.equipment_number],
          ['Serial', request.serial_number],
          ['Subject', request.subject_name],
          ['Teacher', request.supervising_teacher_name],
          ['Class period', formatPeriod(usage_start_at, usage_end_at)],
          ['Release', request.release_status],
          ['Return', request.return_status],
        ]}
      />
      <p>
        This protected view and its printable form use the same QR transaction identity. Keep the signed
        release and return slip for future reference.
      </p>
    </ModalDialog>
  );
}
