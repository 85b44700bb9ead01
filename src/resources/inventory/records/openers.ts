import type { BorrowingMode, BorrowingRequest } from '../../borrowing/api';
import type { InventoryPerson } from '../api';

export type OpenedRequest = Partial<BorrowingRequest> & { id: number };

/** An item of the inventory, or what a request names; its name shows until the rest is here. */
export type AccountedItem = ({ inventory_item_id: number } | { request_item_id: number }) & {
  name?: string | null;
};

/** How one record leads to another. */
export type RecordOpeners = {
  openBorrowing: (request: OpenedRequest, mode: BorrowingMode) => void;
  openItem: (item: AccountedItem) => void;
  /** None: nobody is known behind the name. */
  openPerson: (person: InventoryPerson | null) => void;
  openDetails: (record: object, title?: string, eyebrow?: string) => void;
};
