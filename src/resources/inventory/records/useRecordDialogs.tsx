import { Fragment, type ReactNode, useRef, useState } from 'react';
import type { BorrowingMode } from '../../borrowing/api';
import type { WorkflowAction } from '../../borrowing/workflow/actions';
import type { InventoryPerson } from '../api';
import { RecordDetailModal } from '../RecordDetailModal';
import { BorrowingRecordModal } from './BorrowingRecordModal';
import { ItemAccountabilityModal } from './ItemAccountabilityModal';
import type { AccountedItem, OpenedRequest, RecordOpeners } from './openers';
import { PersonInventoryHistoryModal } from './PersonInventoryHistoryModal';
import type { HistoryTab } from './personHistory';

type Opened =
  | { kind: 'borrowing'; request: OpenedRequest; mode: BorrowingMode }
  | { kind: 'item'; item: AccountedItem }
  | { kind: 'person'; person: InventoryPerson }
  | { kind: 'details'; record: object; title?: string; eyebrow?: string };

type Options = {
  /** Does what the buttons of a request say; without it they are left out. */
  onAction?: (action: WorkflowAction) => void;
};

/**
 * The dialogs about requests, items and people. Each leads to the others: they lie on one pile, and closing one shows the
 * one below as it was.
 */
export function useRecordDialogs({ onAction }: Options = {}): RecordOpeners & {
  closeAll: () => void;
  /** To render once in the page. */
  dialogs: ReactNode;
} {
  const [pile, setPile] = useState<readonly Opened[]>([]);
  const lastTab = useRef<HistoryTab>('transactions');
  const open = (record: Opened) => setPile((lying) => [...lying, record]);
  const close = () => setPile((lying) => lying.slice(0, -1));
  const openers: RecordOpeners = {
    openBorrowing: (request, mode) => open({ kind: 'borrowing', request, mode }),
    openItem: (item) => open({ kind: 'item', item }),
    openPerson: (person) => person && open({ kind: 'person', person }),
    openDetails: (record, title, eyebrow) => open({ kind: 'details', record, title, eyebrow }),
  };

  function dialogOf(opened: Opened): ReactNode {
    const frame = { ...openers, onClose: close };
    switch (opened.kind) {
      case 'borrowing':
        return (
          <BorrowingRecordModal {...frame} record={opened.request} mode={opened.mode} onAction={onAction} />
        );
      case 'item':
        return <ItemAccountabilityModal {...frame} item={opened.item} />;
      case 'person':
        return <PersonInventoryHistoryModal {...frame} person={opened.person} lastTab={lastTab} />;
      case 'details':
        return (
          <RecordDetailModal
            record={opened.record}
            title={opened.title}
            eyebrow={opened.eyebrow}
            onClose={close}
          />
        );
    }
  }
  return {
    ...openers,
    closeAll: () => setPile([]),
    // biome-ignore lint/suspicious/noArrayIndexKey: a dialog keeps its place on the pile
    dialogs: pile.map((opened, place) => <Fragment key={place}>{dialogOf(opened)}</Fragment>),
  };
}
