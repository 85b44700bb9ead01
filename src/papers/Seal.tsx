import { useEffect, useState } from 'react';
import { paperSettings } from './paperSettings';

type Props = { of: 'division' | 'school'; alt?: string };

let images: Record<Props['of'], string> | undefined;

/** The seal of the division or the school; its size is the paper's matter. */
export function Seal({ of, alt = paperSettings.seals[of] }: Props) {
  const [image, setImage] = useState(images?.[of]);
  const [isComing, setIsComing] = useState(!image);

  useEffect(() => {
    if (!isComing) return;
    import('./sealImages')
      .then(({ sealImages }) => {
        images = sealImages;
        setImage(sealImages[of]);
      })
      .catch(() => undefined)
      .finally(() => setIsComing(false));
  }, [isComing, of]);

  // Without its image it would look broken; it only keeps its place.
  const visibility = isComing ? 'hidden' : undefined;
  return <img className="paper-seal" src={image} alt={alt} aria-busy={isComing} style={{ visibility }} />;
}
