/*
 * Shows the account's stored picture and lets the person replace it. A chosen file is cropped to a
 * square JPEG, sent, and the change handed to the parent, whose new props then decide what is
 * loaded and shown. Reading the stored picture and saving a new one fail separately, each with a
 * notice of its own.
 */
import { ImageUp, RefreshCw, UserRound } from 'lucide-react';
import { type ChangeEvent, useRef } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { cropToSquareJpeg } from '@/app/ui/cropToSquareJpeg';
import { Notice } from '@/app/ui/Notice';
import { useObjectUrl } from '@/app/ui/useObjectUrl';
import { getOwnPicture, saveProfilePicture } from '../api';
import { ProfilePanel } from '../ProfilePanel';
import type { OwnProfile } from '../records';
import './Pictures.css';

type Props = {
  /** There is a stored picture. */
  ready: boolean;
  /**
   * It also serves as the sign that the stored picture is another one, so it has to change when
   * the picture does.
   */
  updatedAt: string | null;
  onChanged: (changed: Partial<OwnProfile>) => void;
};

/** The account's picture. The device makes it small before it is sent. */
export function ProfilePictureCard({ ready, updatedAt, onChanged }: Props) {
  // The input itself is hidden, and the button clicks it through this ref.
  const files = useRef<HTMLInputElement>(null);
  // Nothing is requested until there is a picture. After a save, the new date in updatedAt makes
  // it load again.
  const stored = useLoad((signal) => getOwnPicture('image', signal), [updatedAt], { enabled: ready });
  const url = useObjectUrl(stored.data);
  const { busy, outcome, run } = useOperation();
  const saving = busy !== null;

  // Runs when the file dialog has given a file, and does the whole save as one operation.
  async function choose({ target }: ChangeEvent<HTMLInputElement>) {
    const file = target.files?.[0];
    // The same file can be chosen again.
    target.value = '';
    // A dialog closed without a choice leaves no file, and then nothing is started.
    if (!file) return;
    // The steps depend on each other: if cropping or sending throws, onChanged is not reached and
    // the parent keeps the former picture.
    await run('picture', async () => {
      const { changed, message } = await saveProfilePicture(await cropToSquareJpeg(file));
      // What the server tells comes last and so wins over the assumed true.
      onChanged({ profile_photo_ready: true, ...changed });
      return message || 'Profile picture saved.';
    });
  }

  return (
    <ProfilePanel
      eyebrow="Account identity"
      title="Profile picture"
      text="Choose a clear portrait. It is cropped square and compressed before secure storage."
      actions={
        ready && (
          <Button size="sm" icon={RefreshCw} busy={stored.loading} onClick={() => void stored.reload()}>
            Refresh
          </Button>
        )
      }
    >
      <div className="own-picture">
        <div className="own-picture__portrait" aria-busy={stored.loading || undefined}>
          {url ? <img src={url} alt="Your profile" /> : <UserRound size={56} aria-hidden />}
        </div>
        <div className="own-picture__choice">
          <h3>{ready ? 'Profile picture ready' : 'Add a profile picture'}</h3>
          <p>JPEG, PNG, or WebP up to 5 MB. NIMBRA stores a compressed 512px JPEG.</p>
          <input
            ref={files}
            type="file"
            hidden
            accept="image/jpeg,image/png,image/webp"
            aria-label="Profile picture file"
            onChange={choose}
          />
          <Button variant="primary" icon={ImageUp} busy={saving} onClick={() => files.current?.click()}>
            {saving ? 'Compressing and saving' : ready ? 'Replace picture' : 'Choose picture'}
          </Button>
          {outcome && <Notice tone={outcome.failed ? 'danger' : 'success'}>{outcome.text}</Notice>}
          {stored.error && <Notice tone="danger">{stored.error}</Notice>}
        </div>
      </div>
    </ProfilePanel>
  );
}
