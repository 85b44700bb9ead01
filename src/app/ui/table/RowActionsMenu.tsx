/*
 * Renders a row's actions in line and, when `compact`, a second time in a `details` element that
 * folds. Both copies are mounted, so an action with state of its own has it twice. The `open`
 * state follows the browser's own toggling and is also cleared by a press outside, by an action or
 * by Escape.
 */
import { EllipsisVertical } from 'lucide-react';
import { type KeyboardEvent, type MouseEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import './RowActionsMenu.css';

type Props = { name: string; children: ReactNode };

/** A row's buttons: in line where there is room, behind one handle on a card. */
export function RowActionsMenu({ name, compact = true, children }: Props & { compact?: boolean }) {
  return (
    <>
      <div className={`row-actions ${compact ? 'row-actions--wide' : ''}`.trim()} data-print="hide">
        {children}
      </div>
      {compact && <FoldedActions name={name}>{children}</FoldedActions>}
    </>
  );
}

function FoldedActions({ name, children }: Props) {
  const [open, setOpen] = useState(false);
  const menu = useRef<HTMLDetailsElement>(null);
  const handle = useRef<HTMLElement>(null);

  // Listens only while open, so a long table doesn't keep one document listener per row.
  useEffect(() => {
    if (!open) return;
    function foldFromOutside({ target }: Event) {
      if (!menu.current?.contains(target as Node)) setOpen(false);
    }
    document.addEventListener('pointerdown', foldFromOutside);
    return () => document.removeEventListener('pointerdown', foldFromOutside);
  }, [open]);

  function fold() {
    // A dialog that an action opens gives the focus back to where it finds it now.
    handle.current?.focus();
    setOpen(false);
  }

  function foldAfterAction(event: MouseEvent) {
    // Otherwise the click would reach the row, and a press on the handle, which is no button or
    // link, could open the record.
    event.stopPropagation();
    // A click on the handle itself finds neither here, so the browser's own toggling is left
    // alone.
    if ((event.target as Element).closest('button, a')) fold();
  }

  function foldOnEscape(event: KeyboardEvent) {
    // While folded, Escape is left to whatever surrounds the menu.
    if (!open || event.key !== 'Escape') return;
    event.preventDefault();
    fold();
  }

  return (
    <details
      className="row-actions-menu"
      data-print="hide"
      ref={menu}
      open={open}
      onToggle={(event) => setOpen(event.currentTarget.open)}
      onClick={foldAfterAction}
      onKeyDown={foldOnEscape}
    >
      <summary ref={handle} title={`Actions for ${name}`} aria-label={`Actions for ${name}`}>
        <EllipsisVertical size={18} aria-hidden />
      </summary>
      <div className="row-actions-menu__panel">{children}</div>
    </details>
  );
}
