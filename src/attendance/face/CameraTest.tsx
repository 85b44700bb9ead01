/*
 * Shows a button for trying out the camera check when the loaded setting allows it and the profile
 * is ready. The button opens the dialog, which calls back with the proof; the proof is posted, and
 * the server's answer is shown as a notice. While the setting is still unknown, neither the button
 * nor the text about the test being off appears.
 */
import { ScanFace, ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useAuth } from '@/app/session/useAuth';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { getCameraTest, submitCameraTest } from './api';
import { CameraVerificationDialog } from './CameraVerificationDialog';
import type { Verified } from './verifyAtCamera';

/** Lets learners see whether their device could check them; the school switches it on. */
export function CameraTest({ ready }: { ready: boolean }) {
  const actorId = useAuth().user?.id ?? 0;
  const { data, loading, error } = useLoad(getCameraTest, []);
  const [open, setOpen] = useState(false);
  const [message, setMessage] = useState('');

  async function complete(verified: Verified) {
    // Closing comes after the await: if the post is refused, the dialog stays open and receives
    // the rejection, so the same proof can be handed in again.
    const text = await submitCameraTest(verified);
    setOpen(false);
    setMessage(text || 'Camera test passed. No attendance was recorded.');
  }

  return (
    <>
      {ready && data?.enabled && (
        <Button
          icon={ScanFace}
          disabled={loading}
          onClick={() => {
            // Takes away the notice of an earlier test, which would otherwise still be there
            // during the new one.
            setMessage('');
            setOpen(true);
          }}
        >
          Test camera now
        </Button>
      )}
      {data && !data.enabled && (
        <small>Camera test mode is currently off. Normal scheduled attendance remains available.</small>
      )}
      {message && (
        <Notice tone="success" icon={ShieldCheck}>
          {message}
        </Notice>
      )}
      {error && <Notice tone="danger">{error}</Notice>}
      <CameraVerificationDialog
        testMode
        open={open}
        actorId={actorId}
        profileReady={ready}
        onClose={() => setOpen(false)}
        onVerified={complete}
      />
    </>
  );
}
