/*
 * Shows one tournament from registration to playoffs: the actions open to this viewer, the
 * players, the standings, the recommended matches and the match cards. The data comes in through
 * `tournament`, and changes leave through `onAct` as a path below the tournament, with the parent
 * supplying the new data afterwards. The flags `can_register`, `can_start` and `can_manage` and
 * the phase decide which controls appear. The only state kept here is the times typed into the
 * match cards.
 */
import { useState } from 'react';
import { groupedBy } from '@/app/groupedBy';
import { Button } from '@/app/ui/Button';
import { bringIntoView } from '@/app/ui/bringIntoView';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { GameRow, GameRows } from '../table/GameRow';
import type { GameTournament, TournamentMatch, TournamentOptions, TournamentStanding } from './api';
import { CloseRoundButton } from './CloseRoundButton';
import { asWords, entriesOf, membersOf, nameOfEntry, waitingFor } from './progress';
import { matchCardId, TournamentMatchCard } from './TournamentMatchCard';
import { TournamentPlayerPicker } from './TournamentPlayerPicker';
import { TournamentPlayers } from './TournamentPlayers';

const columns: RecordColumn<TournamentStanding>[] = [
  { label: 'Rank', cell: ({ rank }) => rank },
  { label: 'Entry', cell: ({ name }) => name },
  { label: 'Played', cell: ({ played }) => played },
  { label: 'W', cell: ({ wins }) => wins },
  { label: 'D', cell: ({ draws }) => draws },
  { label: 'L', cell: ({ losses }) => losses },
  { label: 'Points', cell: ({ points }) => points },
];

type Props = {
  /**
   * Only handed on to the player picker; the paths given to `onAct` don't contain it.
   */
  base: string;
  tournament: GameTournament;
  /**
   * Read here for the names of the formats; a missing or unknown format is shown as "1 vs 1".
   */
  options: TournamentOptions;
  userId: number;
  busy: boolean;
  /** Sends a change below the tournament's address; answers whether it was made. */
  onAct: (path: string, body?: object) => Promise<boolean>;
  /**
   * Takes no data: the parent already holds the tournament and fills its own form from it.
   */
  onEdit: () => void;
  onOpenGame: (game: number) => void;
};

