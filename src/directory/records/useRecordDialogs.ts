import { type ReactNode, useState } from 'react';
import { type Outcome, useOperation } from '@/app/http/useOperation';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { deactivateRecord } from '../api';
import { directoryEntityFields } from '../entityFields';
import type { DirectoryType } from '../records';

/** What every dialog over a list is told. */
type Ends = { onClose(): void; onSaved(): void };
/** A dialog of the page's own, drawn anew with the state of now. */
export type ListDialog<Row> = (on: Ends, now: RecordDialogs<Row>) => ReactNode;

export type RecordDialogs<Row> = {
  /** At most one stands over the list: the form of a record, or another. */
  open: { edited: Partial<Row> } | { dialog: ListDialog<Row> } | null;
  /** Opens the form; without an id, for a new record that begins with this. */
  edit(record: Partial<Row>): void;
  show(dialog: ListDialog<Row>): void;
  close(): void;
  endSave(written: object, remark?: string): void;
  remove(record: Row): Promise<void>;
  busy: boolean;
  outcome: Outcome | null;
  confirmationModal: ReactNode;
};

export type RecordRemoval<Row> = {
  nameOf(record: Row): string;
  /**
   * Asked in place of whether to deactivate it; `done` says what has become of a record that stays in the list, `seen` what
   * mustn't have changed since.
   */
  removal?(record: Row): { text: string; confirmLabel?: string; done?: string; seen?: object };
  reload(): Promise<void>;
  reloadAfter(record: { id?: number }, written: object): Promise<void>;
};

/** Opens what stands over a list, and removes its records. */
export function useRecordDialogs<Row extends { id: number }>(
  type: DirectoryType,
  { nameOf, removal, reload, reloadAfter }: RecordRemoval<Row>,
): RecordDialogs<Row> {
  const { singular } = directoryEntityFields[type];
  const [open, setOpen] = useState<RecordDialogs<Row>['open']>(null);
  const { busy, outcome, run, clear } = useOperation(reload);
  const { confirmAction, confirmationModal } = useConfirmDialog();

  function show(next: RecordDialogs<Row>['open']) {
    // What the last write said belongs to another record.
    if (!busy) clear();
    setOpen(next);
  }

  function endSave(written: object, remark?: string) {
    if (open && 'edited' in open) void reloadAfter(open.edited, written);
    setOpen(null);
    void run('save', async () => [`${singular} saved.`, remark].filter(Boolean).join(' '));
  }

  async function remove(record: Row) {
    const {
      done = `${nameOf(record)} is no longer listed.`,
      seen,
      ...asked
    } = {
      text: `Deactivate this ${singular.toLowerCase()}?`,
      ...removal?.(record),
    };
    const confirmed = await confirmAction({
      title: nameOf(record),
      confirmLabel: 'Deactivate',
      danger: true,
      ...asked,
    });
    if (!confirmed) return;
    const isRemoved = await run('remove', async () => {
      await deactivateRecord(type, record.id, seen);
      return done;
    });
    if (!isRemoved) return;
    setOpen(null);
    await reload();
  }

  return {
    open,
    edit: (edited) => show({ edited }),
    show: (dialog) => show({ dialog }),
    close() {
      setOpen(null);
      clear();
    },
    endSave,
    remove,
    busy: busy !== null,
    outcome,
    confirmationModal,
  };
}
