/*
 * Shows a room while its seats fill: the facts to share, the seats and the actions open to this
 * player. Seats, title and progress are worked out from `game` on each render, so they follow the
 * match that the caller passes in. The host can invite, return to the lobby and, under some
 * conditions, start early, while the room code can be copied by anyone here. The invite button
 * sets `isInviting` in the store, and `InviteDialog`, mounted at the end, opens on that flag.
 */
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import { ProgressBar } from '@/app/ui/ProgressBar';
import type { ScrabbleMatch } from '../../rules/scrabble/types';
import { clockText } from '../../table/room/roomVotes';
import { useMoment } from '../../table/useMoment';
import { ScrabblePhoto } from '../info/ScrabblePhoto';
import { secondsUntil } from '../info/times';
import { TeamTotals } from '../match/ScoreStrip';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { playerAt } from '../state';
import { formatText } from './formats';
import { InviteDialog } from './InviteDialog';
import { copyScrabbleRoomCode, keepRoomOpen, startScrabbleRoomEarly } from './rooms';
import './WaitingRoom.css';

/** Until all seats are taken. */
export function WaitingRoom({ game }: { game: ScrabbleMatch }) {
  const scrabble = useScrabble();
  const { max_players, players, play_mode, seat: own, code, turn_minutes, listed } = game;
  const joined = players.length;
  // With 4 seats and 2 players this is 2. The title uses it once somebody has joined the first
  // player.
  const missing = max_players - joined;
  // Seats count from 0, and the player in seat 0 is the host. This decides which buttons appear.
  const isHost = own === 0;
  // Teams alternate by seat: indexes 0 and 2 are Team A, 1 and 3 are Team B. The number shown is
  // one higher than the index, so index 2 reads 'Team A · Seat 3'. The names differ for each seat,
  // which lets them serve as list keys.
  const seatName = (seat: number) =>
    play_mode === 'team' ? `Team ${seat % 2 ? 'B' : 'A'} · Seat ${seat + 1}` : `Seat ${seat + 1}`;
  return (
    <Card
      eyebrow="ROOM OPEN"
      title={joined === 1 ? 'Waiting for opponents' : `Waiting for ${counted(missing, 'more player')}`}
      className="waiting-room"
    >
      <p>
        The match starts automatically when all {max_players} seats are filled. After three minutes, the host
        may start an individual match with the players already here.
      </p>
      <dl className="waiting-room__facts">
        <div>
          <dt>Room code</dt>
          <dd>
            <button
              type="button"
              title="Copy room code"
              onClick={() => void copyScrabbleRoomCode(scrabble, code)}
            >
              {code}
            </button>
          </dd>
        </div>
        <div>
          <dt>Format</dt>
          <dd>{formatText(game, 'players')}</dd>
        </div>
        <div>
          <dt>Game mode</dt>
          <dd>{turn_minutes ? `${counted(turn_minutes, 'minute')} per turn` : 'Classic · no timer'}</dd>
        </div>
        <div>
          <dt>Availability</dt>
          <dd>{listed ? 'Listed for your school' : 'Private invitation'}</dd>
        </div>
      </dl>
      <TeamTotals game={game} />
      <ul className="waiting-room__seats">
        {Array.from({ length: max_players }, (_, seat) => {
          // Players are looked up by seat, not by their place in `players`, and a seat without one
          // is drawn as open. For that seat `data-filled` becomes undefined, because React leaves
          // such an attribute out but would write a false one as text.
          const player = playerAt(game, seat);
          return (
            <li key={seatName(seat)} data-filled={Boolean(player) || undefined}>
              {player && <ScrabblePhoto id={player.user_id} name={player.name} match={game.id} />}
              <small>{seatName(seat)}</small>
              <strong>
                {player ? player.name : 'Open seat'}
                {player && seat === own && ' (you)'}
              </strong>
              {player && <small>Seat filled</small>}
            </li>
          );
        })}
      </ul>
      <ProgressBar value={(joined / max_players) * 100} label={`${joined} of ${max_players} seats filled`} />
      <p>
        {joined} of {max_players} players ready
      </p>
      {isHost && play_mode !== 'team' && joined >= 2 && <EarlyStart game={game} />}
      <div className="game-setup__buttons">
        {isHost && <Button onClick={() => scrabble.set({ isInviting: true })}>Invite players</Button>}
        <Button onClick={() => void copyScrabbleRoomCode(scrabble, code)}>Copy room code</Button>
        {isHost && (
          <Button onClick={() => void keepRoomOpen(scrabble)}>
            {listed ? 'Return to lobby · keep listed' : 'Wait in lobby'}
          </Button>
        )}
      </div>
      <InviteDialog game={game} />
    </Card>
  );
}

/**
 * In seconds, the three minutes that the text above promises. It is used while the match has no
 * `early_start_at`.
 */
const longestWait = 180;

/**
 * Counts down to the moment when the host may start with the players present. `WaitingRoom`
 * renders it for the host of an individual match with at least two players, so this component does
 * not test those conditions itself. Having its own component keeps the renders caused by the clock
 * away from the rest of the room.
 */
function EarlyStart({ game: { id, early_start_at, players } }: { game: ScrabbleMatch }) {
  const scrabble = useScrabble();
  const busy = useScrabbleState((state) => state.busy);
  const moment = useMoment(true);
  // A start time 45 seconds ahead gives 45 and keeps the button locked, and zero or less unlocks
  // it. Without a start time the value stays at 180, so the button remains locked and the
  // countdown stands still.
  const left = early_start_at ? secondsUntil(early_start_at, moment) : longestWait;
  return (
    <div className="waiting-room__early">
      <strong>{left > 0 ? 'Early start unlocks soon' : 'Players ready'}</strong>
      <span>
        {left > 0
          ? `Available in ${clockText(left)} if no one else joins.`
          : `Start this match with ${players.length} players now.`}
      </span>
      <Button
        variant="primary"
        disabled={busy || left > 0}
        onClick={() => void startScrabbleRoomEarly(scrabble, id)}
      >
        {busy ? 'Starting…' : `Start with ${players.length} players`}
      </Button>
    </div>
  );
}
