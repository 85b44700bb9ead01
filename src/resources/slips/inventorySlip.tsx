/*
 * Builds the slip for a borrowing request: the facts of the loan, an inspection of each item, the
 * notes and the signatures. The request may be partial, so most gaps get a wording of their own
 * here or a dash when the sheet is drawn. The result is plain data with React content inside its
 * sections; SlipSheet does the layout. The builder is asynchronous only because the QR image is.
 */
import type { BorrowedItem, BorrowingRequest } from '../borrowing/api';
import { formatInventoryDate, formatPeriod } from '../inventory/formats';
import { inventorySignatories } from './inventorySignatories';
import type { SlipDocument } from './slipDocument';
import { ConditionChecklist, lostRemarks, Remarks, signatureSection } from './slipParts';
import { transactionQrDataUrl, transactionVerificationUrl } from './transactionQr';

/**
 * Prints the same list of boxes twice, for release and for return, so that the two can be
 * compared. Each list takes its stored ticks if it has any, and otherwise those that its condition
 * implies.
 */
function ItemInspection({ item }: { item: BorrowedItem }) {
  const { equipment_number, serial_number, quantity, unit } = item;
  // Empty texts and a quantity of 0 count as missing: an item with only the serial number S1 reads
  // "No equipment number · S1 · 1 pc".
  const facts = [
    equipment_number || 'No equipment number',
    serial_number || 'No serial',
    `${quantity || 1} ${unit || 'pc'}`,
  ];
  // At return, the recorded condition goes before the one the borrower gave. With neither
  // condition and no stored ticks, all boxes stay empty.
  return (
    <div className="slip-item">
      <h4>{item.item_name || item.inventory_name || '—'}</h4>
      <p>{facts.join(' · ')}</p>
      <ConditionChecklist
        heading="At release"
        kind="item"
        stored={item.release_condition_checklist}
        condition={item.release_condition}
      />
      <ConditionChecklist
        heading="At return"
        kind="item"
        stored={item.return_condition_checklist}
        condition={item.return_condition || item.borrower_return_condition}
      />
    </div>
  );
}

/**
 * A loss is told before anything else: with the note "Left on a bus" it reads "Recorded as lost.
 * Left on a bus", and without a note just "Recorded as lost".
 */
function returnNotes(request: Partial<BorrowingRequest>): string {
  const notes = request.return_remarks || request.return_request_remarks;
  if (request.return_status === 'lost') return lostRemarks(notes);
  // With no notes, the return date decides: "None" once the request has come back, "Pending" until
  // then.
  return notes || (request.returned_at ? 'None' : 'Pending');
}

/** What a learner signs on borrowing equipment and on bringing it back. */
export async function buildInventorySlip(
  request: Partial<BorrowingRequest>,
  school: SlipDocument['school'] = {},
): Promise<SlipDocument> {
  const { grade_name, section_name, usage_start_at, usage_end_at } = request;
  // A request without a list of items is taken as its own single item, so its own fields fill the
  // inspection. An empty list is kept as it is and prints no items.
  const items: readonly BorrowedItem[] = request.items ?? [request];
  // The QR image and the readable link are made from the same request and must stay so, or the
  // paper would name two addresses. A missing id shows as 0 in the subtitle and in both of them.
  return {
    title: 'Inventory Borrower and Return Slip',
    subtitle: `Request #${request.id ?? 0} · ${request.location_name || 'Workshop / laboratory inventory'}`,
    school,
    qrDataUrl: await transactionQrDataUrl('inventory', request),
    verificationUrl: transactionVerificationUrl('inventory', request),
    meta: [
      ['Borrower', request.borrower_name],
      ['LRN', request.borrower_lrn],
      ['Grade / section', `${grade_name ?? ''} ${section_name ?? ''}`.trim()],
      ['Subject', request.subject_name || request.schedule?.subject_name],
      ['Class period', formatPeriod(usage_start_at, usage_end_at)],
      ['Purpose', request.purpose],
      ['Release date / time', formatInventoryDate(request.released_at)],
      ['Due / same-day return', formatInventoryDate(request.return_due_date)],
      ['Returned date / time', formatInventoryDate(request.returned_at)],
    ],
    sections: [
      {
        title: 'Borrowed item inspection',
        content: (
          <>
            {items.map((item, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the items are only read
              <ItemInspection key={index} item={item} />
            ))}
          </>
        ),
      },
      {
        title: 'Release and return notes',
        content: (
          <>
            <Remarks label="Release">{request.release_remarks || 'None'}</Remarks>
            <Remarks label="Return">{returnNotes(request)}</Remarks>
          </>
        ),
      },
      signatureSection(inventorySignatories(request)),
    ],
  };
}
