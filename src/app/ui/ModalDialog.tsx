import { X } from 'lucide-react';
import {
  createContext,
  type MouseEvent,
  type ReactNode,
  useContext,
  useEffect,
  useId,
  useRef,
  useState,
} from 'react';
import { createPortal, flushSync } from 'react-dom';
import { PaperOriginContext } from '@/app/export/paperOriginContext';
import { forgetLostAnswers, isAnswerLost, newestLostAnswer } from '@/app/http/lostAnswers';
import { holdPages } from '@/app/http/readAnew';
import { Button } from './Button';
import { IconButton } from './IconButton';
import { lossText } from './lossQuestion';
import { useModalFrame } from './useModalFrame';
import { useTyped } from './useTyped';
import './ModalDialog.css';

type DialogProps = {
  onClose: () => void;
  /** False for a dialog that only its own buttons may end. */
  dismissible?: boolean;
  /** For what must be answered soon: it is read out at once. */
  urgent?: boolean;
  /** It only tells something: what lies behind may change. */
  isMessage?: boolean;
  closeLabel?: string;
  closesOnEscape?: boolean;
  /** Whether something would be lost by closing it, where its owner knows better than the fields that were typed into. */
  unsaved?: boolean;
  eyebrow?: ReactNode;
  title: ReactNode;
  children?: ReactNode;
  footer?: ReactNode;
  headerActions?: ReactNode;
  size?: 'sm' | 'md' | 'lg' | 'xl';
  className?: string;
};

const CloseContext = createContext<() => void>(() => {});

/** Closes the surrounding dialog as its own close button does: not before the user has let go of what was typed. */
export function CloseButton({ children, disabled }: { children: ReactNode; disabled?: boolean }) {
  return (
    <Button disabled={disabled} onClick={useContext(CloseContext)}>
      {children}
    </Button>
  );
}

function OpenDialog({
  onClose,
  dismissible = true,
  urgent = false,
  isMessage = false,
  closeLabel = 'Close dialog',
  closesOnEscape = true,
  unsaved,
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
  const { onFocus, isTyped } = useTyped();
  const [asking, setAsking] = useState(false);
  const [lostBefore] = useState(newestLostAnswer);
  useEffect(() => (isMessage ? undefined : holdPages()), [isMessage]);
  useEffect(() => () => forgetLostAnswers(lostBefore), [lostBefore]);
  const maybeSaved = isAnswerLost(lostBefore);
  const close = () => {
    if (!dismissible) return;
    if (unsaved ?? isTyped()) setAsking(true);
    else onClose();
  };
  useModalFrame(layer, dialog, body, close, closesOnEscape);

  function closeFromBackdrop(event: MouseEvent) {
    if (event.target !== event.currentTarget) return;
    // Otherwise the press takes the focus that closing has just returned.
    event.preventDefault();
    close();
  }

  const frame = (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard has Escape and the close button
    <div className="modal-dialog-layer" ref={layer} onMouseDown={closeFromBackdrop} onFocus={onFocus}>
      {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: both roles have it */}
      <section
        className={`modal-dialog modal-dialog--${size} ${className}`.trim()}
        ref={dialog}
        role={urgent ? 'alertdialog' : 'dialog'}
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
      >
        <div className="modal-dialog__header">
          <div className="modal-dialog__heading">
            {eyebrow && <p className="eyebrow">{eyebrow}</p>}
            <h2 id={titleId}>{title}</h2>
            {useContext(PaperOriginContext)}
          </div>
          {headerActions}
          {dismissible && <IconButton icon={X} label={closeLabel} onClick={close} />}
        </div>
        <div className="modal-dialog__body" ref={body}>
          {children}
        </div>
        {footer && <div className="modal-dialog__footer">{footer}</div>}
      </section>
    </div>
  );
  return (
    <CloseContext value={close}>
      {createPortal(frame, place)}
      <ModalDialog
        open={asking}
        size="sm"
        title={maybeSaved ? 'Close this form?' : 'Close without saving?'}
        onClose={() => setAsking(false)}
        footer={
          <>
            <Button onClick={() => setAsking(false)}>Keep editing</Button>
            <Button
              variant="danger-primary"
              onClick={() => {
                // One after the other, so that the focus finds its way back through both.
                flushSync(() => setAsking(false));
                onClose();
              }}
            >
              {maybeSaved ? 'Close' : 'Discard'}
            </Button>
          </>
        }
      >
        <p>{lossText(maybeSaved)}</p>
      </ModalDialog>
    </CloseContext>
  );
}

/** The frame of every dialog. It closes only when its owner sets `open` to false. */
export function ModalDialog({ open, ...props }: DialogProps & { open: boolean }) {
  return open ? <OpenDialog {...props} /> : null;
}
