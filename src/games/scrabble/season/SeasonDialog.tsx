/*
 * Shows one tournament with its phases, registration, standings, matches, teams and playoff
 * bracket, and offers what the player may do in it. The detail belongs to the caller: a change is
 * sent through the store's `write`, and the tournament that comes back is handed up by `onChange`,
 * to return as a new prop. `busy` and `error` come from the store, so buttons here are also held
 * back by a write begun elsewhere. Opening a match either enters the game or watches it, depending
 * on whether the player's entry takes part.
 */
import { useState } from 'react';
import { groupedBy } from '@/app/groupedBy';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { FactList } from '@/app/ui/FactList';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { GameRow, GameRows } from '../../table/GameRow';
import { getScrabbleMatch } from '../api';
import { formatLocalDateTime } from '../info/times';
import { refreshScrabbleLobby } from '../lobbyData';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { watchMatch } from '../watch/watching';
import {
  changeTeam,
  registerForSeason,
  type ScrabbleTournamentDetail,
  type SeasonMatch,
  startSeason,
  startSeasonMatch,
  type TeamAction,
} from './api';
import './SeasonDialog.css';

/**
 * `onChange` takes a whole new detail in place of the shown one, while `onOpen` takes only an id,
 * that of a qualifying stage, and leaves the fetching to the caller.
 */
type Props = {
  detail: ScrabbleTournamentDetail;
  onChange: (detail: ScrabbleTournamentDetail) => void;
  onOpen: (id: number) => void;
  onDelete: () => void;
  onClose: () => void;
};

/**
 * A status that isn't listed here is shown as 'Cancelled', so a new status needs its own line.
 */
const statuses: Record<string, string> = {
  scheduled: 'Scheduled',
  qualifying: 'Qualifying',
  active: 'In progress',
  finished: 'Completed',
};
/**
 * The first of each pair is compared with `tournament.phase` to mark the current step; a phase
 * that matches none leaves all three unmarked.
 */
const phases = [
  ['registration', '1 · Register'],
  ['season', '2 · Season'],
  ['playoffs', '3 · Playoffs'],
];

/**
 * Taken from the optional `standings` list, so a field added to the detail is at once available to
 * the columns.
 */
type Row = NonNullable<ScrabbleTournamentDetail['standings']>[number];
/**
 * Built for each rendering because the second heading depends on the format and the highlighted
 * row on the player's own entry. A spread above zero gets a plus sign: 12 reads '+12', while 0 and
 * -12 stay as they are.
 */
const columns = (isDoubles: boolean, own: number | null | undefined): RecordColumn<Row>[] => [
  { label: 'Rank', cell: ({ rank }) => rank },
  {
    label: isDoubles ? 'Team' : 'Player',
    // Without an entry of one's own, `own` is null or undefined and equals no numeric id, so no
    // row is marked.
    cell: ({ name, entry_id }) => (entry_id === own ? <mark>{name} (you)</mark> : name),
  },
  { label: 'Played', cell: ({ played }) => played },
  { label: 'W', cell: ({ wins }) => wins },
  { label: 'D', cell: ({ draws }) => draws },
  { label: 'L', cell: ({ losses }) => losses },
  { label: 'Points', cell: ({ points }) => points },
  { label: 'Spread', cell: ({ spread }) => (spread > 0 ? `+${spread}` : spread) },
];

