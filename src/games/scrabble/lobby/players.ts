/*
 * Narrows the online players to those who pass a group, a minimum level and a minimum score, then
 * puts them in the chosen order. `filteredPlayers` uses the same defaults for missing figures when
 * it filters and when it sorts, so both steps see a player alike.
 */
import type { ScrabbleOnlinePlayer } from '../api';

export type ScrabblePlayerFilter = {
  group: string;
  level: number;
  score: number;
  sort: 'recommended' | 'level' | 'score' | 'name';
};
export const anyPlayer: ScrabblePlayerFilter = { group: '', level: 0, score: 0, sort: 'recommended' };

const levelOf = ({ level }: ScrabbleOnlinePlayer) => level ?? 1;
const scoreOf = ({ high_score }: ScrabbleOnlinePlayer) => high_score ?? 0;
const byName = (one: ScrabbleOnlinePlayer, other: ScrabbleOnlinePlayer) => one.name.localeCompare(other.name);

const orders: Record<
  ScrabblePlayerFilter['sort'],
  ((one: ScrabbleOnlinePlayer, other: ScrabbleOnlinePlayer) => number) | null
> = {
  // The server knows who is near.
  recommended: null,
  // Equal levels give 0, which is falsy, so the name decides: Cy 5, Al 3, Bo 5 become Bo, Cy, Al.
  level: (one, other) => levelOf(other) - levelOf(one) || byName(one, other),
  score: (one, other) => scoreOf(other) - scoreOf(one) || byName(one, other),
  name: byName,
};

export function filteredPlayers(
  players: readonly ScrabbleOnlinePlayer[],
  { group, level, score, sort }: ScrabblePlayerFilter,
): readonly ScrabbleOnlinePlayer[] {
  // An empty group lets everyone through. A player without a level counts as 1, so a minimum of 1
  // keeps them and 2 drops them.
  const found = players.filter(
    (player) => (!group || player.group === group) && levelOf(player) >= level && scoreOf(player) >= score,
  );
  const order = orders[sort];
  return order ? found.toSorted(order) : found;
}

export const playerGroups = [
  { value: 'same_section', label: 'My section', heading: 'Your section' },
  { value: 'same_grade', label: 'My grade', heading: 'Your grade level' },
  { value: 'common_teacher', label: 'Shared teachers', heading: 'Shared teacher' },
  { value: 'teachers', label: 'Teachers', heading: 'Teachers and staff' },
  { value: 'school', label: 'Other school players', heading: 'Other school players' },
] as const;
