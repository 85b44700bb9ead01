/*
 * Shows a strip for each game with the level, title and record of the player, and a button that
 * leads to the game. GameLevels turns the three profiles into texts and numbers, and GameStrip
 * lays them out without knowing which game it shows. A missing Scrabble profile leaves its strip
 * out, while Chess and Generals appear with starting values, such as level 1 and no wins.
 */
import type { ReactNode } from 'react';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { ProgressBar } from '@/app/ui/ProgressBar';
import type { GameLevelProfile } from '@/games/api';
import { ChessGameIcon, GeneralsGameIcon, ScrabbleGameIcon } from '@/games/GameIcons';
import { levelProgress } from '@/games/levelProgress';
import { milestone } from './gameLevel';
import './GameLevels.css';

type StripProps = {
  icon: ReactNode;
  label: string;
  level: string;
  /**
   * Comes from milestone, so it is a whole ten: level 27 gives 20, level 9 gives 0. Below 10 no
   * badge is drawn, which is also why the default is 0.
   */
  badge?: number;
  /**
   * Left undefined, there is no bar, as for Generals. A 0 is a real value and draws an empty bar,
   * so the check must be against undefined and not for a truthy number.
   */
  progress?: number;
  record: string;
  action: string;
  onOpen: () => void;
};

function GameStrip({ icon, label, level, badge = 0, progress, record, action, onOpen }: StripProps) {
  return (
    <section className="game-level" aria-label={label}>
      {icon}
      <div className="game-level__text">
        <p className="eyebrow">{label}</p>
        <p className="game-level__level">
          <strong>{level}</strong>
          {badge >= 10 && <Badge tone="warning">Level {badge} milestone</Badge>}
        </p>
        {progress !== undefined && <ProgressBar label="Progress to the next level" value={progress} />}
        <p className="game-level__record">{record}</p>
      </div>
      <Button size="sm" onClick={onOpen}>
        {action}
      </Button>
    </section>
  );
}

type Props = {
  scrabble: GameLevelProfile | null;
  chess: GameLevelProfile | null;
  generals: GameLevelProfile | null;
  onNavigate: (path: string) => void;
};

export function GameLevels({ scrabble, chess, generals, onNavigate }: Props) {
  // XP still missing for the next Scrabble level: with 120 XP and the next level at 200, it is 80.
  // The record line uses it just when next_level_xp is set and not 0; otherwise it reads "Top
  // level reached", and the number worked out here, which may then be below zero, stays out of
  // sight.
  const toGo = (scrabble?.next_level_xp ?? 0) - (scrabble?.xp ?? 0);
  return (
    <div className="game-levels">
      {scrabble && (
        <GameStrip
          icon={<ScrabbleGameIcon size={28} />}
          label="Scrabble word profile"
          level={`Level ${scrabble.level ?? 1} · ${scrabble.title ?? ''}`}
          badge={milestone(scrabble.level)}
          progress={levelProgress('Scrabble', scrabble).percent}
          record={`${scrabble.xp ?? 0} XP · ${scrabble.next_level_xp ? `${toGo} XP to next level` : 'Top level reached'}`}
          action="Open game"
          onOpen={() => onNavigate('/games/scrabble')}
        />
      )}
      <GameStrip
        icon={<ChessGameIcon size={28} />}
        label="Chess profile"
        level={`Level ${chess?.level ?? 1} · ${chess?.title ?? 'Chess Explorer'}`}
        badge={milestone(chess?.level)}
        progress={levelProgress('Chess', chess ?? {}).percent}
        record={`${chess?.wins ?? 0} wins · ${chess?.draws ?? 0} draws · ${chess?.xp ?? 0} XP`}
        action="Open Chess"
        onOpen={() => onNavigate('/games/chess')}
      />
      <GameStrip
        icon={<GeneralsGameIcon size={28} />}
        label="Generals profile"
        level={`Level ${generals?.level ?? 1} · ${generals?.title ?? 'Cadet'}`}
        record={`${generals?.wins ?? 0} wins · ${generals?.xp ?? 0} XP`}
        action="Open Generals"
        onOpen={() => onNavigate('/games/generals')}
      />
    </div>
  );
}
