/*
 * Shows the saved signature and takes a new one from the drawing pad or from a file. Both ways end
 * in save, which makes the image sendable, sends it, shows it at once and tells the parent. From
 * then on the local file takes the place of the stored one, so it need not be read back.
 */
import { ImageUp } from 'lucide-react';
import { useRef, useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { SignaturePad } from '@/app/ui/SignaturePad';
import { sendableImage } from '@/app/ui/sendableImage';
import { useObjectUrl } from '@/app/ui/useObjectUrl';
import { getOwnPicture, saveSignature } from '../api';
import { ProfilePanel } from '../ProfilePanel';
import type { OwnProfile } from '../records';
import './Pictures.css';

/**
 * Ready tells whether a signature is stored, which decides the loading, the text of the stage and
 * the label of the button.
 */
type Props = { ready: boolean; onChanged: (changed: Partial<OwnProfile>) => void };

/** The signature that certificates and reports may print, drawn here or taken from a picture. */
export function SignaturePanel({ ready, onChanged }: Props) {
  const files = useRef<HTMLInputElement>(null);
  // The file last sent from here, or null as long as nothing has been saved since the panel was
  // opened.
  const [saved, setSaved] = useState<File | null>(null);
  // A save turns loading off, as the image is then already at hand.
  const stored = useLoad((signal) => getOwnPicture('signature', signal), [], { enabled: ready && !saved });
  // The saved file goes first, or the older stored picture would hide the new one.
  const url = useObjectUrl(saved ?? stored.data);
  const { busy, outcome, run } = useOperation();
  const saving = busy !== null;

  // Shared by the pad and the file input. The last argument is the text for a failure.
  const save = (image: File) =>
    run(
      'signature',
      async () => {
        // The converted image is kept, not the chosen one, so the stage shows exactly what was
        // sent.
        const sent = await sendableImage(image);
        const { changed, message } = await saveSignature(sent);
        // Set only after the server has accepted it; a failed save leaves the former signature on
        // the stage.
        setSaved(sent);
        // Here the true comes last, so the signature counts as ready whatever the reply says about
        // it.
        onChanged({ ...changed, signature_ready: true });
        return message || 'E-signature saved.';
      },
      'The e-signature could not be saved.',
    );

  return (
    <ProfilePanel
      eyebrow="Official documents"
      title="My e-signature"
      text="Draw your signature on screen or upload a PNG, JPG, or WebP. It is retained in your secure NIMBRA profile for future authorized certificates and reports."
    >
      <div className="own-signature">
        <div className="own-signature__stage">
          {url ? <img src={url} alt="Saved e-signature" /> : <p>{stageText(ready, stored.error)}</p>}
        </div>
        {outcome && <Notice tone={outcome.failed ? 'danger' : 'success'}>{outcome.text}</Notice>}
        <SignaturePad disabled={saving} onSave={(drawn) => void save(drawn)} />
        <input
          ref={files}
          type="file"
          hidden
          accept="image/png,image/jpeg,image/webp"
          aria-label="Signature file"
          onChange={({ target }) => {
            // The file must be taken before the value is cleared, which empties the list of files.
            const file = target.files?.[0];
            // Without this, choosing the same file again would fire no change event.
            target.value = '';
            if (file) void save(file);
          }}
        />
        <Button icon={ImageUp} disabled={saving} onClick={() => files.current?.click()}>
          {saving ? 'Saving…' : ready ? 'Upload replacement' : 'Upload signature image'}
        </Button>
      </div>
    </ProfilePanel>
  );
}

/** One that is stored but isn't here must not look like none. */
function stageText(ready: boolean, error: string): string {
  // Asked only while there is no image to show. An empty error therefore means that loading has
  // not ended.
  if (!ready) return 'No e-signature saved';
  return error ? 'Your saved e-signature could not be shown.' : 'Loading your e-signature…';
}
