/*
 * Draws the camera preview and lays one of three layers over it, chosen by the phase of the check.
 * The video element is rendered in each phase, so the ref keeps pointing at the same element from
 * consent to the end. The state comes in through the props; nothing is kept here.
 */
import { Camera, CircleCheck } from 'lucide-react';
import type { RefObject } from 'react';
import { Spinner } from '@/app/ui/Spinner';
import type { CameraVerification } from './useCameraVerification';

type Props = { video: RefObject<HTMLVideoElement | null>; check: CameraVerification };

/** The camera's picture, and over it what to do. */
export function CameraStage({ video, check: { phase, message, challenges, completed } }: Props) {
  // Undefined once each challenge is completed. The guide then falls back to the message, and to
  // the fixed sentence if that is empty too.
  const next = challenges.find(({ id }) => !completed.includes(id));
  return (
    <div className="selfie-frame selfie-frame--live camera-stage">
      <video ref={video} muted playsInline aria-label="Live attendance camera preview" />
      {phase === 'consent' && (
        <div className="camera-stage__cover">
          <Camera size={32} aria-hidden />
          <strong>Camera is off</strong>
          <p>
            Nimbra checks location first, then opens one camera preview and keeps it open through
            verification.
          </p>
        </div>
      )}
      {phase === 'verified' && (
        <div className="camera-stage__cover camera-stage__cover--passed">
          <CircleCheck size={40} aria-hidden />
          <strong>Verification passed</strong>
        </div>
      )}
      {phase !== 'consent' && phase !== 'verified' && (
        <div className="camera-stage__guide">
          {phase === 'permission' && <Spinner />}
          <span>{next?.label || message || 'Keep your face centered'}</span>
        </div>
      )}
    </div>
  );
}
