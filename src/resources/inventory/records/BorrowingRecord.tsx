/*
 * Lays out one borrowing request: its QR figure, the people and class behind it, its dates and
 * stages, and a card for each borrowed item. The request arrives whole as a prop, and the
 * components here keep no state of their own. Names and cards lead to further records through
 * openPerson and openItem. Where an opener or the id it needs is missing, the name's button is
 * disabled and the card gets no click handler.
 */
import type { ReactNode } from 'react';
import { formatTimeRange } from '@/app/dates/clockText';
import { FactList } from '@/app/ui/FactList';
import { NameButton } from '@/app/ui/NameButton';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { borrowerOf } from '../../borrower';
import type { BorrowedItem } from '../../borrowing/api';
import { borrowerReport } from '../../borrowing/workflow/inspection';
import { TransactionQrFigure } from '../../slips/TransactionQrFigure';
import { formatInventoryDate } from '../formats';
import { InventoryStatusPill } from '../InventoryStatusPill';
import { RecordCard, RecordCards } from '../RecordCard';
import type { AccountedItem, OpenedRequest, RecordOpeners } from './openers';
import './BorrowingRecord.css';

/** Without openers it is only read. */
type Props = Partial<Pick<RecordOpeners, 'openPerson' | 'openItem'>> & { request: OpenedRequest };

/**
 * For an empty or missing value no pill is made; the value itself is handed on, and React draws
 * nothing for null, undefined or ''.
 */
const status = (value: string | null | undefined): ReactNode =>
  value && <InventoryStatusPill value={value} />;

function scheduleText({ schedule }: OpenedRequest): string {
  // Returning here keeps the line below from reading the day and times of a schedule that is not
  // there.
  if (!schedule) return 'No matching class schedule';
  return `${schedule.day_of_week ?? ''} · ${formatTimeRange(schedule.time_start, schedule.time_end)}`;
}

/** None for a thing that only the request itself describes. */
function accountedItem({
  id,
  inventory_item_id,
  item_name,
  inventory_name,
}: BorrowedItem): AccountedItem | null {
  // With || an empty item_name also gives way to the inventory's name, which ?? would not do.
  const name = item_name || inventory_name;
  // The inventory id wins over the id of the request's own line: an item with id 5 and
  // inventory_item_id 12 opens as inventory item 12.
  if (inventory_item_id) return { inventory_item_id, name };
  // Here id is that of the line within the request, hence the other key. If it is missing too, the
  // result is null and the card cannot be opened.
  return id ? { request_item_id: id, name } : null;
}

/**
 * Gaps are filled with words or defaults, so a line without quantity and unit reads '1 pc'.
 * Quantity uses ?? and not ||, so that a quantity of 0 is shown as 0.
 */
function BorrowedItemCard({ item, openItem }: { item: BorrowedItem } & Pick<Props, 'openItem'>) {
  const accounted = accountedItem(item);
  return (
    <RecordCard
      record={item}
      title={item.item_name || item.inventory_name || 'Inventory item'}
      onOpen={openItem && accounted ? () => openItem(accounted) : undefined}
    >
      <span>
        {item.equipment_number || item.inventory_code || 'No equipment number'} · {item.quantity ?? 1}{' '}
        {item.unit || 'pc'}
      </span>
      <small>
        {item.serial_number || 'No serial'} · Released {item.release_condition || 'not checked'} · Returned{' '}
        {item.return_condition || 'pending'}
      </small>
    </RecordCard>
  );
}

/** Who borrowed what, for which class, and how far it has come. */
export function BorrowingRecord({ request, openPerson, openItem }: Props) {
  // When no borrower can be made out, the name is still shown but its button is disabled. A photo
  // counts as ready unless profile_photo_ready is exactly false, so a request without that field
  // is treated as having one.
  const borrower = borrowerOf(request);
  // The teacher's row appears when either the id or the name is known. A name alone is shown but
  // cannot be opened, since openPerson needs the id; an id alone is labelled 'Teacher'.
  const { supervising_teacher_user_id: teacherId, supervising_teacher_name: teacherName, schedule } = request;
  // A request that comes without items gives an empty section instead of failing at map.
  const items = request.items ?? [];
  // An empty report leaves its row out altogether, rather than showing a label with nothing beside
  // it.
  const report = borrowerReport(request);
  return (
    <div className="borrowing-record">
      <TransactionQrFigure system="inventory" record={request} />
      <FactList
        facts={[
          [
            'Borrower',
            <NameButton
              key="borrower"
              disabled={!borrower || !openPerson}
              onClick={() => openPerson?.(borrower)}
            >
              <PersonIdentityCell
                learnerId={request.borrower_student_id}
                accountId={request.borrower_user_id}
                ready={request.profile_photo_ready !== false}
                name={request.borrower_name || request.borrower_lrn || 'Borrower'}
                meta={request.borrower_lrn ?? ''}
              />
            </NameButton>,
          ],
          ...(teacherId || teacherName
            ? [
                [
                  'Supervising teacher',
                  <NameButton
                    key="teacher"
                    disabled={!teacherId || !openPerson}
                    onClick={() => teacherId && openPerson?.({ type: 'user', id: teacherId })}
                  >
                    <PersonIdentityCell
                      accountId={teacherId}
                      ready={request.supervising_teacher_profile_photo_ready !== false}
                      name={teacherName ?? 'Teacher'}
                    />
                  </NameButton>,
                ] as const,
              ]
            : []),
          [
            'Schedule',
            <span key="schedule" className="borrowing-record__schedule">
              {scheduleText(request)}
              <small>{schedule?.subject_name || request.subject_name || request.purpose}</small>
            </span>,
          ],
        ]}
      />
      <FactList
        facts={[
          ['Location', request.location_name],
          ['Borrow date', formatInventoryDate(request.borrow_date)],
          ['Due / return', formatInventoryDate(request.return_due_date)],
          ['Approval', status(request.approval_status)],
          ['Release', status(request.release_status)],
          ['Return', status(request.return_status)],
          ['Released by', request.releaser_name],
          ['Returned by', request.returner_name],
          ...(report ? [['Reported by the borrower', report] as const] : []),
        ]}
      />
      <section>
        <p className="eyebrow">Connected equipment</p>
        <h3>Items and inclusions</h3>
        <RecordCards>
          {items.map((item, index) => (
            <BorrowedItemCard key={item.id ?? index} item={item} openItem={openItem} />
          ))}
        </RecordCards>
      </section>
    </div>
  );
}
