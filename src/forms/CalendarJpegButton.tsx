/*
 * Saves the element behind a ref from the parent as a JPEG. A click runs the export, the button
 * stays busy until it settles, and a failure appears beside it as an alert that the next attempt
 * clears.
 */
import { Download } from 'lucide-react';
import { type RefObject, useState } from 'react';
import { exportNodeAsJpeg } from '@/app/export/exportNodeAsJpeg';
import { Button } from '@/app/ui/Button';
import './CalendarJpegButton.css';

type Props = {
  /** The calendar to save; the button itself is left out of the image. */
  targetRef: RefObject<HTMLElement | null>;
  /** The title from which the file is named. */
  filename: string;
};

export function CalendarJpegButton({ targetRef, filename }: Props) {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');

  async function download() {
    // The ref is null as long as the parent's element is not mounted; a click then does nothing.
    if (!targetRef.current) return;
    setBusy(true);
    setError('');
    try {
      await exportNodeAsJpeg(targetRef.current, filename);
    } catch (failure) {
      // An Error with an empty message and a thrown value that is no Error both end in the general
      // sentence, so a failed export does not pass in silence.
      const reason = failure instanceof Error ? failure.message : '';
      setError(reason || 'The calendar could not be downloaded. Please try again.');
    } finally {
      setBusy(false);
    }
  }

  return (
    <span className="calendar-jpeg" data-calendar-export-ignore="true" data-print="hide">
      <Button
        icon={Download}
        busy={busy}
        title="A2 landscape · 594 × 420 mm · 7016 × 4961 pixels · 300 DPI"
        onClick={() => void download()}
      >
        {busy ? 'Preparing JPEG…' : 'Download A2 JPEG'}
      </Button>
      {error && (
        <span className="calendar-jpeg__error" role="alert">
          {error}
        </span>
      )}
    </span>
  );
}
