/*
 * The panel lists one page of the school's games by a filter kept in the store, and lets an
 * administrator watch, end or delete them. A change of the filter or of `round` loads the list
 * again. Ending and deleting go through `act`, which asks first, then does the work inside the
 * store's `write` and brings the list and the lobby up to date.
 */
import { useLastReply } from '@/app/http/useLastReply';
import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { counted } from '@/app/ui/counted';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { GameRow, GameRows } from '../../table/GameRow';
import { scrabbleResultText } from '../info/resultText';
import { refreshScrabbleLobby } from '../lobbyData';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { watchMatch } from '../watch/watching';
import {
  deleteGame,
  deleteInvalidGames,
  endGame,
  listAdminGames,
  type ScrabbleAdminFilter,
  type ScrabbleAdminGame,
} from './api';

/**
 * The empty value is the choice that doesn't narrow the list; the same holds for the two lists
 * below.
 */
const statuses = [
  { value: '', label: 'All statuses' },
  { value: 'waiting', label: 'Waiting' },
  { value: 'active', label: 'Active' },
  { value: 'finished', label: 'Finished' },
];
const validities = [
  { value: '', label: 'All validity' },
  { value: 'valid', label: 'Valid' },
  { value: 'invalid', label: 'Invalid' },
];
const modes = [
  { value: '', label: 'All modes' },
  { value: 'timed', label: 'Timed' },
  { value: 'classic', label: 'Classic' },
  { value: 'ranked', label: 'Ranked' },
  { value: 'team', label: 'Team' },
];

/**
 * A finished, valid game of twelve rounds begins "… · finished · 12 rounds · valid". The result is
 * added with its own dot only if there is one, so no line ends in a loose separator.
 */
function lineOf(game: ScrabbleAdminGame): string {
  const { game_type, status, completed_rounds, result_valid } = game;
  // Validity is told for finished games alone; until then `result_valid` is passed over.
  const validity = status === 'finished' ? (result_valid ? 'valid' : 'invalid') : 'in progress';
  const result = scrabbleResultText(game);
  return `${game_type} · ${status} · ${completed_rounds} rounds · ${validity}${result && ` · ${result}`}`;
}

export function AdminGames({ round }: { round: number }) {
  const scrabble = useScrabble();
  // The filter lives in the store and not in this component, which is unmounted whenever another
  // tab is chosen. It is therefore still there on the way back.
  const filter = useScrabbleState((state) => state.adminFilter);
  const busy = useScrabbleState((state) => state.busy);
  // The order of the spreads matters. Any new filter goes back to page 1, since page 5 of the old
  // list may not exist in the new one, but a `page` in `part` comes last and wins. That is how
  // Previous and Next use the same function.
  const change = (part: Partial<ScrabbleAdminFilter>) =>
    scrabble.set({ adminFilter: { ...filter, page: 1, ...part } });
  // The filter's values are listed one by one, so an equal filter in a new object doesn't load
  // again. React wants a dependency list of constant length, so the filter should always have the
  // same keys.
  const list = useLoad((signal) => listAdminGames(filter, signal), [...Object.values(filter), round]);
  const { error, reload } = list;
  const data = useLastReply(list);
  const { confirmAction, confirmationModal } = useConfirmDialog();
  // Until a reply is there, the list is empty and stands at page 1 of 1, which turns off both page
  // buttons. The text about no matches waits for real data, so it doesn't flash up during the
  // first load.
  const { games = [], pagination = { page: 1, last_page: 1, total: 0 }, invalid = 0 } = data ?? {};

  // Every change that can't be taken back passes through here. The question comes before `write`,
  // so the store isn't busy while the dialog is open, and a refusal does nothing at all.
  async function act(question: string, work: () => Promise<unknown>): Promise<void> {
    if (!(await confirmAction(question))) return;
    await scrabble.write(async () => {
      await work();
      // The reload waits for the work, or it could still show the deleted game. If the work
      // throws, neither the list nor the lobby is asked again.
      await reload();
      // Nobody waits for the lobby: it isn't on this panel, and a slow answer shouldn't hold up
      // the write.
      void refreshScrabbleLobby(scrabble);
    });
  }

  return (
    <section className="game-setup">
      <h3>Games</h3>
      <p>{counted(invalid, 'finished invalid game')} · removed automatically five minutes after ending</p>
      <div className="game-setup__buttons">
        <Button
          size="sm"
          disabled={busy || invalid === 0}
          onClick={() =>
            void act(
              `Delete all ${invalid} finished invalid games for this school? Their history will be permanently removed.`,
              async () => scrabble.set({ notice: `Deleted ${await deleteInvalidGames()} invalid games.` }),
            )
          }
        >
          Delete all invalid
        </Button>
      </div>
      {error && <Notice tone="danger">{error}</Notice>}
      <SearchBox label="Search room code or player" value={filter.q} onChange={(q) => change({ q })} />
      <div className="game-filters">
        <ChoiceField
          label="Game status"
          choices={statuses}
          value={filter.status}
          onChange={(status) => change({ status })}
        />
        <ChoiceField
          label="Game validity"
          choices={validities}
          value={filter.validity}
          onChange={(validity) => change({ validity })}
        />
        <ChoiceField
          label="Game mode"
          choices={modes}
          value={filter.mode}
          onChange={(mode) => change({ mode })}
        />
      </div>
      <GameRows empty={data ? 'No games match these filters.' : undefined}>
        {games.map((game) => {
          // These decide the buttons of a row. An active game can be watched and ended, a waiting
          // one only ended, and a finished one replayed if its result is valid. Delete is offered
          // for all of them.
          const { id, code, status, result_valid } = game;
          return (
            <GameRow
              key={id}
              title={`Room ${code}`}
              detail={lineOf(game)}
              actions={
                <>
                  {(status === 'active' || (status === 'finished' && result_valid)) && (
                    <Button size="sm" onClick={() => void watchMatch(scrabble, id)}>
                      {status === 'active' ? 'Watch live' : 'Replay'}
                    </Button>
                  )}
                  {status !== 'finished' && (
                    <Button
                      size="sm"
                      disabled={busy}
                      onClick={() => void act('End this game now?', () => endGame(id))}
                    >
                      End
                    </Button>
                  )}
                  <Button
                    size="sm"
                    disabled={busy}
                    onClick={() =>
                      void act(
                        'Delete this game permanently? Its history and awarded XP will be removed. An unfinished tournament match becomes available to replay.',
                        () => deleteGame(id),
                      )
                    }
                  >
                    Delete
                  </Button>
                </>
              }
            />
          );
        })}
      </GameRows>
      <div className="game-setup__buttons">
        <span>
          {pagination.total} games · page {pagination.page} of {pagination.last_page}
        </span>
        <Button
          size="sm"
          disabled={pagination.page <= 1}
          onClick={() => change({ page: pagination.page - 1 })}
        >
          Previous
        </Button>
        <Button
          size="sm"
          disabled={pagination.page >= pagination.last_page}
          onClick={() => change({ page: pagination.page + 1 })}
        >
          Next
        </Button>
      </div>
      {confirmationModal}
    </section>
  );
}