export function SeasonDialog({ detail, onChange, onOpen, onDelete, onClose }: Props) {
  const scrabble = useScrabble();
  const busy = useScrabbleState((state) => state.busy);
  const error = useScrabbleState((state) => state.error);
  const canAdmin = useScrabbleState(({ lobby }) => Boolean(lobby.stats?.can_admin));
  // The lists are optional in a detail; empty defaults let the code below filter and count them
  // without further checks. `registration` has no default, since its absence hides that paragraph.
  const { tournament, standings = [], matches = [], entries = [], children = [], registration } = detail;
  const { id, name, status, format, scope_type, teammate_mode } = tournament;
  const isDoubles = format === 'doubles';
  // True until the tournament has begun. It allows the start button, and together with `active`
  // the button for a random match.
  const isOpen = status === 'scheduled' || status === 'qualifying';

  // Common path of the actions that answer with a new detail. `write` refuses a second one while
  // the first is running, and a failed request skips `onChange`, so the former detail stays on
  // view with the error above it.
  const change = (work: () => Promise<ScrabbleTournamentDetail>) =>
    void scrabble.write(async () => {
      onChange(await work());
      // Not awaited: the buttons come back without waiting for the lobby, and the lobby's outcome
      // doesn't decide whether the change counts as done.
      void refreshScrabbleLobby(scrabble);
    });

  // The server names the game, which is then loaded and put in the store. The dialog closes last,
  // so a failure in either request leaves it open, where the error can be read.
  const play = () =>
    void scrabble.write(async () => {
      const { game_id } = await startSeasonMatch(id);
      // `scrabble.openMatch` can't be used here, because it calls `write` itself: `busy` is
      // already true inside this one, so the inner call would return false and open nothing.
      scrabble.open(await getScrabbleMatch(game_id));
      onClose();
    });

  const season = matches.filter(({ stage }) => stage === 'season');
  // Whatever isn't a season match belongs to the bracket, so further playoff stages need no change
  // here.
  const playoffs = matches.filter(({ stage }) => stage !== 'season');
  // Gives the button for a match: the first text while it is active, the second in any other
  // state.
  function openGame(
    { game_id, entry_a_id, entry_b_id, status: state }: SeasonMatch,
    texts: [string, string],
  ) {
    // A match without a game has nothing to open, so its row gets no button.
    if (game_id === null) return null;
    // The 0 stands for having no entry. Null would not do, as an unfilled side is null too: `[7,
    // null].includes(null)` is true and would send an onlooker into the game as a player. This
    // relies on no entry having the id 0.
    const isOwn = [entry_a_id, entry_b_id].includes(detail.my_entry_id ?? 0);
    return (
      <Button
        size="sm"
        disabled={busy}
        // Only its players see a match from inside.
        onClick={() => void (isOwn ? scrabble.openMatch(game_id) : watchMatch(scrabble, game_id))}
      >
        {texts[state === 'active' ? 0 : 1]}
      </Button>
    );
  }

  // Most sections depend on what the detail holds. Deleting is offered only to an admin and only
  // for a tournament without a parent, not for a qualifying stage. The registration paragraph is
  // left out when teammates are chosen; a registered player still sees it after registration has
  // closed, but the button also needs `open` and `eligible`. Playoff matches are grouped by round,
  // and the rounds are sorted as numbers, so round 10 comes after round 9 and not after round 1.
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="TOURNAMENT BRACKET"
      title={name || 'Tournament'}
      unsaved={false}
      onClose={onClose}
    >
      <div className="season">
        {error && <Notice tone="danger">{error}</Notice>}
        <p>
          <strong>{statuses[status] ?? 'Cancelled'}</strong> ·{' '}
          {isDoubles ? 'Doubles · 2 vs 2' : 'Individual · 1 vs 1'} · {scope_type} tournament
        </p>
        <div className="game-setup__buttons">
          {isOpen && detail.can_start && (
            <Button variant="primary" disabled={busy} onClick={() => change(() => startSeason(id))}>
              Start tournament
            </Button>
          )}
          {canAdmin && tournament.parent_id === null && (
            <Button variant="danger" disabled={busy} onClick={onDelete}>
              Delete tournament
            </Button>
          )}
        </div>
        <FactList
          facts={[
            ['Scheduled start', formatLocalDateTime(tournament.starts_at) || 'Not scheduled'],
            [isDoubles ? 'Registered teams' : 'Registered players', tournament.entry_count ?? 0],
            isDoubles
              ? ['Teammates', teammate_mode === 'selection' ? 'Player chosen' : 'Randomly assigned']
              : ['Pairings', 'Randomly seeded'],
          ]}
        />
        {tournament.competition === 'season_playoffs' && (
          <section>
            <ol className="season__phases">
              {phases.map(([phase, label]) => (
                <li key={phase} aria-current={phase === tournament.phase ? 'step' : undefined}>
                  {label}
                </li>
              ))}
            </ol>
            <p>
              Students, the section adviser and assigned subject teachers can register. Everyone faces every
              opponent once in the season. The highest ranked entries qualify for seeded playoffs.
            </p>
            {registration &&
              teammate_mode !== 'selection' &&
              (registration.registered || registration.open) && (
                <p>
                  {registration.registered ? 'You are registered.' : 'Join to take part in this tournament.'}
                  {registration.random_teammates &&
                    ` ${registration.count} players registered. An even number is needed for random pairs.`}{' '}
                  {registration.open && registration.eligible && (
                    <Button
                      size="sm"
                      disabled={busy}
                      onClick={() =>
                        change(() => registerForSeason(id, registration.registered ? 'withdraw' : 'join'))
                      }
                    >
                      {registration.registered ? 'Withdraw' : 'Join tournament'}
                    </Button>
                  )}
                </p>
              )}
            {detail.my_entry_id && (isOpen || status === 'active') && (
              <Button variant="primary" disabled={busy} onClick={play}>
                Start / resume random match
              </Button>
            )}
            {standings.length > 0 && (
              <>
                <h3>Season standings</h3>
                <p>Win 3 points · Draw 1 · Loss 0. Ties: score spread, total score, then random seed.</p>
                <RecordTable
                  label="Season standings"
                  columns={columns(isDoubles, detail.my_entry_id)}
                  rows={standings}
                  keyOf={({ entry_id }) => entry_id}
                />
              </>
            )}
            {season.length > 0 && (
              <>
                <h3>Season matches</h3>
                <GameRows>
                  {season.map((match) => (
                    <GameRow
                      key={match.id}
                      title={`${match.entry_a} vs ${match.entry_b}`}
                      detail={`Round ${match.round} · ${match.status}${match.status === 'finished' ? ` · ${match.score_a} – ${match.score_b}` : ''}`}
                      actions={openGame(match, ['Open game', 'Review'])}
                    />
                  ))}
                </GameRows>
              </>
            )}
          </section>
        )}
        {detail.team_registration && (
          <TeamRegistration
            team={detail.team_registration}
            busy={busy}
            onAct={(action, teammate, invitation) =>
              change(() => changeTeam(id, action, teammate, invitation))
            }
          />
        )}
        {isDoubles && (
          <section>
            <h3>Registered teams</h3>
            <GameRows
              empty={
                children.length > 0
                  ? 'Teams advance here from the qualifiers.'
                  : 'Waiting for confirmed teams.'
              }
            >
              {entries
                .filter((entry) => entry.tournament_id === id)
                .map((entry) => (
                  <GameRow key={entry.id} title={entry.label} />
                ))}
            </GameRows>
          </section>
        )}
        {children.length > 0 && (
          <section>
            <h3>Qualifying stages</h3>
            <GameRows>
              {children.map((child) => (
                <GameRow
                  key={child.id}
                  title={child.name}
                  detail={`${child.status} · ${child.entry_count} entries`}
                  onOpen={() => onOpen(child.id)}
                />
              ))}
            </GameRows>
          </section>
        )}
        <section>
          <h3>Playoff bracket</h3>
          <p>{playoffs.length} matches</p>
          {playoffs.length === 0 && <Waiting detail={detail} />}
          {[...groupedBy(playoffs, ({ round }) => round)]
            .sort(([one], [other]) => one - other)
            .map(([round, played]) => (
              <div key={round}>
                <h4>Round {round}</h4>
                <GameRows>
                  {played.map((match) => (
                    <GameRow
                      key={match.id}
                      title={
                        <>
                          <Side
                            name={match.entry_a || 'Awaiting qualifier'}
                            hasWon={hasWon(match, match.entry_a_id)}
                          />{' '}
                          vs <Side name={match.entry_b || 'Bye'} hasWon={hasWon(match, match.entry_b_id)} />
                        </>
                      }
                      detail={`Round ${match.round} · Match ${match.position}${match.decision_note ? ` · ${match.decision_note}` : ''}`}
                      actions={openGame(match, ['Play / resume', 'Review game'])}
                    />
                  ))}
                </GameRows>
              </div>
            ))}
        </section>
      </div>
    </ModalDialog>
  );
}

