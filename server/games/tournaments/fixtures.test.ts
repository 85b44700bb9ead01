/*
 * Checks the pure planning of fixtures: pairings, bracket sizes, seeding and standings, on plain
 * numbers without a database.
 */
import { expect, test } from 'vitest';
import {
  bracketSize,
  type Fixture,
  groupsOfFour,
  playoffRound,
  roundRobin,
  standingsOf,
} from './fixtures.ts';

// Odd counts leave one entry out of each round: three entries make three rounds of one match.
test.each([2, 3, 8, 9])('%i entries meet each other once, and nobody twice in a round', (count) => {
  const fixtures = roundRobin(Array.from({ length: count }, (_, index) => index + 1));
  const pairs = fixtures.map(({ participants }) => participants.toSorted().join());
  // Sorting makes 1,2 and 2,1 the same pair, so nine entries must give 36 different ones.
  expect(new Set(pairs).size).toBe((count * (count - 1)) / 2);
  for (const round of new Set(fixtures.map((fixture) => fixture.round))) {
    const players = fixtures
      .filter((fixture) => fixture.round === round)
      .flatMap(({ participants }) => participants);
    expect(new Set(players).size).toBe(players.length);
  }
});

test('the bracket is full, and its best two meet in the final', () => {
  // With 7 entries the size grows from 2 to 4 and stops, as 8 would exceed 7.
  expect([bracketSize(7, 8, 2), bracketSize(20, 8, 2), bracketSize(3, 8, 2), bracketSize(20, 16, 4)]).toEqual(
    [4, 8, 2, 16],
  );
  expect(playoffRound([11, 12, 13, 14], 1, 2).map(({ participants }) => participants)).toEqual([
    [11, 14],
    [12, 13],
  ]);
  expect(groupsOfFour([1, 2, 3, 4, 5])).toHaveLength(5);
});

test('standings follow the points of the tournament', () => {
  const result = (participants: number[], winner_id: number | null): Fixture => ({
    id: 1,
    stage: 'round_robin',
    round: 1,
    slot: 1,
    participants,
    winner_id,
    status: 'finished',
  });
  // Entries 2 and 3 both have a win and a draw, 3 + 1 = 4 points, so their order in the list
  // decides.
  const fixtures = [result([1, 2], 2), result([2, 3], null), result([1, 3], 3)];
  const points = { win_points: 3, draw_points: 1, loss_points: 0 };
  expect(standingsOf([1, 2, 3], fixtures, points).map((row) => [row.rank, row.user_id, row.points])).toEqual([
    [1, 2, 4],
    [2, 3, 4],
    [3, 1, 0],
  ]);
});
