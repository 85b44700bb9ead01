/*
 * Turns items, transactions, categories and locations into lines of one shape, so that a single
 * table can show and search them all. The kind of the answer decides which fields fill the columns
 * and which opener a press calls. The openers are passed in and wrapped in functions here, so
 * nothing opens until a line is pressed.
 */
import { counted, grouped } from '@/app/ui/counted';
import { borrowerOf } from '../../borrower';
import type { FigureRecords } from '../dashboardFigures';
import { titleCaseOrUnknown } from '../formats';
import type { Pictured } from '../icons';
import type { RecordOpeners } from '../records/openers';

/** A record behind a figure, whatever its kind. */
export type FigureLine = {
  /**
   * Unique among the records of one kind only; an item and a location may share a number. One
   * answer holds a single kind, so it serves as the row key.
   */
  id: number;
  record: Pictured;
  name: string;
  code: string | null | undefined;
  place: string | null | undefined;
  state: string;
  /** What a press shows. */
  details: string;
  /**
   * Absent when there is nothing to show. Callers must check it, and the details column shows a
   * dash in that case.
   */
  open?: () => void;
};

type Openers = Pick<RecordOpeners, 'openItem' | 'openPerson' | 'openDetails'>;

export function figureLines(
  found: FigureRecords,
  { openItem, openPerson, openDetails }: Openers,
): FigureLine[] {
  // There is no default case: with strict checks, a new kind of record fails to compile until it
  // is given its lines here.
  switch (found.kind) {
    case 'item':
      return found.rows.map((item) => ({
        id: item.id,
        record: item,
        name: item.name,
        code: item.category_name || item.code,
        place: item.location_name,
        state: `${grouped(item.available_qty)} available`,
        details: 'Item details',
        open: () => openItem({ inventory_item_id: item.id, name: item.name }),
      }));
    case 'transaction':
      return found.rows.map((transaction) => {
        // May be missing, and then the line has no opener, though a borrower's name or the
        // location can still be shown as its place.
        const borrower = borrowerOf(transaction);
        return {
          id: transaction.id,
          record: transaction,
          name: transaction.item_name,
          code: transaction.item_code,
          place: transaction.borrower_name || transaction.location_name,
          state: titleCaseOrUnknown(transaction.status),
          details: 'Borrower profile',
          open: borrower ? () => openPerson(borrower) : undefined,
        };
      });
    case 'category':
      return found.rows.map((category) => ({
        id: category.id,
        record: category,
        name: category.name,
        code: category.type,
        place: category.description,
        state: `${grouped(category.available_quantity)} available`,
        details: 'Record details',
        open: () => openDetails(category, category.name, 'Inventory category'),
      }));
    case 'location':
      // The code wins over the room type, whose underscores become spaces: science_lab reads
      // "science lab". A location without an item count is shown as having 0 items.
      return found.rows.map((location) => ({
        id: location.id,
        record: location,
        name: location.name,
        code: location.code || location.room_type?.replaceAll('_', ' '),
        place: location.linked_room_name || location.building || location.description,
        state: counted(location.item_count ?? 0, 'item'),
        details: 'Record details',
        open: () => openDetails(location, location.name, 'Inventory location'),
      }));
  }
}