/**
 * The null check matters while a match is undecided: its winner is null, and so is an unfilled
 * side, and the two would otherwise count as equal and mark 'Bye' as the winner.
 */
const hasWon = ({ winner_entry_id }: SeasonMatch, entry: number | null) =>
  entry !== null && winner_entry_id === entry;
/**
 * The prop is renamed to `won` inside, so that it doesn't hide the function `hasWon` above.
 */
const Side = ({ name, hasWon: won }: { name: string; hasWon: boolean }) =>
  won ? <mark>{name}</mark> : <span>{name}</span>;

/**
 * Stands in for the bracket while there are no playoff matches. Qualifying stages are looked at
 * first and decide all three texts; only without them do the format and the choice of teammates
 * matter.
 */
function Waiting({ detail: { tournament, children = [] } }: { detail: ScrabbleTournamentDetail }) {
  const hasStages = children.length > 0;
  // The paragraph asks for doubles as well as this, the small print for this alone.
  const isChosen = tournament.teammate_mode === 'selection';
  return (
    <div className="season__waiting">
      <strong>{hasStages ? 'Waiting for qualifying champions' : 'Getting ready to play'}</strong>
      <p>
        {hasStages
          ? 'Champions from the qualifying stages will appear here before the next bracket starts.'
          : tournament.format === 'doubles' && isChosen
            ? 'Confirm your teammates before the tournament starts. The bracket appears once at least two teams are ready.'
            : 'Register to participate. Season fixtures appear at the start; playoff pairings appear after every season match is complete.'}
      </p>
      <small>
        {hasStages
          ? 'Open a qualifier above to follow its progress.'
          : isChosen
            ? 'Registration stays open until at least two teams are confirmed.'
            : 'The tournament starts at the scheduled time.'}
      </small>
    </div>
  );
}

