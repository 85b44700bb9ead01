import { Card } from '@/app/ui/Card';
import { GameRow, GameRows } from '../table/GameRow';
import type { ChessStats } from './api';

export function LeadersSection({ stats }: { stats: ChessStats | null }) {
  const { level = 1, title = 'Chess Explorer' } = stats?.my_profile ?? {};
  return (
    <Card title="School leaderboard">
      <p>
        Completed online matches determine these standings. Your level: {level} · {title}.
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
