/*
 * Draws the dialog that leads a user through allowing the device location. useLocationPermission
 * supplies the state, the message and the two actions, while useSelfOpening decides when the
 * dialog comes up; the component turns these into icon, button text and tone. "Not now" and
 * closing the dialog are the same action, dismiss.
 */
import { MapPin, MapPinCheck, MapPinOff } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { useSelfOpening } from '@/app/ui/whenQuiet';
import { useLocationPermission } from './self/useLocationPermission';
import './LocationPermissionPrompt.css';

/**
 * Needs an entry for each permission state, as the lookup below has no fallback.
 */
const icons = { prompt: MapPin, granted: MapPinCheck, denied: MapPinOff };

/** Asks learners and beadles for the device location without which they can't record attendance. */
export function LocationPermissionPrompt({ userId, required }: { userId: number; required: boolean }) {
  // When withheld is set, the enable button and the steps both go, which leaves the message and
  // "Not now".
  const { missing, withheld, state, checking, message, enable, dismiss } = useLocationPermission(
    userId,
    required,
  );
  // The condition says that the prompt is wanted; the hook's answer opens it, so it can wait for a
  // pause in the user's work.
  const [open] = useSelfOpening(required && missing);
  // Capitalized because JSX would take a lowercase name for an HTML tag.
  const Icon = icons[state];
  // Just the wording differs after a denial: both labels call enable, and while it checks, the
  // progress text replaces either.
  const action = state === 'denied' ? 'Try location again' : 'Enable location';
  return (
    <ModalDialog
      open={open}
      size="sm"
      eyebrow="Attendance location setup"
      title="Enable precise location"
      onClose={dismiss}
      footer={
        <>
          <Button onClick={dismiss}>Not now</Button>
          {!withheld && (
            <Button variant="primary" busy={checking} onClick={enable}>
              {checking ? 'Checking location…' : action}
            </Button>
          )}
        </>
      }
    >
      <div className="location-permission">
        <span className={`location-permission__icon location-permission__icon--${state}`}>
          <Icon size={24} aria-hidden />
        </span>
        <div>
          <strong>Required for student and beadle attendance</strong>
          <p>
            Nimbra needs Location and Precise Location while you use the app. Your attendance is blocked when
            permission is denied or the device is outside the school radius.
          </p>
        </div>
      </div>
      {message && <Notice tone={state === 'granted' ? 'success' : 'danger'}>{message}</Notice>}
      {!withheld && (
        <ol>
          <li>
            Tap <strong>Enable location</strong>.
          </li>
          <li>
            Choose <strong>Allow while using the app</strong>.
          </li>
          <li>
            Turn on <strong>Precise location</strong> when your device shows that option.
          </li>
        </ol>
      )}
    </ModalDialog>
  );
}