/**
 * Only one of the two numbers is filled in a call: 'invite' carries a teammate and a null
 * invitation, while 'accept', 'decline' and 'cancel' carry an invitation and a null teammate.
 */
type TeamProps = {
  team: NonNullable<ScrabbleTournamentDetail['team_registration']>;
  busy: boolean;
  onAct: (action: TeamAction, teammate: number | null, invitation: number | null) => void;
};

/**
 * Lets a player invite a teammate and answer or cancel invitations. It keeps only the current
 * choice itself; the team and the invitations come from the detail, so the result of an action
 * shows when the caller passes the new one down.
 */
function TeamRegistration({ team, busy, onAct }: TeamProps) {
  const { userId } = useScrabble().get();
  const [teammate, setTeammate] = useState('');
  // The choice field works with text, so ids become strings here and numbers again when the
  // invitation is sent. The role follows the name unless it is missing or 'Student'.
  const players = (team.players ?? []).map(({ id, name, participant_role: role }) => ({
    value: String(id),
    label: role && role !== 'Student' ? `${name} · ${role}` : name,
  }));
  // An existing team comes before everything else, then the form for an eligible player while
  // registration is open. An ineligible player is pointed to the section qualifier if it is open,
  // otherwise told that it is closed. Invitations are listed only while it is open. Both ids are
  // turned into numbers before comparing, so '12' and 12 count as the same player: the recipient
  // can accept or decline, and anyone else shown the invitation gets the cancel button.
  return (
    <section>
      <h3>Choose your teammate</h3>
      <p>
        Students, the section adviser and assigned subject teachers can form teams. Both players must accept.
        Teams stay together through every qualifier. At least two confirmed teams are needed to start.
      </p>
      {team.team ? (
        <p>Your team: {team.team}</p>
      ) : team.eligible && team.open ? (
        <div className="game-setup__join">
          <ChoiceField
            label="Available teammates"
            blank="Select a player"
            choices={players}
            value={teammate}
            onChange={setTeammate}
          />
          <Button
            disabled={busy || !teammate}
            onClick={() => {
              // The button is disabled without a choice, so the empty text, which `Number` would
              // turn into 0, isn't sent.
              onAct('invite', Number(teammate), null);
              // Cleared at once, without waiting for the reply; after a failure the player has to
              // choose again.
              setTeammate('');
            }}
          >
            Invite teammate
          </Button>
        </div>
      ) : (
        <p>{team.open ? 'Open your section qualifier to form a team.' : 'Team registration is closed.'}</p>
      )}
      {team.open &&
        (team.invitations ?? []).map(({ id, sender, recipient, recipient_id }) => (
          <p key={id}>
            {Number(recipient_id) === Number(userId) ? (
              <>
                {sender} invited you{' '}
                <Button size="sm" disabled={busy} onClick={() => onAct('accept', null, id)}>
                  Accept teammate
                </Button>{' '}
                <Button size="sm" disabled={busy} onClick={() => onAct('decline', null, id)}>
                  Decline
                </Button>
              </>
            ) : (
              <>
                Waiting for {recipient}{' '}
                <Button size="sm" disabled={busy} onClick={() => onAct('cancel', null, id)}>
                  Cancel invite
                </Button>
              </>
            )}
          </p>
        ))}
    </section>
  );
}
