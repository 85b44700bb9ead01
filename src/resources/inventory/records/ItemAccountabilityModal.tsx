/*
 * Loads the accountability of one item and shows its facts followed by those who hold it now. The
 * holders are joined from active requests and active transactions, and each can lead to the
 * learner or the teacher behind it. The footer prints from the same loaded data through
 * itemAccountabilityDocument, whose rows come from the full lists and not from the active ones
 * shown here.
 */
import { UserRound } from 'lucide-react';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { FactList } from '@/app/ui/FactList';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { StatePanel } from '@/app/ui/StatePanel';
import { PrintButtons } from '../../PrintButtons';
import { type AccountabilityRow, getItemAccountability, type InventoryItem } from '../api';
import { formatInventoryDate } from '../formats';
import { InventoryStatusPill } from '../InventoryStatusPill';
import { InventoryVisual } from '../InventoryVisual';
import { itemAccountabilityDocument } from './itemDocument';
import type { AccountedItem, RecordOpeners } from './openers';
import './ItemAccountabilityModal.css';

/**
 * The item may be named by its own id or by the id of a request item, so its facts are taken from
 * the loaded data and not from this prop.
 */
type Props = Pick<RecordOpeners, 'openPerson'> & { item: AccountedItem; onClose: () => void };

/**
 * Missing quantities count as 0: with 3 of 10 available and the unit "pcs" the fact reads "3 / 10
 * pcs", and with nothing known "0 / 0".
 */
function ItemFacts({ item }: { item: InventoryItem }) {
  return (
    <>
      <div className="accounted-item">
        <InventoryVisual record={item} size="xl" />
        <div>
          <p className="eyebrow">{item.category_name || 'Inventory item'}</p>
          <h3>{item.name}</h3>
          <p>{item.location_name || 'No location assigned'}</p>
        </div>
      </div>
      <FactList
        facts={[
          ['Code', item.code || item.property_number],
          ['Serial', item.serial_number],
          ['Location', item.location_name],
          ['Available', `${item.available_qty ?? 0} / ${item.quantity ?? 0} ${item.unit ?? ''}`],
          ['Condition', item.condition && <InventoryStatusPill value={item.condition} />],
          ['Custodian', item.custodian_name],
        ]}
      />
    </>
  );
}

/**
 * Rows come from requests as well as transactions, so status and due date each have a second field
 * to fall back on. The return status goes first: a row with both shows how its return stands. A
 * person button appears only where the row has that person's id.
 */
function Holder({ row, openPerson }: { row: AccountabilityRow } & Pick<RecordOpeners, 'openPerson'>) {
  // As constants the two ids keep their narrowed type inside the click handlers, where a check on
  // row's own property would not carry over.
  const { borrower_student_id: learnerId, supervising_teacher_user_id: teacherId } = row;
  return (
    <li>
      <strong>
        #{row.id} · {row.borrower_name || 'Nimbra borrower'}
      </strong>
      <span>
        <InventoryStatusPill value={row.return_status || row.status} /> Due{' '}
        {formatInventoryDate(row.return_due_date || row.due_time)}
      </span>
      <span className="item-holders__people">
        {learnerId && (
          <Button size="sm" icon={UserRound} onClick={() => openPerson({ type: 'student', id: learnerId })}>
            Learner details
          </Button>
        )}
        {teacherId && (
          <Button size="sm" onClick={() => openPerson({ type: 'user', id: teacherId })}>
            {row.supervising_teacher_name || 'Teacher'}
          </Button>
        )}
      </span>
    </li>
  );
}

/** An item, who has it now, and who had it before. */
export function ItemAccountabilityModal({ item: opened, openPerson, onClose }: Props) {
  const { school } = useWorkspace().nimbraContext;
  // Compares the item by its content, so a new object with the same ids and name does not start
  // another load.
  const { data, error, reload } = useLoad(
    (signal) => getItemAccountability(opened, signal),
    [JSON.stringify(opened)],
    { fallback: 'Item accountability could not be loaded.' },
  );
  // Stays undefined until the data is here, which the body checks before it maps the rows.
  // Requests come first, then transactions; one person can appear in both.
  const holders = data && [
    ...data.accountability.active_borrowing,
    ...data.accountability.active_transactions,
  ];
  // The title can show the name the item was opened with while loading, and changes to the loaded
  // name afterwards.
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Item accountability"
      title={data?.item.name || opened.name || 'Inventory item'}
      onClose={onClose}
      footer={data && <PrintButtons slips={() => [itemAccountabilityDocument(data, school)]} />}
    >
      {data && holders ? (
        <div className="item-accountability">
          <ItemFacts item={data.item} />
          <section>
            <p className="eyebrow">Current accountability</p>
            <h3>Borrowers and responsible staff</h3>
            {holders.length === 0 && (
              <StatePanel type="empty" compact message="This item has no active borrower." />
            )}
            <ul className="item-holders">
              {holders.map((row, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: requests and transactions may share a number
                <Holder key={index} row={row} openPerson={openPerson} />
              ))}
            </ul>
          </section>
        </div>
      ) : (
        <StatePanel
          type={error ? 'error' : 'loading'}
          title={error ? undefined : 'Loading item accountability'}
          message={error}
          onRetry={reload}
        />
      )}
    </ModalDialog>
  );
}
