/*
 * Shows a player's level, record and progress in one game. Title, wins and matches come straight
 * from the profile, while `levelProgress` works out the level, the bar and the line below it.
 * Until there is a profile, defaults fill the strip and it is marked as busy.
 */
import { ProgressBar } from '@/app/ui/ProgressBar';
import type { GameLevelProfile } from '../../api';
import { levelProgress } from '../../levelProgress';
import './GameLevelStrip.css';

/** `game` is the name of the game, `guide` how its levels are reached. */
type Props = { game: string; profile: GameLevelProfile | null | undefined; guide: string };

export function GameLevelStrip({ game, profile, guide }: Props) {
  // Without a profile `standing` is an empty object, so `levelProgress` has to manage without any
  // of its fields.
  const { title = 'New player', wins = 0, played = 0, ...standing } = profile ?? {};
  const { level, xp, percent, line } = levelProgress(game, standing);
  return (
    <section
      className="game-level-strip"
      aria-label={`${game} level profile`}
      aria-busy={!profile || undefined}
      data-print="hide"
    >
      <div>
        <p className="eyebrow">YOUR {game.toUpperCase()} PROFILE</p>
        <strong>
          Level {level} · {title}
        </strong>
      </div>
      <div className="game-level__progress">
        <span>
          {wins} wins · {played} matches · {xp} XP
        </span>
        <ProgressBar value={percent} label="Progress to the next level" />
        <span>{line}</span>
      </div>
      <details>
        <summary>Level guide</summary>
        <p>{guide}</p>
      </details>
    </section>
  );
}
