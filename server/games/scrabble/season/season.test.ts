/*
 * Plays whole tournaments through the HTTP routes of a test school, and checks the standings
 * function directly. Seasons are inserted straight into the database, then signed-in players
 * register, form teams, play and lose on purpose so that the winner is known beforehand. Scheduled
 * starts are brought about by moving starts_at into the past and then reading the season. Players
 * must call the presence route before somebody else can be matched with them.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openTestSchool, type Send } from '../../../testSchool.ts';
import { seasonStandings } from './standings.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  // A new school for each test keeps seasons, games and presence from one test out of the next.
  school = openTestSchool();
});
afterEach(() => school.server.close());

const path = '/games/scrabble/tournaments';

/**
 * Given fields override the defaults, and columns left out take theirs from the schema, such as
 * phase 'registration'. Keys and marks are arrays that the template string joins with commas; both
 * come from row, so names and values stay in the same order.
 */
function addSeason(fields: Record<string, string | number | null> = {}): number {
  const season = {
    school_id: 1,
    name: 'Word League',
    scope_type: 'school',
    format: 'individual',
    created_at: '',
  };
  const row = { ...season, ...fields };
  const marks = Object.keys(row).map(() => '?');
  return school.server.db.run(
    `INSERT INTO scrabble_seasons (${Object.keys(row)}) VALUES (${marks})`,
    Object.values(row),
  ).id;
}

/** One game of the season, which the one who opens it resigns. */
async function loseNext(player: Send, id: number): Promise<void> {
  const { data } = await player('POST', `${path}/${id}/matches/start`);
  // Asking again while the game runs must give the same game_id, not a second table.
  expect((await player('POST', `${path}/${id}/matches/start`)).data).toEqual(data);
  await player('POST', `/games/scrabble/${data.game_id}/leave`);
}

test('players register, meet once, and the final gives the champion', async () => {
  const ana = await school.signIn('learner');
  const ben = await school.signIn('beadle');
  const principal = await school.signIn('principal');
  const id = addSeason();
  await ana('POST', `${path}/${id}/registration`, { action: 'join' });
  // One registered player isn't enough to start, even for the principal.
  expect((await principal('POST', `${path}/${id}/start`)).status).toBe(422);
  await ben('POST', `${path}/${id}/registration`, { action: 'join' });
  expect((await ana('POST', `${path}/${id}/start`)).status).toBe(403);
  await principal('POST', `${path}/${id}/start`);
  // After the start registration is closed, so withdrawing answers 409 and the entries stay as
  // they were drawn.
  expect((await ben('POST', `${path}/${id}/registration`, { action: 'withdraw' })).status).toBe(409);
  // The match exists, but Ben hasn't been seen as present yet, so no opponent is free. The
  // presence call below changes that.
  expect((await ana('POST', `${path}/${id}/matches/start`)).status).toBe(422);

  await ben('GET', '/games/tournament-presence');
  // Two players meet once in the season. Ana leaves, so Ben gets 3 points and she gets 0, and the
  // finished season brings the final with it.
  await loseNext(ana, id);
  expect((await ana('GET', `${path}/${id}`)).data).toMatchObject({
    tournament: { phase: 'playoffs', status: 'active' },
    standings: [{ rank: 1, points: 3 }, { points: 0 }],
    matches: [
      { stage: 'season', status: 'finished' },
      { stage: 'playoff', status: 'scheduled' },
    ],
  });
  await loseNext(ana, id);
  const { tournaments, rankings } = (await ana('GET', path)).data;
  expect(tournaments.find((one: { id: number }) => one.id === id)).toMatchObject({ status: 'finished' });
  // The column is aliased to player so that the row can be spread into the expected ranking.
  const name = school.server.db.get("SELECT spoken_name AS player FROM users WHERE username = 'beadle'");
  expect(rankings).toMatchObject([{ id, ...name, final_rank: 1 }]);

  expect((await ana('DELETE', `${path}/${id}`)).status).toBe(403);
  await principal('DELETE', `${path}/${id}`);
  // The two games played must be gone too, not just the season that pointed to them.
  expect(school.server.db.get("SELECT count(*) AS n FROM game_matches WHERE kind = 'scrabble'")).toEqual({
    n: 0,
  });
});

