/** Who plays whom, and where that leaves everyone. Entries are known by their ids. */

export type Fixture = {
  id: number;
  stage: 'round_robin' | 'playoff';
  round: number;
  slot: number;
  participants: number[];
  /** Null while it isn't decided, and after a draw. */
  winner_id: number | null;
  status: 'scheduled' | 'active' | 'finished';
};
type NewFixture = Pick<Fixture, 'round' | 'slot' | 'participants'>;

/** Everyone meets everyone once; nobody plays twice in a round. */
export function roundRobin(entries: readonly number[]): NewFixture[] {
  const places: (number | null)[] = entries.length % 2 ? [...entries, null] : [...entries];
  const fixtures: NewFixture[] = [];
  for (let round = 1; round < places.length; round += 1) {
    const pairs: number[][] = [];
    for (let at = 0; at < places.length / 2; at += 1) {
      const pair = [places[at], places[places.length - 1 - at]].filter((entry) => entry != null);
      if (pair.length === 2) pairs.push(pair);
    }
    fixtures.push(...pairs.map((participants, index) => ({ round, slot: index + 1, participants })));
    // The first one stays, the others move on by a place.
    places.splice(1, 0, places.pop() ?? null);
  }
  return fixtures;
}

/** Every group of four once. */
export function groupsOfFour(entries: readonly number[]): NewFixture[] {
  const groups: number[][] = [];
  const choose = (from: number, group: number[]) => {
    if (group.length === 4) groups.push(group);
    else for (let at = from; at < entries.length; at += 1) choose(at + 1, [...group, entries[at] as number]);
  };
  choose(0, []);
  return groups.map((participants, index) => ({ round: 1, slot: index + 1, participants }));
}

/** The largest full bracket that places and entries allow. */
export function bracketSize(entries: number, places: number, perMatch: number): number {
  let size = perMatch;
  while (size * perMatch <= Math.min(entries, places)) size *= perMatch;
  return size;
}

/** The best seeds meet last: with eight, 1 8, 4 5, 2 7, 3 6. */
function seededOrder(size: number): number[] {
  let order = [1];
  while (order.length < size) {
    const next = order.length * 2 + 1;
    order = order.flatMap((seed) => [seed, next - seed]);
  }
  return order;
}

/** Matches of the first playoff round, or of the next one from the winners in their order. */
export function playoffRound(ranked: readonly number[], round: number, perMatch: number): NewFixture[] {
  const order = round === 1 ? seededOrder(ranked.length).map((seed) => ranked[seed - 1] as number) : ranked;
  return Array.from({ length: order.length / perMatch }, (_, index) => ({
    round,
    slot: index + 1,
    participants: order.slice(index * perMatch, (index + 1) * perMatch),
  }));
}

type Points = { win_points: number; draw_points: number; loss_points: number };
export type Standing = {
  user_id: number;
  rank: number;
  played: number;
  wins: number;
  draws: number;
  losses: number;
  points: number;
};

/** By points, then by wins; who is still equal keeps the order of registration. */
export function standingsOf(
  entries: readonly number[],
  fixtures: readonly Fixture[],
  { win_points, draw_points, loss_points }: Points,
): Standing[] {
  const finished = fixtures.filter(({ stage, status }) => stage === 'round_robin' && status === 'finished');
  return entries
    .map((user_id) => {
      const own = finished.filter(({ participants }) => participants.includes(user_id));
      const wins = own.filter(({ winner_id }) => winner_id === user_id).length;
      const draws = own.filter(({ winner_id }) => winner_id === null).length;
      const losses = own.length - wins - draws;
      const points = wins * win_points + draws * draw_points + losses * loss_points;
      return { user_id, rank: 0, played: own.length, wins, draws, losses, points };
    })
    .sort((one, other) => other.points - one.points || other.wins - one.wins)
    .map((standing, index) => ({ ...standing, rank: index + 1 }));
}
