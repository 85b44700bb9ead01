import { Camera, ImageUp, Trash2 } from 'lucide-react';
import { type ChangeEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { describeRequestError } from '@/app/http/reply';
import { Button } from './Button';
import { useRefusal } from './refusedFields';
import { sendableImage } from './sendableImage';
import { useObjectUrl } from './useObjectUrl';
import './ImagePicker.css';

const accepted = ['image/jpeg', 'image/png', 'image/webp'];

type Props = {
  /** What the image shows, as "Receipt photo". */
  label: string;
  name?: string;
  value: File | null;
  onChange: (image: File | null) => void;
};

/**
 * Chooses an image or takes a photo, and shows it before it is sent. The form has it at once, as slow phones take seconds
 * to read it; one that can't be read gives way to the former.
 */
export function ImagePicker({ label, name, value, onChange }: Props) {
  const files = useRef<HTMLInputElement>(null);
  const camera = useRef<HTMLInputElement>(null);
  const [unfit, setUnfit] = useState('');
  const refused = useRefusal(name);
  const problem = unfit || refused;
  /** The last image that could be read. No other is shown: a small file may hold a picture that fills the memory. */
  const [readable, setReadable] = useState<File | null>(null);
  const preview = useObjectUrl(value === readable ? value : null);

  const giveBack = useEffectEvent((failure: unknown) => {
    setUnfit(describeRequestError(failure));
    onChange(readable);
  });
  const take = useEffectEvent((image: File) => {
    setReadable(image);
    if (image !== value) onChange(image);
  });
  useEffect(() => {
    if (!value) return setReadable(null);
    if (value === readable) return;
    let isChosen = true;
    sendableImage(value).then(
      (image) => isChosen && take(image),
      (failure) => isChosen && giveBack(failure),
    );
    return () => {
      isChosen = false;
    };
  }, [value, readable]);

  function choose({ target }: ChangeEvent<HTMLInputElement>) {
    const file = target.files?.[0];
    // The same file can be chosen again.
    target.value = '';
    if (!file) return;
    const isImage = accepted.includes(file.type);
    setUnfit(isImage ? '' : 'Choose a JPEG, PNG or WebP image.');
    if (isImage) onChange(file);
  }

  function remove() {
    setUnfit('');
    onChange(null);
  }

  const input = {
    name,
    type: 'file',
    hidden: true,
    accept: accepted.join(),
    onChange: choose,
  } as const;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out as a row
    <div className="image-picker" role="group" aria-label={label}>
      {preview && <img className="image-picker__preview" src={preview} alt={label} />}
      <div className="image-picker__actions">
        <input {...input} ref={files} aria-label={`${label}: choose an image`} />
        <input {...input} ref={camera} capture="environment" aria-label={`${label}: take a photo`} />
        <Button icon={ImageUp} onClick={() => files.current?.click()}>
          {value ? 'Choose another image' : 'Choose image'}
        </Button>
        <Button className="image-picker__camera" icon={Camera} onClick={() => camera.current?.click()}>
          Take photo
        </Button>
        {value && (
          <Button variant="quiet" icon={Trash2} onClick={remove}>
            Remove
          </Button>
        )}
      </div>
      <small className="image-picker__camera">
        If the camera closes this page, take the photo first and choose it here.
      </small>
      {problem && (
        <p className="image-picker__problem" role="alert">
          {problem}
        </p>
      )}
    </div>
  );
}
