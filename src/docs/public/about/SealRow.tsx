/*
 * Shows the seals of the school and the division, each with its owner in the caption and the alt
 * text. The width and height attributes let the browser reserve room before an image loads.
 */
import { assetUrl } from '@/app/config/addresses';
import './SealRow.css';

const seals = [
  { file: '/school-seal.png', owner: 'Selvar National High School' },
  { file: '/division-seal.jpg', owner: 'Schools Division of Corvana Esterin' },
];

export function SealRow() {
  return (
    <div className="seal-row">
      {seals.map(({ file, owner }) => (
        <figure key={file}>
          <img src={assetUrl(file)} alt={`${owner} seal`} width={150} height={150} />
          <figcaption>{owner}</figcaption>
        </figure>
      ))}
    </div>
  );
}
