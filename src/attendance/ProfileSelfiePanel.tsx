/*
 * Leads the learner from the camera through cropping to a saved selfie. State decides the step: a
 * stream mounts CameraWindow, a capture mounts CropWindow, and taking the picture swaps one for
 * the other. useOperation tracks the opening of the camera and its failure, whereas save is handed
 * to CropWindow. The picture on show is loaded separately and follows updatedAt, which the parent
 * is expected to renew after onChanged.
 */
import { Camera, RefreshCw, ShieldCheck } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { momentText, nowIso } from '@/app/dates/clock';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { useObjectUrl } from '@/app/ui/useObjectUrl';
import { CameraPermissionHelp } from './face/CameraPermissionHelp';
import { CameraTest } from './face/CameraTest';
import { openFrontCamera, stopCameraTracks } from './frontCamera';
import { getSelfie, type SelfieFields, saveSelfie } from './selfie/api';
import { CameraWindow } from './selfie/CameraWindow';
import { CropWindow } from './selfie/CropWindow';
import './selfie/Selfie.css';

type Props = {
  ready: boolean;
  updatedAt: string | null;
  changePolicy?: { can_change: boolean; next_change_at: string | null };
  onChanged: (changed: SelfieFields) => void;
};

/** The learner's photo, taken live: attendance is compared with it, so a file won't do. */
export function ProfileSelfiePanel({ ready, updatedAt, changePolicy, onChanged }: Props) {
  const [stream, setStream] = useState<MediaStream | null>(null);
  // The moment of capture is kept with the picture, because cropping takes time and the save must
  // send when it was taken.
  const [capture, setCapture] = useState<{ image: Blob; takenAt: string } | null>(null);
  const [message, setMessage] = useState('');
  const { busy, outcome, run } = useOperation();
  // updatedAt is the dependency, so a replaced picture is fetched once the parent passes the new
  // time. Nothing is requested before there is a selfie.
  const saved = useLoad(getSelfie, [updatedAt], { enabled: ready });
  const shown = useObjectUrl(saved.data);
  // Without a policy, or without can_change in it, changing is allowed; the server's date is shown
  // just when changing is refused and a date is given.
  const { can_change: mayChange = true, next_change_at: next = null } = changePolicy ?? {};

  // Opening the camera can take longer than the panel lives, as the browser may be asking for
  // permission. openCamera reads this after its wait.
  const isHere = useRef(true);
  useEffect(() => {
    // Set again on each run of the effect: in development, React's StrictMode runs the cleanup
    // once and then the effect again, and the ref would otherwise stay false.
    isHere.current = true;
    return () => {
      isHere.current = false;
    };
  }, []);

  async function openCamera() {
    // In media constraints ideal is a preference, so a camera that can't deliver 1024 by 1024
    // isn't ruled out by it.
    const opened = await openFrontCamera({ width: { ideal: 1024 }, height: { ideal: 1024 } });
    // A stream that arrives after the panel has gone has no window to close it, and the camera
    // would stay on unless its tracks are stopped here.
    if (isHere.current) setStream(opened);
    else stopCameraTracks(opened);
  }

  function open() {
    // Takes away the last success, which would otherwise stand beside the failure of a new try.
    setMessage('');
    void run('camera', openCamera, 'Camera permission is required to take a current selfie.');
  }

  async function save(jpeg: Blob) {
    if (!capture) return;
    // A failure isn't caught here: it goes back to CropWindow, and the capture stays, so the same
    // picture can be saved again.
    const { changed, message: text } = await saveSelfie(jpeg, capture.takenAt);
    setCapture(null);
    setMessage(text || 'Current profile selfie saved.');
    // Last, after the crop window has been dismissed, since the parent's new values start the
    // reload of the picture.
    onChanged(changed);
  }

  // Empty without a date, so the sentence that takes it in simply ends after "reference".
  const since = updatedAt ? ` · updated ${momentText(updatedAt)}` : '';
  return (
    <Card
      eyebrow="Camera attendance enrollment"
      title="Profile selfie & face reference"
      actions={
        ready && (
          <Button size="sm" icon={RefreshCw} disabled={saved.loading} onClick={() => void saved.reload()}>
            Refresh
          </Button>
        )
      }
    >
      <p>
        Use the live front camera to take one current selfie, then crop it square. Picture uploads are not
        accepted.
      </p>
      <div className="selfie-panel">
        <div className="selfie-panel__saved">
          {shown ? <img src={shown} alt="Your protected attendance profile" /> : <Camera aria-hidden />}
        </div>
        <div className="selfie-panel__steps">
          <h3>{ready ? 'Profile selfie & face reference ready' : 'Take a current selfie first'}</h3>
          <p>
            {ready
              ? `This current selfie is your learner profile picture and camera-attendance reference${since}.`
              : 'The saved live selfie becomes both your learner profile picture and the private camera-matching reference.'}
          </p>
          <p>
            <strong>Change policy:</strong> Use the live camera from any location, on any day, including
            weekends. You can replace your picture once every seven days. Location permission is not required.
            {!mayChange && next && ` You can replace your picture on or after ${momentText(next)}.`}
          </p>
          <Button variant="primary" icon={Camera} disabled={!mayChange} busy={busy !== null} onClick={open}>
            {ready ? 'Replace current selfie & crop' : 'Take current selfie & crop'}
          </Button>
          <CameraPermissionHelp button="Open camera permission settings" />
          {message && <Notice tone="success">{message}</Notice>}
          {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
          {saved.error && <Notice tone="danger">{saved.error}</Notice>}
          <CameraTest ready={ready} />
        </div>
      </div>
      <Notice icon={ShieldCheck} title="Reference protection">
        The cropped selfie is stored as a protected learner record. Live attendance frames are processed on
        the device and are not uploaded or retained.
      </Notice>
      {stream && (
        <CameraWindow
          stream={stream}
          onClose={() => setStream(null)}
          onCapture={(image) => {
            // Capturing removes the camera window and mounts the crop window; clearing the capture
            // for a retake leaves both closed.
            setStream(null);
            setCapture({ image, takenAt: nowIso() });
          }}
        />
      )}
      {capture && <CropWindow image={capture.image} onSave={save} onRetake={() => setCapture(null)} />}
    </Card>
  );
}
