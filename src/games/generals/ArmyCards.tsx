import { Pictogram } from '@/app/ui/Pictogram';
import './armies.css';

type Army = { side: number; name: string; banner?: string; standing: string };
/** `turn` is the army to move, if any is. */
type Props = { armies: Army[]; turn: number | null };

/** Who fights, in the colours of the pieces. */
export const ArmyCards = ({ armies, turn }: Props) => (
  <ul className="army-list">
    {armies.map(({ side, name, banner, standing }) => (
      <li key={side} data-army={side} aria-current={side === turn || undefined}>
        <strong>
          {banner && <Pictogram>{banner}</Pictogram>} {name}
        </strong>
        <span>{standing}</span>
      </li>
    ))}
  </ul>
);
