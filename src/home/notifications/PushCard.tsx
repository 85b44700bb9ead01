/*
 * Shows whether push is on for this device and offers the switch for it. All state comes from
 * usePush; the card only picks texts, icon and button state from it. An error stands inside the
 * card, while a failure opens a message that clearFailure closes.
 */
import { Bell, BellOff } from 'lucide-react';
import { isNativeShell } from '@/app/config/config';
import { usePush } from '@/app/push/usePush';
import { Button } from '@/app/ui/Button';
import { MessageModal } from '@/app/ui/MessageModal';
import './PushCard.css';

/**
 * Chosen once when the module loads, because the kind of shell is a constant and not state.
 */
const texts = isNativeShell
  ? {
      on: 'This Android device can show native update alerts when NIMBRA checks for a release.',
      off: 'Enable native update alerts for this Android app.',
    }
  : {
      on: 'This device receives NIMBRA School Records alerts.',
      off: 'Enable background web notifications for this browser.',
    };

/** Whether notices also reach this device while the client is closed. */
export function PushCard() {
  const { supported, enabled, permission, loading, switching, error, failure, clearFailure, toggle } =
    usePush();
  const Icon = enabled ? Bell : BellOff;
  // A denied permission disables the button.
  const isBlocked = permission === 'denied';
  // The label while nothing is switching. Enabled wins over blocked: a denied permission reads
  // "Blocked in browser" only when push is off.
  const rests = enabled ? 'Disable push' : isBlocked ? 'Blocked in browser' : 'Enable push';
  return (
    <section className="push-card" aria-labelledby="push-heading">
      <Icon size={18} aria-hidden />
      <div>
        <h2 id="push-heading">Device push notifications</h2>
        <p>
          {supported
            ? texts[enabled ? 'on' : 'off']
            : 'Push notifications are not supported by this browser or WebView.'}
        </p>
        {error && <small>{error}</small>}
      </div>
      <Button
        size="sm"
        variant={enabled ? 'secondary' : 'primary'}
        busy={switching}
        disabled={loading || !supported || isBlocked}
        onClick={toggle}
      >
        {switching ? (enabled ? 'Disabling…' : 'Enabling…') : rests}
      </Button>
      <MessageModal
        eyebrow="School records alerts"
        message={failure ? { type: 'error', title: 'Push setting failed', text: failure } : null}
        onClose={clearFailure}
      />
    </section>
  );
}
