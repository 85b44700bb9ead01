/*
 * Lists the tournaments held in the store's lobby and opens one in a dialog when its row is
 * chosen. Opening goes through `useSeason`, which fetches the detail first, so the dialog appears
 * only once that has arrived. The `dialogs` it returns have to be rendered here, or neither the
 * detail nor the question before a deletion would show.
 */
import { Badge } from '@/app/ui/Badge';
import { Card } from '@/app/ui/Card';
import { GameRow, GameRows } from '../../table/GameRow';
import { formatLocalDateTime } from '../info/times';
import { useScrabbleState } from '../ScrabbleContext';
import { useSeason } from './useSeason';

export function SeasonCard() {
  const tournaments = useScrabbleState(({ lobby }) => lobby.tournaments.tournaments);
  const { open, dialogs } = useSeason();
  return (
    <Card eyebrow="SCHOOL COMPETITION" title="Earlier tournaments">
      <p>
        Join voluntarily, play every opponent in a round-robin season, then qualify for seeded playoffs.
        Doubles can use random or player-chosen teammates. Champions advance through the qualifying stages.
      </p>
      <h3>School tournaments</h3>
      <GameRows empty="No tournaments have been scheduled.">
        {tournaments.map(
          ({ id, name, scope_type, format, teammate_mode, entry_count, starts_at, status }) => {
            // Any mode but `selection`, null included, reads as random. The text counts for
            // doubles only: for another format the entry in the detail list is `false`, and
            // `filter(Boolean)` drops it before the parts are joined, so no stray dot is left.
            const teams = teammate_mode === 'selection' ? 'Choose teammate' : 'Random teammates';
            return (
              <GameRow
                key={id}
                title={
                  <>
                    {name} <Badge tone={status === 'active' ? 'success' : 'neutral'}>{status}</Badge>
                  </>
                }
                detail={[
                  scope_type,
                  format,
                  format === 'doubles' && teams,
                  `${entry_count} entries`,
                  formatLocalDateTime(starts_at),
                ]
                  .filter(Boolean)
                  .join(' · ')}
                onOpen={() => void open(id)}
              />
            );
          },
        )}
      </GameRows>
      {dialogs}
    </Card>
  );
}
