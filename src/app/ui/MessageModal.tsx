/*
 * Shows a message in a small dialog with a single button, which calls `onClose` as the dialog's
 * own closing does. A plain string takes its headings from the props and its tone from its text;
 * an object may bring its own.
 */
import { CircleAlert, CircleCheck, Info, TriangleAlert } from 'lucide-react';
import { Button } from './Button';
import { ModalDialog } from './ModalDialog';
import { type MessageTone, messageTone } from './messageTone';
import './MessageModal.css';

export type Message = string | { text: string; type?: MessageTone; eyebrow?: string; title?: string };

type Props = {
  /** The dialog is open while there is a message; its owner clears it in `onClose`. */
  message: Message | null | undefined;
  onClose: () => void;
  eyebrow?: string;
  title?: string;
};

const messageIcons = { error: CircleAlert, warning: TriangleAlert, success: CircleCheck, info: Info };

export function MessageModal({
  message,
  onClose,
  eyebrow = 'Nimbra Inventory',
  title = 'System message',
}: Props) {
  // An empty string opens nothing either.
  if (!message) return null;
  const shown = typeof message === 'string' ? { text: message } : message;
  // A given type wins; the text is judged only without one. The tone then picks the icon, the
  // class and the role: errors are an alert, the others a status.
  const tone = shown.type || messageTone(shown.text);
  const Icon = messageIcons[tone] ?? Info;
  return (
    <ModalDialog
      open
      isMessage
      size="sm"
      eyebrow={shown.eyebrow || eyebrow}
      title={shown.title || title}
      onClose={onClose}
      footer={
        <Button variant="primary" autoFocus onClick={onClose}>
          Okay
        </Button>
      }
    >
      <div className={`message-body message-body--${tone}`} role={tone === 'error' ? 'alert' : 'status'}>
        <Icon size={22} aria-hidden />
        <p>{shown.text}</p>
      </div>
    </ModalDialog>
  );
}
