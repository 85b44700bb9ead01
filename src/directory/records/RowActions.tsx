/*
 * Turns the actions allowed on a record into the icon buttons of its menu. The common ones, edit
 * and delete, get their texts and handlers here; others bring their own icon, texts and dialog.
 * They all go through the list's shared `dialogs`, whose busy state disables the whole row.
 */
import { type LucideIcon, Pencil, Trash2 } from 'lucide-react';
import { IconButton } from '@/app/ui/IconButton';
import { RowActionsMenu } from '@/app/ui/table/RowActionsMenu';
import type { ListDialog } from './useRecordDialogs';
import type { AnyRecordList } from './useRecordList';

/** What this user may do with a record; what every kind has in common goes by its name. */
export type RowAction<Row> =
  | 'edit'
  | 'delete'
  | (ButtonText & {
      icon: LucideIcon;
      /** What a card says instead. */
      onCard?: ButtonText;
      dialog: ListDialog<Row>;
    });

/**
 * The label is also the React key of the button, so the actions of one record need different
 * labels.
 */
type ButtonText = { title: string; label: string };

type Props<Row> = { record: Row; list: AnyRecordList; actions: RowAction<Row>[]; onCard: boolean };

export function RowActions<Row>({ record, list, actions, onCard }: Props<Row>) {
  if (actions.length === 0) return null;
  const { dialogs } = list;
  const singular = list.singular.toLowerCase();
  const [name] = list.kind.textsOf(record);
  const buttonOf = (action: RowAction<Row>) => {
    if (action === 'edit') {
      const run = () => dialogs.edit(record);
      const text = onCard
        ? { title: `Edit ${singular}`, label: `Edit ${name}` }
        : { title: 'Edit details', label: `Edit details for ${name}` };
      return { icon: Pencil, ...text, run };
    }
    if (action === 'delete') {
      const run = () => void dialogs.remove(record);
      return { icon: Trash2, title: `Delete ${singular}`, label: `Delete ${name}`, run };
    }
    // `onCard` is taken out so that it doesn't reach the button as a prop. Spread last, the card's
    // texts replace both title and label.
    const { dialog, onCard: ofCard, ...button } = action;
    return { ...button, ...(onCard && ofCard), run: () => dialogs.show(dialog) };
  };
  return (
    <RowActionsMenu name={name}>
      {actions.map(buttonOf).map(({ run, ...button }) => (
        <IconButton key={button.label} {...button} disabled={dialogs.busy} onClick={run} />
      ))}
    </RowActionsMenu>
  );
}
