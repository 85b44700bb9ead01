/*
 * Lists the leading players of the given stats in the order they come, and supplies the line that
 * says where someone belongs in the school. That line is exported, so other lists can describe
 * people in the same words.
 */
import type { ScrabbleStats } from '../api';
import { ScrabblePhoto } from './ScrabblePhoto';
import './ScrabbleLeaderboard.css';

type Placed = { is_teacher?: boolean; section?: string | null; grade_level?: number | string | null };

/** Where someone belongs in the school. */
export const placeOf = ({ is_teacher, section, grade_level }: Placed): string => {
  // Tested first, so a teacher who has a section is still shown as a teacher.
  if (is_teacher) return 'Teacher';
  // The section decides: a grade without a section reads "School player".
  return section ? `Grade ${grade_level} · ${section}` : 'School player';
};

export function ScrabbleLeaderboard({
  stats,
  compact = false,
}: {
  stats: ScrabbleStats | null;
  compact?: boolean;
}) {
  // Missing stats and an empty list lead to the same text. Below, ranks are plain positions, so
  // two equal scores still get different numbers.
  const top = stats?.top ?? [];
  if (top.length === 0) return <p>Completed games in this mode will appear here.</p>;
  return (
    <ol className="scrabble-leaders" data-compact={compact || undefined}>
      {top.map((leader, index) => {
        const { user_id, name, age, profile, total_score } = leader;
        const line = [
          placeOf(leader),
          age != null && `Age ${age}`,
          profile && `Lv ${profile.level} ${profile.title}`,
        ].filter(Boolean);
        return (
          <li key={user_id}>
            <b>{index + 1}</b>
            <ScrabblePhoto id={user_id} name={name} />
            <span>
              <strong>{name}</strong>
              <small>{line.join(' · ')}</small>
            </span>
            <b>{total_score} pts</b>
          </li>
        );
      })}
    </ol>
  );
}
