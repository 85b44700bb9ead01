/*
 * Turns a question into a promise that a caller can await before it acts. `confirmAction` opens
 * the dialog and keeps the promise's resolver; the buttons, closing, a newer question and
 * unmounting all end in `settle`. The caller has to render `confirmationModal`, or nobody can
 * press an answer.
 */
import { TriangleAlert } from 'lucide-react';
import { useCallback, useEffect, useRef, useState } from 'react';
import { Button } from './Button';
import { ModalDialog } from './ModalDialog';
import './MessageModal.css';

type ConfirmRequest = {
  text: string;
  title?: string;
  confirmLabel?: string;
  danger?: boolean;
  eyebrow?: string;
};

/** Asks before an action. Every question is answered exactly once: true only by its own confirm button. */
export function useConfirmDialog({ eyebrow = 'Nimbra School Records' } = {}) {
  const [request, setRequest] = useState<ConfirmRequest | null>(null);
  const answer = useRef<((confirmed: boolean) => void) | null>(null);
  const mounted = useRef(true);

  // The resolver is taken out before it is called, so a second call finds null and changes no
  // answer.
  const settle = useCallback((confirmed: boolean) => {
    const resolve = answer.current;
    answer.current = null;
    setRequest(null);
    resolve?.(confirmed);
  }, []);

  useEffect(() => {
    // Set again here because Strict Mode runs the cleanup and then the effect once more on the
    // same component.
    mounted.current = true;
    return () => {
      mounted.current = false;
      settle(false);
    };
  }, [settle]);

  const confirmAction = useCallback(
    (asked: string | ConfirmRequest): Promise<boolean> => {
      // A question still open is answered with false before its resolver is replaced; otherwise
      // its caller would wait forever.
      settle(false);
      // After unmounting, no dialog is left to answer it.
      if (!mounted.current) return Promise.resolve(false);
      setRequest(typeof asked === 'string' ? { text: asked } : asked);
      return new Promise((resolve) => {
        answer.current = resolve;
      });
    },
    [settle],
  );

  const confirmationModal = (
    <ModalDialog
      open={request !== null}
      size="sm"
      eyebrow={request?.eyebrow || eyebrow}
      title={request?.title || 'Confirm action'}
      onClose={() => settle(false)}
      footer={
        <>
          <Button onClick={() => settle(false)}>Cancel</Button>
          <Button variant={request?.danger ? 'danger-primary' : 'primary'} onClick={() => settle(true)}>
            {request?.confirmLabel || 'Continue'}
          </Button>
        </>
      }
    >
      <div className="message-body message-body--warning" role="alert">
        <TriangleAlert size={22} aria-hidden />
        <p>{request?.text}</p>
      </div>
    </ModalDialog>
  );

  return { confirmAction, confirmationModal, confirmationOpen: request !== null };
}
