/*
 * Shows the turn clock and the length of the game, with a bar while a turn is running down. Each
 * new moment leads to a fresh count of the seconds left, from which turnClock picks the label and
 * value. Practice games have no turn limit here, and a finished game keeps its final duration.
 */
import type { ScrabbleGame } from '../../rules/scrabble/types';
import { useMoment } from '../../table/useMoment';
import { isPractice } from '../state';
import { formatClock, secondsUntil } from './times';
import './ScrabbleClocks.css';

type Props = { game: ScrabbleGame; reviewing: boolean };

/**
 * Seconds left, this number included, from which a running clock is marked as urgent.
 */
const urgent = 30;

const isAwaiting = (game: ScrabbleGame) => !isPractice(game) && Boolean(game.awaits?.length);

/** What the turn clock says, the first that holds. */
function turnClock(
  game: ScrabbleGame,
  reviewing: boolean,
  secondsLeft: number,
): [label: string, value: string] {
  if (game.status === 'finished') return ['Game completed', 'Final'];
  if (game.pause) return ['Game paused', 'Paused'];
  if (reviewing) return ['Word review', 'Review'];
  const minutes = isPractice(game) ? null : game.turn_minutes;
  if (!minutes) return ['Classic game', 'No limit'];
  // The turn has not begun while players are awaited, so the full time is shown: a 3 minute game
  // stands at 03:00.
  if (isAwaiting(game)) return ['Waiting for players', formatClock(minutes * 60)];
  return ['Turn remaining', formatClock(secondsLeft)];
}

export function ScrabbleClocks({ game, reviewing }: Props) {
  const moment = useMoment(game.status === 'active');
  const minutes = isPractice(game) ? null : game.turn_minutes;
  const left = isPractice(game) ? 0 : secondsUntil(game.turn_ends_at, moment);
  const [label, value] = turnClock(game, reviewing, left);
  // The states in which an active game's turn clock stands still. They match the cases in
  // turnClock, so the bar and the urgent mark don't run beside a label such as "Paused".
  const stands = Boolean(game.pause) || reviewing || isAwaiting(game);
  // With 45 seconds left of 3 minutes the bar is at 45 / 180 × 100 = 25. It is capped at 100,
  // since a device clock that lags can give more than a full turn.
  const runs = minutes && game.status === 'active' && !stands;
  // A finished game is measured up to its end and not to the present, so its duration stops
  // growing.
  const end = game.finished_at ? new Date(game.finished_at) : moment;
  // Reads 0 before the game has a start time and while players are still awaited.
  const duration =
    game.started_at && !isAwaiting(game) ? (end.getTime() - Date.parse(game.started_at)) / 1000 : 0;
  return (
    <section
      className="scrabble-clocks"
      aria-label="Game clocks"
      data-urgent={(runs && left <= urgent) || undefined}
    >
      <div>
        <small>{label}</small>
        <strong role="timer" aria-live="off">
          {value}
        </strong>
      </div>
      <div>
        <small>Game duration</small>
        <strong>{formatClock(duration)}</strong>
      </div>
      {runs && (
        <progress
          value={Math.min(100, (left / (minutes * 60)) * 100)}
          max={100}
          aria-label="Turn time left"
        />
      )}
    </section>
  );
}
