import { type LucideIcon, Pencil, Trash2 } from 'lucide-react';
import { IconButton } from '@/app/ui/IconButton';
import { RowActionsMenu } from '@/app/ui/table/RowActionsMenu';
import type { ListDialog } from './useRecordDialogs';
import type { AnyRecordList } from './useRecordList';

/** What this user may do with a record; what every kind has in common goes by its name. */
export type RowAction<Row> =
  'edit' | 'delete' | { icon: LucideIcon; title: string; label: string; dialog: ListDialog<Row> };

type Props<Row> = { record: Row; list: AnyRecordList; actions: RowAction<Row>[] };

export function RowActions<Row>({ record, list, actions }: Props<Row>) {
  if (actions.length === 0) return null;
  const { dialogs, singular } = list;
  const [name] = list.kind.textsOf(record);
  const buttonOf = (action: RowAction<Row>) => {
    if (action === 'edit') {
      const run = () => dialogs.edit(record);
      return { icon: Pencil, title: 'Edit details', label: `Edit details for ${name}`, run };
    }
    if (action === 'delete') {
      const run = () => void dialogs.remove(record);
      return { icon: Trash2, title: `Delete ${singular.toLowerCase()}`, label: `Delete ${name}`, run };
    }
    const { dialog, ...button } = action;
    return { ...button, run: () => dialogs.show(dialog) };
  };
  return (
    <RowActionsMenu name={name}>
      {actions.map(buttonOf).map(({ run, ...button }) => (
        <IconButton key={button.label} {...button} disabled={dialogs.busy} onClick={run} />
      ))}
    </RowActionsMenu>
  );
}
