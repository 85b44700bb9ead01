/*
 * Leads the learner through the camera check in a modal dialog and hands the proof to the caller.
 * Without a profile selfie it shows a link to take one, and the camera part is not mounted at all.
 * With one, the check's phase decides which button is offered: starting at consent, completing at
 * verified. The proof is kept until the caller has recorded it, so a failed recording can be
 * repeated without another check.
 */
import { Camera, Check, MapPin, ShieldCheck, UserRound } from 'lucide-react';
import { useRef } from 'react';
import { Link } from 'react-router';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import type { GeofencePolicy } from '../api';
import { captureDeviceLocation } from '../deviceLocation';
import { CameraPermissionHelp } from './CameraPermissionHelp';
import { CameraStage } from './CameraStage';
import { ChallengeList } from './ChallengeList';
import { useCameraVerification } from './useCameraVerification';
import type { Verified } from './verifyAtCamera';
import './CameraVerificationDialog.css';

type Props = {
  actorId: number;
  /** Whether there is a selfie to compare with. */
  profileReady: boolean;
  geofence?: GeofencePolicy | null;
  /** Tries everything out; nothing is recorded. */
  testMode?: boolean;
  onClose: () => void;
  /** Records what was proved. When that fails, it can be tried again. */
  onVerified: (verified: Verified) => Promise<unknown>;
};

/** Checks on the device that the learner is here, at school and in person. */
export function CameraVerificationDialog({ open, ...props }: Props & { open: boolean }) {
  // Unmounting on close drops the phase, the proof and the errors, so each opening starts afresh.
  // It also ends a check that is still running.
  return open ? <OpenDialog {...props} /> : null;
}

/**
 * Takes out profileReady and onClose; the remaining props go on to the check, and onClose travels
 * inside the frame.
 */
function OpenDialog({ profileReady, testMode = false, onClose, ...props }: Props) {
  const frame = {
    size: 'lg',
    eyebrow: testMode ? 'Non-recording camera test' : 'Protected camera attendance',
    title: testMode ? 'Test identity, liveness & location' : 'Verify identity and presence',
    onClose,
  } as const;
  if (profileReady) return <Verification {...props} testMode={testMode} frame={frame} />;
  return (
    <ModalDialog open {...frame} footer={<Button onClick={onClose}>Cancel</Button>}>
      <Notice icon={UserRound} title="Current profile selfie required first">
        Take and crop one clear, front-facing selfie. Camera attendance remains unavailable until the
        reference is ready.
      </Notice>
      <Link className="button button--primary button--md" to="/settings/profile?tab=photo" onClick={onClose}>
        Take current selfie
      </Link>
    </ModalDialog>
  );
}

type Frame = Pick<Parameters<typeof ModalDialog>[0], 'size' | 'eyebrow' | 'title' | 'onClose'>;
type VerificationProps = Omit<Props, 'profileReady' | 'onClose'> & { testMode: boolean; frame: Frame };

function Verification({ actorId, geofence = null, testMode, frame, onVerified }: VerificationProps) {
  // Shared by two sides: CameraStage attaches the element, and the hook receives the ref to work
  // with it.
  const video = useRef<HTMLVideoElement>(null);
  const check = useCameraVerification(video, { actorId, geofence, testMode });
  // Separate from the check's own state: this tracks handing in the proof, and its outcome tells
  // whether the last try failed.
  const { busy, outcome, run } = useOperation();
  const { phase, message, error, result } = check;

  function complete() {
    if (!result) return;
    // Done before the proof is handed in. A refusal by the caller therefore does not bring back
    // the earlier failed attempts.
    check.forgetAttempts();
    // The first press uses the location taken during the check. After a failure, force is needed
    // because a fix less than a minute old would be returned again, with the place that was just
    // refused. If the new capture fails, onVerified is not called, and the next press captures
    // once more.
    void run('complete', async () => {
      // It may have been refused for the place, and the learner has moved since.
      const location = outcome?.failed ? await captureDeviceLocation({ force: true }) : result.location;
      // A copy with the location replaced; the scores and the nonce of the proof stay as they
      // were.
      await onVerified({ ...result, location });
    });
  }

  // An error of the check goes before a failed handing in, so one red notice is shown at a time.
  const problem = error || (outcome?.failed && outcome.text);
  return (
    <ModalDialog
      open
      {...frame}
      footer={
        <>
          <Button onClick={frame.onClose}>Cancel</Button>
          {phase === 'consent' && (
            <Button variant="primary" icon={Camera} onClick={() => void check.start()}>
              {error ? 'Try camera again' : 'Open camera & verify location'}
            </Button>
          )}
          {phase === 'verified' && (
            <Button variant="primary" icon={Check} busy={busy !== null} onClick={complete}>
              {testMode ? 'Complete camera test' : 'Record verified attendance'}
            </Button>
          )}
        </>
      }
    >
      <div className="camera-check">
        <div className="camera-check__live">
          <CameraStage video={video} check={check} />
          {message && <Notice tone={phase === 'verified' ? 'success' : 'info'}>{message}</Notice>}
          {problem && <Notice tone="danger">{problem}</Notice>}
          <ChallengeList challenges={check.challenges} completed={check.completed} />
        </div>
        <div className="camera-check__notes">
          <Notice icon={ShieldCheck} title="Private on-device matching">
            Face the camera and keep your face centered. No blink or head movement is required. Nimbra
            processes live frames on this device and does not upload or retain them. Only verification scores,
            time, and location evidence are submitted.
          </Notice>
          <Notice icon={MapPin}>
            Precise location must be enabled and inside the school geofence.
            {testMode && ' The test result will not be saved.'}
          </Notice>
          <p>
            <strong>Camera permission</strong>
          </p>
          <CameraPermissionHelp button="Open app settings" />
          <small>The first check loads about 11 MB, which this device then keeps.</small>
        </div>
      </div>
    </ModalDialog>
  );
}
