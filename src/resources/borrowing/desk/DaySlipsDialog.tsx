/*
 * Shows how many transactions one day had, with buttons to print or save their slips. Opening it
 * loads no slips: at a press PrintButtons calls slips, which collects the ids of the day's
 * requests and then loads the slips by those ids.
 */
import { dateLabel } from '@/app/dates/calendarDates';
import { ShownError } from '@/app/http/reply';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { counted } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { collectRecordIds } from '../../listPage';
import { PrintButtons } from '../../PrintButtons';
import { loadBorrowingSlips } from '../../slips/borrowingSlips';
import { listRequests } from '../api';

/**
 * The count is only displayed; what gets printed comes from a new query by date.
 */
export type Day = { date: string; count: number };

/** The slips of all that was borrowed on one day, whatever the page's filters. */
export function DaySlipsDialog({ day: { date, count }, onClose }: { day: Day; onClose: () => void }) {
  const { school } = useWorkspace().nimbraContext;

  async function slips() {
    // One date serves as both bounds, and the part of the list that collectRecordIds asks for is
    // added to them.
    const ids = await collectRecordIds((page) => listRequests({ from: date, to: date, ...page }));
    // As slips is async, this rejects the promise that PrintButtons hands to printSlips.
    if (ids.length === 0) throw new ShownError('No borrowing transactions were found for this date.');
    return loadBorrowingSlips(ids, school ?? {});
  }

  return (
    <ModalDialog
      open
      eyebrow="Daily inventory borrowing"
      title={dateLabel(date)}
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>Close</Button>
          <PrintButtons
            slips={slips}
            print="Print all"
            pdf="Download one PDF"
            fallback="The daily borrowing slips could not be prepared."
          />
        </>
      }
    >
      <p>
        <strong>{counted(count, 'transaction')}</strong>
      </p>
      <p>
        Each borrowing and return slip prints on its own page with the transaction QR, inspection checklists,
        and accountable signatories.
      </p>
    </ModalDialog>
  );
}
