/*
 * Shows the selection of players with buttons to add the page in sight, to clear it or to drop one
 * name. It keeps no state: every button hands a whole new list to `onChange`, and the parent
 * passes it back as `chosen`.
 */
import { Button } from '@/app/ui/Button';
import type { Candidate } from './api';

type Props = {
  chosen: readonly Candidate[];
  /** Those of the page in sight who can still be chosen. */
  page: readonly Candidate[];
  onChange: (chosen: readonly Candidate[]) => void;
};

/** Who will be invited, also from other pages and searches. */
export function ChosenPlayers({ chosen, page, onChange }: Props) {
  // Leaves out whoever is chosen already, so that adding the page brings no id in twice: with 1
  // and 2 chosen and 2 and 3 on the page, only 3 is added.
  const others = page.filter(({ id }) => !chosen.some((player) => player.id === id));
  return (
    <>
      <div className="game-setup__buttons">
        <Button size="sm" disabled={page.length === 0} onClick={() => onChange([...chosen, ...others])}>
          Select this page
        </Button>
        <Button size="sm" disabled={chosen.length === 0} onClick={() => onChange([])}>
          Clear selection
        </Button>
        <span>{chosen.length} selected</span>
      </div>
      {chosen.length > 0 && (
        <div className="game-setup__buttons">
          {chosen.map(({ id, name }) => (
            <Button
              key={id}
              size="sm"
              aria-label={`Remove ${name} from selection`}
              onClick={() => onChange(chosen.filter((player) => player.id !== id))}
            >
              {name} ×
            </Button>
          ))}
        </div>
      )}
    </>
  );
}
