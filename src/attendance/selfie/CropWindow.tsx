/*
 * Lets the user zoom and shift a picture, previews the square cut from it and saves that cut. Each
 * slider move sets a new crop, which starts a new preview; the newest one alone may be shown.
 * Saving cuts once more from the original with the settings of that moment, then passes the JPEG
 * to the parent. While it runs, the sliders, the buttons and closing are locked.
 */
import { Crop } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { ShownError } from '@/app/http/reply';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { cropToSquareJpeg } from '@/app/ui/cropToSquareJpeg';
import { Field } from '@/app/ui/Field';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { useObjectUrl } from '@/app/ui/useObjectUrl';
import './Selfie.css';

/**
 * The keys are the fields of the crop state, and "as const" keeps them literal so that they can
 * index it.
 */
const sliders = [
  { key: 'zoom', label: 'Zoom', min: 1, max: 3, step: 0.05 },
  { key: 'x', label: 'Move left / right', min: -100, max: 100, step: 1 },
  { key: 'y', label: 'Move up / down', min: -100, max: 100, step: 1 },
] as const;

type Props = { image: Blob; onSave: (jpeg: Blob) => Promise<void>; onRetake: () => void };

/** Chooses the part of the picture that is kept. What is shown is the file that is sent. */
export function CropWindow({ image, onSave, onRetake }: Props) {
  const [crop, setCrop] = useState({ zoom: 1, x: 0, y: 0 });
  const [cropped, setCropped] = useState<Blob | null>(null);
  const latest = useRef(crop);
  // Renewed on each render, so that a finished preview can tell whether its crop is still the
  // present one.
  latest.current = crop;
  const url = useObjectUrl(cropped);
  const { busy, outcome, run } = useOperation();

  useEffect(() => {
    // Crops may finish out of order. Dragging the zoom from 1 over 1.05 to 1.1 starts three, and
    // only the result for 1.1 is kept. A failed preview leaves the former one standing.
    cropToSquareJpeg(image, { ...crop, quality: 0.9 }).then(
      (jpeg) => latest.current === crop && setCropped(jpeg),
      () => undefined,
    );
  }, [image, crop]);

  const save = () =>
    run('selfie', async () => {
      // Cuts anew instead of sending the preview, which may still lag behind the last slider move.
      // The quality must equal the preview's, or the file would differ from what was shown. Only a
      // failed crop gets this text; errors from onSave pass on to run as they are.
      const jpeg = await cropToSquareJpeg(image, { ...crop, quality: 0.9 }).catch(() => {
        throw new ShownError('The cropped selfie could not be prepared. Please retake it.');
      });
      await onSave(jpeg);
    });

  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="Current profile selfie"
      title="Crop your face reference"
      dismissible={!busy}
      onClose={onRetake}
      footer={
        <>
          <Button disabled={busy !== null} onClick={onRetake}>
            Retake
          </Button>
          <Button variant="primary" icon={Crop} busy={busy !== null} onClick={save}>
            {busy ? 'Saving…' : 'Save cropped selfie'}
          </Button>
        </>
      }
    >
      <div className="selfie-crop">
        <div className="selfie-frame">{url && <img src={url} alt="Crop preview" />}</div>
        <div className="selfie-crop__sliders">
          <p>Keep one uncovered, well-lit face centered and large enough to identify.</p>
          {sliders.map(({ key, label, ...range }) => (
            <Field key={key} label={label}>
              {(id) => (
                <input
                  {...range}
                  id={id}
                  type="range"
                  disabled={busy !== null}
                  value={crop[key]}
                  onChange={({ target }) => setCrop({ ...crop, [key]: Number(target.value) })}
                />
              )}
            </Field>
          ))}
        </div>
      </div>
      {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
    </ModalDialog>
  );
}
