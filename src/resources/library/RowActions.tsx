import type { LucideIcon } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { RowActionsMenu } from '@/app/ui/table/RowActionsMenu';
import './RowActions.css';

export type RowAction =
  | {
      icon: LucideIcon;
      label: string;
      /** In full, for whoever doesn't see the row. */
      name: string;
      busy?: boolean;
      /** What the row waits for. */
      main?: boolean;
      danger?: boolean;
      onPress: () => void;
    }
  | false
  | null
  | undefined;

/** What can be done with a row: its next steps in words, looking at it as a sign. */
export function RowActions({ about, actions }: { about: string; actions: readonly RowAction[] }) {
  const offered = actions.filter((action) => !!action);
  return (
    <RowActionsMenu name={about} compact={offered.length > 2}>
      {offered.map(({ icon, label, name, busy, main, danger, onPress }) =>
        label === 'View' ? (
          <IconButton key={label} icon={icon} label={name} onClick={onPress} />
        ) : (
          <Button
            key={label}
            size="sm"
            variant={danger ? 'quiet' : main ? 'primary' : 'secondary'}
            className={danger ? 'library-refusal' : ''}
            icon={icon}
            title={name}
            aria-label={name}
            busy={busy}
            onClick={onPress}
          >
            {label}
          </Button>
        ),
      )}
    </RowActionsMenu>
  );
}
