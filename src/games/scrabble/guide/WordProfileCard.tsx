/*
 * Shows the signed-in player's level, XP, tile and board style, and milestone badges. The profile
 * comes from the lobby stats, levelProgress turns it into a level with a percentage and a line of
 * text, and that level then selects both the style and the badges. The name comes from the session
 * instead, so it can be shown before any stats are there.
 */
import { Award, Lock } from 'lucide-react';
import { useAuth } from '@/app/session/useAuth';
import { Card } from '@/app/ui/Card';
import { ProgressBar } from '@/app/ui/ProgressBar';
import { levelProgress } from '../../levelProgress';
import { badgeMilestones, scrabbleBadgeName, scrabbleBoardStyle } from '../../rules/scrabble/levels';
import { OwnPhoto } from '../info/OwnPhoto';
import { useScrabbleState } from '../ScrabbleContext';
import './WordProfileCard.css';

export function WordProfileCard() {
  const { user } = useAuth();
  const profile = useScrabbleState(({ lobby }) => lobby.stats?.my_profile);
  const { level, xp, percent, line } = levelProgress('Scrabble', profile ?? {});
  const style = scrabbleBoardStyle(level);
  // nextTileLevel alone decides the wording: once it is empty the line says that everything is
  // unlocked, and nextBoardLevel is not mentioned.
  const coming = style.nextTileLevel
    ? `Next tile at level ${style.nextTileLevel}; next board at level ${style.nextBoardLevel}.`
    : 'All level styles unlocked.';
  // The rules under "How XP and levels work" are fixed text and are not worked out from the level
  // rules, so a change to those has to be made here too. By the formula given there, Level 4
  // begins at 50 × 3 × 4 = 600 XP, which is 300 more than Level 3.
  return (
    <Card eyebrow="YOUR WORD PROFILE" title={`Level ${level}`} className="game-setup">
      <div className="word-profile">
        <OwnPhoto name={user?.firstname ?? 'You'} />
        <strong>{profile?.title ?? 'Curious Word Explorer'}</strong>
      </div>
      <BadgeShelf level={level} />
      <ProgressBar value={percent} label="Progress to next level" />
      <p>
        {xp} XP · {line}
      </p>
      <p>
        Level {level}: {style.tile} tiles and {style.board} board. {coming} Each player sees their own
        unlocked style.
      </p>
      <details>
        <summary>How XP and levels work</summary>
        <p>
          <strong>Valid words:</strong> In valid online matches, earn 1 XP for each point scored by your
          plays, plus 25 extra XP for each seven tile bingo. Premium squares and the 50 point bingo score
          count toward play points.
        </p>
        <p>
          <strong>Team games:</strong> your XP comes from the words you personally play; partner scores
          combine only for the match result.
        </p>
        <p>
          <strong>Game validity:</strong> at least four full rounds are required. Resigning earns 0 XP for
          that match.
        </p>
        <p>
          Level N begins at <strong>50 × (N−1) × N XP</strong>. Level 2 starts at 100 XP, Level 3 at 300 XP,
          and Level 4 at 600 XP. Each next level needs 100 × your current level more XP. Badges unlock every
          ten levels; Level 1000 is the maximum.
        </p>
        <p>
          <strong>Bot practice:</strong> valid completed games earn a share of your score: Elementary 10%,
          Junior High 15%, Senior High 20%, College 25%, Professional 30%, and Expert 35%. Every seven tile
          bingo also earns 25 XP. Games under four full rounds do not count.
        </p>
        <p>
          <strong>Player ghosts:</strong> a record-based opponent becomes available after a player reaches
          Level 10 and completes a valid game.
        </p>
      </details>
    </Card>
  );
}

/**
 * Draws a badge for each milestone reached and one locked badge for the next. When there is no
 * next milestone the locked one is left out. Without a level it shows the shelf of Level 1.
 */
export function BadgeShelf({ level = 1 }: { level?: number }) {
  const { reached, next } = badgeMilestones(level);
  return (
    <ul className="badge-shelf" aria-label="Level milestone badges">
      {reached.map((milestone) => (
        <li key={milestone} title={`${scrabbleBadgeName(milestone)} · Level ${milestone}`}>
          <Award size={22} aria-hidden />
          <b>{milestone}</b>
          <small>{scrabbleBadgeName(milestone)}</small>
        </li>
      ))}
      {next && (
        <li data-locked title={`Unlocks at Level ${next}`}>
          <Lock size={22} aria-hidden />
          <b>{next}</b>
          <small>Next badge</small>
        </li>
      )}
    </ul>
  );
}
