import { Pictogram } from '@/app/ui/Pictogram';
import { GeneralsInsignia } from './GeneralsInsignia';
import './ArmyPiece.css';

type Props = {
  side: number;
  /** Absent while the viewer may not know it. */
  rank?: string;
  /** Stands in place of the insignia: the sign that an army of a battle shows. */
  banner?: string;
};

/** A piece of the Generals in the colour of its army. */
export const ArmyPiece = ({ side, rank, banner }: Props) => (
  <span className="army-piece" data-army={side}>
    {banner ? <Pictogram>{banner}</Pictogram> : <GeneralsInsignia rank={rank} />}
  </span>
);
