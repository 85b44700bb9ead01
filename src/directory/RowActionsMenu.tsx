import { EllipsisVertical } from 'lucide-react';
import type { ReactNode } from 'react';
import './RowActionsMenu.css';

type Props = { name: string; compact?: boolean; children: ReactNode };

/** A row's buttons: in line where there is room, behind one handle on a card. */
export function RowActionsMenu({ name, compact = true, children }: Props) {
  if (!compact) {
    return (
      <div className="row-actions" data-print="hide">
        {children}
      </div>
    );
  }
  return (
    <>
      <div className="row-actions row-actions--wide" data-print="hide">
        {children}
      </div>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the buttons inside are reached by keyboard */}
      <details className="row-actions-menu" data-print="hide" onClick={(event) => event.stopPropagation()}>
        <summary title={`Actions for ${name}`} aria-label={`Actions for ${name}`}>
          <EllipsisVertical size={18} aria-hidden />
        </summary>
        <div className="row-actions-menu__panel">{children}</div>
      </details>
    </>
  );
}