export function TournamentDetail(props: Props) {
  const { base, tournament, options, userId, busy, onAct, onEdit, onOpenGame } = props;
  // Typed times by match id, held above the cards so that each card gets its own text and an empty
  // string until something is typed. The parent keys this component by tournament id, so the
  // drafts are dropped when another tournament is opened.
  const [times, setTimes] = useState<Record<number, string>>({});
  const { participants, entries, matches, standings, settings, phase, champion_id } = tournament;
  // Undefined for a viewer who isn't among the participants; they get no Withdraw button.
  const own = participants.find(({ user_id }) => Number(user_id) === Number(userId));
  // A text of those still awaited. The start button needs it to be exactly empty, and the same
  // text is shown below the buttons to whoever can start.
  const waits = waitingFor(tournament);
  const accepted = participants.filter(({ status }) => status === 'accepted').length;
  const isRegistering = phase === 'registration';
  // Before there are entries, the accepted participants are counted instead: no entries and 6
  // accepted give "6 confirmed", while 4 entries give "4 confirmed" whatever the other count is. A
  // champion replaces both.
  const standing = champion_id
    ? `Champion: ${nameOfEntry(tournament, champion_id)}`
    : `${entries.length || accepted} confirmed`;

  // A plain function that returns an element, so it can be given straight to `map` for the round
  // robin and for the playoffs alike. The key is set inside for that reason.
  const card = (match: TournamentMatch) => (
    <TournamentMatchCard
      key={match.id}
      tournament={tournament}
      match={match}
      userId={userId}
      busy={busy}
      time={times[match.id] ?? ''}
      onTime={(time) => setTimes({ ...times, [match.id]: time })}
      onAct={(action) => void onAct(`matches/${match.id}`, action)}
      onOpenGame={onOpenGame}
    />
  );
  const seasonal = matches.filter(({ stage }) => stage === 'round_robin');
  // The viewer's own matches, to be listed first. The set holds the very objects from `seasonal`,
  // so `has` finds them by identity, and it keeps their order: of matches 1, 2 and 3 with the
  // viewer only in 3, the list becomes 3, 1, 2. Copying the matches in between would list the own
  // ones twice.
  const toPlay = new Set(seasonal.filter((match) => membersOf(tournament, match).includes(Number(userId))));
  // Read below as pairs of a round and its matches, each pair a column of the bracket. Without
  // playoff matches the size is 0 and the heading is left out too.
  const rounds = groupedBy(
    matches.filter(({ stage }) => stage === 'playoff'),
    ({ round }) => round,
  );

  // `bringIntoView` is handed over by itself because React calls a ref function again when its
  // identity changes. An inline arrow would run on every render, and so with each poll.
  return (
    <section className="tournament-detail" ref={bringIntoView}>
      <h3>{tournament.name}</h3>
      <p>
        {asWords(phase)} · {options.formats[settings.format ?? ''] ?? '1 vs 1'} · {standing}
      </p>
      <div className="game-setup__buttons">
        {tournament.can_register && (
          <Button
            variant="primary"
            disabled={busy}
            onClick={() => void onAct('registration', { action: 'accept' })}
          >
            Accept / join tournament
          </Button>
        )}
        {isRegistering && own?.status === 'accepted' && (
          <Button disabled={busy} onClick={() => void onAct('registration', { action: 'decline' })}>
            Withdraw
          </Button>
        )}
        {tournament.can_start && (
          <Button variant="primary" disabled={busy || waits !== ''} onClick={() => void onAct('start')}>
            Close registration & start
          </Button>
        )}
        <CloseRoundButton
          tournament={tournament}
          busy={busy}
          onClose={(round) => void onAct('close-round', { round })}
        />
      </div>
      {tournament.can_start && waits && <p>Waiting for confirmed players: {waits}</p>}
      {tournament.can_manage && settings.managed && isRegistering && (
        <details>
          <summary>Manage settings & invitations</summary>
          <Button size="sm" onClick={onEdit}>
            Edit settings
          </Button>
          <TournamentPlayerPicker
            key={tournament.id}
            base={base}
            tournament={tournament}
            busy={busy}
            onAdd={(players) => onAct('participants', { players })}
          />
        </details>
      )}
      {/* Once it has begun, everyone looks for their matches. */}
      <details key={phase} open={isRegistering}>
        <summary>Players ({participants.length})</summary>
        <TournamentPlayers
          tournament={tournament}
          busy={busy}
          onChange={(player) => void onAct('participants', { players: [player] })}
        />
      </details>
      {entries.length > 0 && (
        <>
          <h4>Confirmed entries</h4>
          <p>{entries.map(({ name }) => name).join(' · ')}</p>
        </>
      )}
      {standings.length > 0 && (
        <>
          <h4>Standings</h4>
          <RecordTable
            label="Standings"
            columns={columns}
            rows={standings}
            keyOf={({ user_id }) => user_id}
          />
        </>
      )}
      {tournament.recommendations.length > 0 && (
        <>
          <h4>Recommended matches · online now</h4>
          <p>You have not played these fixtures yet. Everyone is online; agree together before starting.</p>
          <GameRows>
            {tournament.recommendations.map(({ match_id }) => {
              // A recommendation carries only the match id. If it isn't among the matches, the row
              // stays with an empty title, and the button does nothing when no card with that id
              // is on the page.
              const match = matches.find(({ id }) => id === match_id);
              return (
                <GameRow
                  key={match_id}
                  title={
                    match
                      ? entriesOf(match)
                          .map((id) => nameOfEntry(tournament, id))
                          .join(' vs ')
                      : ''
                  }
                  actions={
                    <Button
                      size="sm"
                      onClick={() =>
                        document
                          .getElementById(matchCardId(match_id))
                          ?.scrollIntoView({ block: 'center', behavior: 'smooth' })
                      }
                    >
                      View match / challenge
                    </Button>
                  }
                />
              );
            })}
          </GameRows>
        </>
      )}
      {seasonal.length > 0 && (
        <>
          <h4>Round robin · choose your next opponent</h4>
          <div className="tournament-matches">
            {[...toPlay, ...seasonal.filter((match) => !toPlay.has(match))].map(card)}
          </div>
        </>
      )}
      {rounds.size > 0 && (
        <>
          <h4>Playoff bracket</h4>
          <div className="tournament-bracket">
            {[...rounds].map(([round, played]) => (
              <div key={round}>
                <h5>Playoff round {round}</h5>
                {played.map(card)}
              </div>
            ))}
          </div>
        </>
      )}
    </section>
  );
}
