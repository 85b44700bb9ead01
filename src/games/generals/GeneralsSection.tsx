/*
 * Chooses what to show for each section other than play. The tournaments and earlier matches hand
 * a chosen game back to the page through one callback, while the leaderboard and the admin panel
 * depend on the polled statistics and have to cope with their absence.
 */
import { Card } from '@/app/ui/Card';
import { EarlierMatches } from '../table/earlierMatches/EarlierMatches';
import { GameRow, GameRows } from '../table/GameRow';
import { GameAdminPanel } from '../table/watch/GameAdminPanel';
import { WatchAndReplay } from '../table/watch/WatchAndReplay';
import { TournamentManager } from '../tournaments/TournamentManager';
import type { GeneralsStats } from './api';
import type { Section } from './GeneralsPage';

type Props = {
  /**
   * Play is excluded because the page draws the lobby and the match itself.
   */
  section: Exclude<Section, 'play'>;
  /**
   * Null until the first answer arrives.
   */
  stats: GeneralsStats | null;
  userId: number;
  onOpenGame: (game: number) => void;
};

/** What the page has beside its games. */
export function GeneralsSection({ section, stats, userId, onOpenGame }: Props) {
  if (section === 'leaders') return <Leaderboard top={stats?.top} />;
  if (section === 'tournaments') {
    return (
      <>
        <TournamentManager kind="generals" userId={userId} onOpenGame={onOpenGame} />
        <EarlierMatches kind="generals" userId={userId} onOpen={onOpenGame}>
          One versus one. Both players arrange their pieces, then the winner becomes the champion.
        </EarlierMatches>
      </>
    );
  }
  if (section === 'watch') return <WatchAndReplay kind="generals" userId={userId} />;
  // What remains is the admin section. The right is checked here as well as at the tab, so
  // choosing the section by another way shows nothing without it.
  return stats?.can_admin ? <GameAdminPanel kind="generals" /> : null;
}

/**
 * Places are numbered by the order of the list: the first entry gets "1." and nothing is sorted
 * here. The empty text is given only once a list has arrived, so a leaderboard that is still
 * loading doesn't claim that there are no matches.
 */
const Leaderboard = ({ top }: { top: GeneralsStats['top'] | undefined }) => (
  <Card title="School leaderboard">
    <GameRows empty={top ? 'No completed school matches yet.' : undefined}>
      {(top ?? []).map(({ user_id, name, title, level, wins, xp }, index) => (
        <GameRow
          key={user_id}
          title={`${index + 1}. ${name}`}
          detail={`${title} · Level ${level} · ${wins} wins · ${xp} XP`}
        />
      ))}
    </GameRows>
  </Card>
);