test('a team stands once both have agreed, and nobody is in two', async () => {
  const ana = await school.signIn('learner');
  const ben = await school.signIn('beadle');
  const teacher = await school.signIn('teacher');
  const id = addSeason({ format: 'doubles', teammate_mode: 'selection' });
  const idOf = (name: string) =>
    school.server.db.get<{ id: number }>('SELECT id FROM users WHERE username = ?', [name])?.id;
  const team = (send: Send, action: string, fields: object = {}) =>
    send('POST', `${path}/${id}/teams`, { action, ...fields });
  // Ana and the teacher both ask Ben, so he has two invitations to choose from, listed by id with
  // Ana's first.
  await team(ana, 'invite', { teammate_id: idOf('beadle') });
  await team(teacher, 'invite', { teammate_id: idOf('beadle') });
  const { invitations } = (await ben('GET', `${path}/${id}`)).data.team_registration;
  expect(invitations).toHaveLength(2);
  const [first, second] = invitations.map((one: { id: number }) => ({ invitation_id: one.id }));
  // Only whom it was sent to can accept it.
  await team(teacher, 'accept', first);
  // The teacher isn't the recipient of Ana's invitation, so the accept found no row and made no
  // team.
  expect((await ana('GET', `${path}/${id}`)).data.entries).toEqual([]);
  await team(ben, 'accept', first);
  // Accepting the first invitation also removed the second. This answer therefore changes nothing
  // and returns the season with its one team.
  const { data } = await team(ben, 'accept', second);
  expect(data.entries).toHaveLength(1);
  // Ana already has a team, so she can't be invited again.
  expect((await team(teacher, 'invite', { teammate_id: idOf('learner') })).status).toBe(422);
});

test('pairs by lot need an even number, but their time comes without it', async () => {
  const id = addSeason({ format: 'doubles', teammate_mode: 'random' });
  for (const name of ['learner', 'beadle', 'teacher', 'adviser', 'principal']) {
    const send = await school.signIn(name);
    await send('POST', `${path}/${id}/registration`, { action: 'join' });
  }
  const principal = await school.signIn('principal');
  // Five players are odd, so starting by hand is refused.
  expect((await principal('POST', `${path}/${id}/start`)).status).toBe(422);
  // Once the time has passed, merely reading the season begins it: five players give two pairs,
  // and one is left without a teammate.
  school.server.db.run("UPDATE scrabble_seasons SET starts_at = '2000-01-01' WHERE id = ?", [id]);
  expect((await principal('GET', `${path}/${id}`)).data).toMatchObject({
    tournament: { status: 'active', entry_count: 2 },
  });
});

test('the champions of the stages make the tournament above them', async () => {
  const cup = addSeason({ name: 'Cup' });
  const players = ['learner', 'beadle', 'teacher', 'adviser'];
  const [ana, ben, tess] = await Promise.all(players.map((name) => school.signIn(name)));
  const stages = [addSeason({ parent_id: cup }), addSeason({ parent_id: cup })];
  for (const [at, name] of players.entries()) {
    const send = await school.signIn(name);
    await send('GET', '/games/tournament-presence');
    // Shifting right by one sends players 0 and 1 to the first stage and 2 and 3 to the second.
    await send('POST', `${path}/${stages[at >> 1]}/registration`, { action: 'join' });
    // The cup has stages, so registering there directly is closed from the beginning.
    expect((await send('POST', `${path}/${cup}/registration`, { action: 'join' })).status).toBe(409);
  }
  school.server.db.run("UPDATE scrabble_seasons SET starts_at = '2000-01-01' WHERE parent_id IS NOT NULL");
  expect((await ana?.('GET', `${path}/${cup}`))?.data).toMatchObject({
    tournament: { status: 'qualifying' },
    children: [{ status: 'active' }, { status: 'active' }],
  });
  // In each stage the named player loses the season match and then the final, which makes Ben and
  // the adviser the champions.
  for (const [player, stage] of [
    [ana, stages[0]],
    [tess, stages[1]],
  ] as [Send, number][]) {
    await loseNext(player, stage);
    await loseNext(player, stage);
  }
  const { data } = (await ben?.('GET', `${path}/${cup}`)) ?? {};
  // Finishing both stages has started the cup with two entries, and one of them is Ben's although
  // he never registered there.
  expect(data).toMatchObject({
    tournament: { status: 'active', entry_count: 2 },
    my_entry_id: expect.any(Number),
  });
});

test('equal points go by the lead, then by all points, then by the seed', () => {
  const drawn = (entry_a_id: number, entry_b_id: number, score: number) => ({
    entry_a_id,
    entry_b_id,
    score_a: score,
    score_b: score,
    winner_entry_id: null,
  });
  // All four have one draw, 1 point and a lead of 0. Totals of 200 put 3 and 4 before 1 and 2 with
  // 100, and within each pair the seed order decides.
  const rows = seasonStandings([1, 2, 3, 4], [drawn(1, 2, 100), drawn(3, 4, 200)]);
  expect(rows.map(({ entry_id }) => entry_id)).toEqual([3, 4, 1, 2]);
  // A 120 to 90 win gives entry 3 a lead of 30 and entry 1 the same with a minus.
  const won = { entry_a_id: 1, entry_b_id: 3, score_a: 90, score_b: 120, winner_entry_id: 3 };
  expect(seasonStandings([1, 3], [won])).toMatchObject([
    { entry_id: 3, points: 3, spread: 30 },
    { entry_id: 1, losses: 1, spread: -30 },
  ]);
});
