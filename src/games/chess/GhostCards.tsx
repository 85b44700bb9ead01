/*
 * Offers two kinds of practice opponent. A school ghost is a bot at the level listed for a
 * schoolmate, whereas a past opponent brings the moves of a saved game. Both cards only report the
 * choice; building the practice game is left to the caller.
 */
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { GameRow, GameRows } from '../table/GameRow';
import type { ChessGhost } from './api';
import type { SavedGame } from './savedGames';

/**
 * Made once for all rows, since creating a formatter costs far more than using it; undefined picks
 * the reader's own locale.
 */
const dayFormat = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium' });

/** Bots about as strong as a schoolmate. */
export function SchoolGhosts({
  ghosts,
  onPlay,
}: {
  ghosts: ChessGhost[];
  onPlay: (ghost: ChessGhost) => void;
}) {
  if (ghosts.length === 0) return null;
  return (
    <Card eyebrow="SCHOOL GHOSTS" title="Practice a school player">
      <p>
        Ghosts use a practice bot tier based on completed school games. This is a simulation, not a live
        player.
      </p>
      <GameRows>
        {ghosts.slice(0, 5).map((ghost) => (
          <GameRow
            key={ghost.user_id}
            title={`${ghost.name} · Level ${ghost.level}`}
            actions={
              <Button size="sm" onClick={() => onPlay(ghost)}>
                Play ghost
              </Button>
            }
          />
        ))}
      </GameRows>
    </Card>
  );
}

/** Earlier opponents, with the moves that they played. */
export function PastOpponents({ saved, onPlay }: { saved: SavedGame[]; onPlay: (game: SavedGame) => void }) {
  // Anything no longer active counts, not just games with the status finished. The first three are
  // taken in the order of the saved list.
  const finished = saved.filter(({ status }) => status !== 'active').slice(0, 3);
  if (saved.length === 0) return null;
  return (
    <Card eyebrow="PRACTICE" title="Ghost matches">
      <p>Replay a saved practice opponent. When its recorded move cannot be played, the bot continues.</p>
      <div className="game-setup__buttons">
        {finished.map((game) => (
          <Button key={game.id} size="sm" onClick={() => onPlay(game)}>
            Play ghost from {dayFormat.format(new Date(game.date))}
          </Button>
        ))}
      </div>
    </Card>
  );
}
