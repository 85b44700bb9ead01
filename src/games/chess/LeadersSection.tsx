/*
 * Shows the school standings in the order received, numbering rows from 1, with the player's own
 * level above them. While stats is null the list gets no empty text, so it does not claim that no
 * matches were finished.
 */
import { Card } from '@/app/ui/Card';
import { GameRow, GameRows } from '../table/GameRow';
import type { ChessStats } from './api';

export function LeadersSection({ stats }: { stats: ChessStats | null }) {
  return (
    <Card title="School leaderboard">
      <p>
        Completed online matches determine these standings.
        {stats && ` Your level: ${stats.my_profile.level} · ${stats.my_profile.title}.`}
      </p>
      <GameRows empty={stats ? 'No finished matches yet.' : undefined}>
        {(stats?.top ?? []).map(({ user_id, name, profile, wins, draws }, index) => (
          <GameRow
            key={user_id}
            title={`${index + 1}. ${name}`}
            detail={`Level ${profile.level} · ${wins} wins · ${draws} draws`}
          />
        ))}
      </GameRows>
    </Card>
  );
}
