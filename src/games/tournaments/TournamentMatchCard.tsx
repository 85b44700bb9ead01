/*
 * Draws one match of a tournament and lets its own players settle when to play it. The card keeps
 * no state: the time being typed comes in as `time` and goes back through `onTime`, while the
 * buttons report through `onAct` or `onOpenGame` and leave the work to the caller. The match
 * carries ids, so names and team members are looked up in the tournament it is passed along with.
 */
import { now } from '@/app/dates/clock';
import { Button } from '@/app/ui/Button';
import { TextField } from '@/app/ui/TextField';
import type { GameTournament, TournamentMatch } from './api';
import { asWords, entriesOf, membersOf, nameOfEntry } from './progress';

/**
 * `scheduled_at` goes along with propose and accept; decline and start are sent without it. Null
 * there means playing at once, which the card shows as "Now".
 */
type MatchAction = {
  action: 'propose' | 'accept' | 'decline' | 'start';
  scheduled_at?: string | null;
};

type Props = {
  tournament: GameTournament;
  match: TournamentMatch;
  userId: number;
  busy: boolean;
  /** The time being typed, as its field has it. */
  time: string;
  onTime: (time: string) => void;
  onAct: (action: MatchAction) => void;
  onOpenGame: (game: number) => void;
};

const momentFormat = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' });

/**
 * Match 12 gets the element id `tournament-match-12`; whoever looks a card up in the page must
 * build the id here too.
 */
export const matchCardId = (id: number) => `tournament-match-${id}`;

export function TournamentMatchCard(props: Props) {
  const { tournament, match, userId, busy, time, onTime, onAct, onOpenGame } = props;
  const { id, agreement, game_id, status, stage, round, slot, replays } = match;
  const members = membersOf(tournament, match);
  // Members are compared, not entries: a team's entry goes by one user id, so a teammate would not
  // be recognised by it.
  const isOwn = members.includes(Number(userId));
  // Ids become numbers here and where they are looked up, because `includes` compares strictly and
  // "7" would not match 7. Without an agreement nobody has accepted.
  const accepted = (agreement?.accepted ?? []).map(Number);
  // A missing time counts as come, so a challenge for now can start as soon as it is agreed. The
  // clock is read while rendering, so a time that passes is noticed with the next render.
  const hasCome = !agreement?.scheduled_at || new Date(agreement.scheduled_at) <= now();
  // This guards the time field and the four action buttons together. Once the status is no longer
  // "scheduled" they go, and a match with a game keeps just its "Open game" button.
  const canAgree = tournament.settings.managed && status === 'scheduled' && isOwn;
  return (
    <article className="tournament-match" id={matchCardId(id)}>
      <small>
        {stage === 'playoff' ? 'Playoff round' : 'Round'} {round} · Match {slot}
      </small>
      <ul>
        {entriesOf(match).map((entry) => (
          <li key={entry} data-won={Number(entry) === Number(match.winner_id) || undefined}>
            {nameOfEntry(tournament, entry)}
          </li>
        ))}
      </ul>
      <small>
        {asWords(status)}
        {replays > 0 && ` · Replay ${replays}`}
      </small>
      {agreement && (agreement.scheduled_at || status === 'scheduled') && (
        <small>
          {agreement.scheduled_at ? momentFormat.format(new Date(agreement.scheduled_at)) : 'Now'} ·{' '}
          {accepted.length}/{members.length} accepted
        </small>
      )}
      {game_id !== null && isOwn && (
        <Button size="sm" variant="primary" onClick={() => onOpenGame(game_id)}>
          Open game
        </Button>
      )}
      {canAgree && (
        <>
          <TextField
            label="Propose match time"
            aria-label={`Time for match ${id}`}
            type="datetime-local"
            value={time}
            onChange={onTime}
          />
          <div className="game-setup__buttons">
            <Button
              size="sm"
              disabled={busy}
              onClick={() =>
                onAct({ action: 'propose', scheduled_at: time ? new Date(time).toISOString() : null })
              }
            >
              {time ? 'Propose time' : 'Challenge now'}
            </Button>
            {agreement && (
              <>
                <Button
                  size="sm"
                  disabled={busy || accepted.includes(Number(userId))}
                  onClick={() => onAct({ action: 'accept', scheduled_at: agreement.scheduled_at })}
                >
                  {accepted.includes(Number(userId)) ? 'Accepted' : 'Accept time'}
                </Button>
                <Button size="sm" disabled={busy} onClick={() => onAct({ action: 'decline' })}>
                  Decline / reset
                </Button>
              </>
            )}
            {agreement?.status === 'agreed' && (
              <Button
                size="sm"
                variant="primary"
                disabled={busy || !hasCome}
                onClick={() => onAct({ action: 'start' })}
              >
                Start agreed match
              </Button>
            )}
          </div>
        </>
      )}
    </article>
  );
}
