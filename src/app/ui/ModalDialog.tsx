import { X } from 'lucide-react';
import { type MouseEvent, type ReactNode, useId, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { IconButton } from './IconButton';
import { useModalFrame } from './useModalFrame';
import './ModalDialog.css';

type DialogProps = {
  onClose: () => void;
  /** False for a dialog that only its own buttons may end. */
  dismissible?: boolean;
  closeLabel?: string;
  closesOnEscape?: boolean;
  eyebrow?: ReactNode;
  title: ReactNode;
  children?: ReactNode;
  footer?: ReactNode;
  headerActions?: ReactNode;
  size?: 'sm' | 'md' | 'lg' | 'xl';
  className?: string;
};

function OpenDialog({
  onClose,
  dismissible = true,
  closeLabel = 'Close dialog',
  closesOnEscape = true,
  eyebrow,
  title,
  children,
  footer,
  headerActions,
  size = 'md',
  className = '',
}: DialogProps) {
  const titleId = useId();
  // What fills the screen hides everything outside of it.
  const [place] = useState(() => document.fullscreenElement ?? document.body);
  const layer = useRef<HTMLDivElement>(null);
  const dialog = useRef<HTMLElement>(null);
  const body = useRef<HTMLDivElement>(null);
  const close = () => {
    if (dismissible) onClose();
  };
  useModalFrame(layer, dialog, body, closesOnEscape ? close : undefined);

  function closeFromBackdrop(event: MouseEvent) {
    if (event.target !== event.currentTarget) return;
    // Otherwise the press takes the focus that closing has just returned.
    event.preventDefault();
    close();
  }

  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard has Escape and the close button
    <div className="modal-dialog-layer" ref={layer} onMouseDown={closeFromBackdrop}>
      <section
        className={`modal-dialog modal-dialog--${size} ${className}`.trim()}
        ref={dialog}
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
      >
        <div className="modal-dialog__header">
          <div className="modal-dialog__heading">
            {eyebrow && <p className="eyebrow">{eyebrow}</p>}
            <h2 id={titleId}>{title}</h2>
          </div>
          {headerActions}
          {dismissible && <IconButton icon={X} label={closeLabel} onClick={close} />}
        </div>
        <div className="modal-dialog__body" ref={body}>
          {children}
        </div>
        {footer && <div className="modal-dialog__footer">{footer}</div>}
      </section>
    </div>,
    place,
  );
}

/** The frame of every dialog. It closes only when its owner sets `open` to false. */
export function ModalDialog({ open, ...props }: DialogProps & { open: boolean }) {
  return open ? <OpenDialog {...props} /> : null;
}
