/*
 * Plays whole tournaments through the HTTP routes against a test school, with the database touched
 * directly only to prepare or look up people. Each test opens its own school and closes its server
 * at the end. The usual path is to create from the shared form, let players accept, start, then
 * play or close rounds and compare the answer. In these answers an entry's own id is called
 * user_id, while the ids of its people are under members, so the helpers translate from one to the
 * other.
 */
import { expect, test } from 'vitest';
import { digest } from '../../core/request.ts';
import { openTestSchool, type Send } from '../../testSchool.ts';

/**
 * Each test spreads or sends this form as it is. The maximum is a string on purpose, which covers
 * numbers that arrive as typed digits.
 */
const form = {
  name: 'Rizal Cup',
  scope_type: 'school',
  section_id: null,
  grade_level_id: null,
  format: 'individual',
  eligibility: 'everyone',
  entry_mode: 'all',
  max_entries: '32',
  playoff_limit: 4,
  win_points: 3,
  draw_points: 1,
  loss_points: 0,
  managed: true,
};

test('eight players, from the invitation to the champion', async () => {
  const school = openTestSchool();
  const { db, clock } = school.server;
  // Writes a session straight into the table instead of signing in, which works for accounts whose
  // password the test doesn't know. The table holds the digest, while requests carry the plain
  // token, so both must come from the same string.
  const signedIn = (user: number): Send => {
    const time = clock.now().toISOString();
    db.run('INSERT INTO tokens (token_hash, user_id, created_at, last_used_at) VALUES (?, ?, ?, ?)', [
      digest(`token ${user}`),
      user,
      time,
      time,
    ]);
    return school.sendAs(`token ${user}`);
  };
  const principal = await school.signIn('principal');
  // Most learners of the small school have no account yet.
  const same = db
    .all<{ name: string }>("SELECT name FROM pragma_table_info('users')")
    .map(({ name }) => name)
    .filter((name) => !['id', 'username', 'email', 'student_id'].includes(name))
    .join();
  // Clones the account of the learner for up to three others. Username and student_id are set
  // anew, the id is left to the database and the email is left out; all other columns are copied,
  // so new columns of users need no change here.
  db.run(
    `INSERT INTO users (username, student_id, ${same}) SELECT 'player' || l.id, l.id, ${same} FROM users,
       (SELECT id FROM learners WHERE id NOT IN (SELECT student_id FROM users WHERE student_id > 0) LIMIT 3) l
     WHERE username = 'learner'`,
  );
  const people = db.all<{ id: number }>(
    'SELECT id FROM users WHERE is_active = 1 AND (student_id > 0 OR teacher_id > 0) LIMIT 8',
  );
  const players = new Map(people.map(({ id }) => [id, signedIn(id)]));
  // Guards the numbers below, which all assume eight players.
  expect(players.size).toBe(8);

  const { data: created } = await principal('POST', '/games/chess/competitions', form);
  const path = `/games/chess/competitions/${created.id}`;
  // Nobody has accepted yet, so there is nothing to start.
  expect((await principal('POST', `${path}/start`)).status).toBe(422);
  await principal('POST', `${path}/participants`, { players: people.map(({ id }) => ({ id })) });
  for (const send of players.values()) await send('POST', `${path}/registration`, { action: 'accept' });
  const learner = [...players.values()].at(-1);
  // Taking part doesn't give the right to start; only the answer to the principal goes further.
  expect((await learner?.('POST', `${path}/start`))?.status).toBe(403);
  let { data: tournament } = await principal('POST', `${path}/start`);
  // Everyone meets everyone once: 8 × 7 / 2 = 28.
  expect(tournament.matches).toHaveLength(28);

  // Goes from the id of an entry to the id of its single member. It reads the current tournament,
  // so it must be called after the start.
  const memberOf = (entry: number) =>
    tournament.entries.find(({ user_id }: { user_id: number }) => user_id === entry).members[0].id as number;
  // The lowest user id counts as the strongest player, which makes every result predictable.
  const best = (entries: number[]) => Math.min(...entries.map(memberOf));
  // One match is played on each pass. The tournament is read again at the end of it, as later
  // rounds only appear once the earlier ones are over.
  while (tournament.phase !== 'finished') {
    const match = tournament.matches.find(({ status }: { status: string }) => status === 'scheduled');
    const [one, other] = match.participants.map((entry: number) => players.get(memberOf(entry))) as [
      Send,
      Send,
    ];
    const send = (player: Send, action: string) => player('POST', `${path}/matches/${match.id}`, { action });
    // The proposer has accepted by proposing, yet the start is refused until the other one has
    // accepted too.
    await send(one, 'propose');
    expect((await send(one, 'start')).message).toBe('Everyone must accept the time first.');
    await send(other, 'accept');
    const { data: started } = await send(other, 'start');
    const { game_id } = started.matches.find(({ id }: { id: number }) => id === match.id);
    // The one who came first to the school always wins.
    const winner = best(match.participants);
    const loser = match.participants.map(memberOf).find((id: number) => id !== winner);
    // Resigning ends the game at once, whichever colour the random first player got.
    await players.get(loser)?.('POST', `/games/chess/${game_id}/actions`, { type: 'resign' });
    tournament = (await principal('GET', path)).data;
  }
  expect(memberOf(tournament.champion_id)).toBe(Math.min(...players.keys()));
  // Seven wins at 3 points make 21. The champion has also won two playoff matches, but the
  // standings stay at seven played.
  expect(tournament.standings[0]).toMatchObject({ rank: 1, played: 7, wins: 7, points: 21 });
  // The playoff limit of 4 gives two semifinals and one final after the 28 matches.
  expect(tournament.matches).toHaveLength(28 + 2 + 1);
  school.server.close();
});

test('a class holds its own tournament; other classes are not its business', async () => {
  const school = openTestSchool();
  const learner = await school.signIn('learner');
  const { data: options } = await learner('GET', '/games/dama/competitions/options');
  // A learner may create, but only for a section.
  expect(options.permissions).toEqual({
    can_create: true,
    can_school: false,
    can_grade: false,
    can_section: true,
  });
  const own = { ...form, scope_type: 'section', section_id: options.sections[0].id, eligibility: 'students' };
  const { data: created } = await learner('POST', '/games/dama/competitions', own);
  expect(created).toMatchObject({ phase: 'registration', can_manage: true, can_register: true });
  // The unchanged form asks for the whole school, which goes beyond those permissions.
  expect((await learner('POST', '/games/dama/competitions', form)).status).toBe(403);

  // Whoever has withdrawn can be invited again.
  const path = `/games/dama/competitions/${created.id}`;
  const { data: joined } = await learner('POST', `${path}/registration`, { action: 'accept' });
  // The learner is the only one who has joined, so the first participant is the learner's own row.
  const [{ user_id: id }] = joined.participants;
  await learner('POST', `${path}/registration`, { action: 'decline' });
  const { data: invited } = await learner('POST', `${path}/participants`, { players: [{ id }] });
  // The declined row turns back into an invitation; the list still has exactly one participant.
  expect(invited.participants).toMatchObject([{ user_id: id, status: 'invited' }]);

  const candidates = (section: number) =>
    learner(
      'GET',
      `/games/dama/competitions/candidates?scope_type=section&section_id=${section}&per_page=10`,
    );
  expect((await candidates(own.section_id)).data.length).toBeGreaterThan(0);
  // Any other section will do, because the learner organises only for the own one.
  const foreign = school.server.db.get<{ id: number }>('SELECT id FROM sections WHERE id <> ?', [
    own.section_id,
  ]);
  expect((await candidates(foreign?.id ?? 0)).status).toBe(403);
  school.server.close();
});

test('the organiser closes a round to which somebody has not come', async () => {
  const school = openTestSchool();
  const principal = await school.signIn('principal');
  const { data: created } = await principal('POST', '/games/dama/competitions', form);
  const path = `/games/dama/competitions/${created.id}`;
  const players = await Promise.all(['learner', 'beadle', 'teacher'].map(school.signIn));
  for (const player of players) await player('POST', `${path}/registration`, { action: 'accept' });
  await principal('POST', `${path}/start`);

  // The round is the one the organiser sees on the screen; 0 stands for the round robin, and
  // playoff rounds count from 1.
  const close = (by: Send, round: number) => by('POST', `${path}/close-round`, { round });
  expect((await close(players[0] as Send, 0)).status).toBe(403);
  const { data: playoffs } = await close(principal, 0);
  // Arrays must match in length here, so a single match means that the unplayed ones of the round
  // robin are gone from the answer.
  expect(playoffs).toMatchObject({ phase: 'playoffs', matches: [{ stage: 'playoff', round: 1 }] });
  // Closing gives nobody a played match, so all three stay level.
  expect(playoffs.standings).toMatchObject([{ played: 0 }, { played: 0 }, { played: 0 }]);
  // Pressed twice, it doesn't end the next round, too.
  expect((await close(principal, 0)).status).toBe(409);
  const { data: end } = await close(principal, 1);
  // The final wasn't played either, and nobody had agreed to a time, so the better placed entry
  // takes it.
  expect(end).toMatchObject({ phase: 'finished', champion_id: end.standings[0].user_id });
  school.server.close();
});

test('a closed round lets running games go on, and whoever agreed to a time wins over who did not', async () => {
  const school = openTestSchool();
  const principal = await school.signIn('principal');
  const { data: created } = await principal('POST', '/games/dama/competitions', form);
  const path = `/games/dama/competitions/${created.id}`;
  const players = new Map<number, Send>();
  for (const name of ['learner', 'beadle', 'teacher', 'adviser']) {
    const send = await school.signIn(name);
    const { data } = await send('POST', `${path}/registration`, { action: 'accept' });
    // The answer lists everybody who has joined so far. The one id not yet in the map belongs to
    // the player who has just accepted.
    for (const { user_id } of data.participants) if (!players.has(user_id)) players.set(user_id, send);
  }
  await principal('POST', `${path}/start`);
  const { data: playoffs } = await principal('POST', `${path}/close-round`, { round: 0 });
  // Four players without any results give two semifinals: one will be under way at the close, the
  // other only proposed.
  const [running, open] = playoffs.matches;
  // Keeps the order of participants, so the first sender belongs to the first entry. The
  // assertions below depend on that.
  const sendersOf = ({ participants }: { participants: number[] }) =>
    participants.map((entry) => {
      const found = playoffs.entries.find(({ user_id }: { user_id: number }) => user_id === entry);
      return players.get(found.members[0].id) as Send;
    }) as [Send, Send];
  const act = (send: Send, { id }: { id: number }, action: string) =>
    send('POST', `${path}/matches/${id}`, { action });

  const [one, other] = sendersOf(running);
  await act(one, running, 'propose');
  await act(other, running, 'accept');
  await act(one, running, 'start');
  // Of equal players the first would go on; here only the second was there.
  await act(sendersOf(open)[1], open, 'propose');
  const { data: closed } = await principal('POST', `${path}/close-round`, { round: 1 });
  // The phase stays at playoffs because a game is still running. The other match goes to its
  // second participant, who was the only one to propose.
  expect(closed).toMatchObject({
    phase: 'playoffs',
    matches: [
      { status: 'active', winner_id: null },
      { status: 'finished', winner_id: open.participants[1] },
    ],
  });
  // The first participant gives up, so the second goes on to meet the winner of the other match.
  await one('POST', `/games/dama/${closed.matches[0].game_id}/actions`, { action: 'resign' });
  const { data: final } = await principal('GET', path);
  // Index 2 is the final, which follows the two semifinals and exists only now that both have a
  // winner.
  expect(final.matches[2]).toMatchObject({
    round: 2,
    participants: [running.participants[1], open.participants[1]],
  });
  school.server.close();
});

test('players agree on the time that they have read', async () => {
  const school = openTestSchool();
  const [ana, ben] = [await school.signIn('learner'), await school.signIn('beadle')];
  const { data: options } = await ana('GET', '/games/dama/competitions/options');
  const own = { ...form, scope_type: 'section', section_id: options.sections[0].id, eligibility: 'students' };
  const { data: created } = await ana('POST', '/games/dama/competitions', own);
  const path = `/games/dama/competitions/${created.id}`;
  for (const player of [ana, ben]) await player('POST', `${path}/registration`, { action: 'accept' });
  const { data: begun } = await ana('POST', `${path}/start`);
  const match = `${path}/matches/${begun.matches[0].id}`;
  const [three, four] = ['2026-10-07T07:00:00.000Z', '2026-10-07T08:00:00.000Z'];

  await ana('POST', match, { action: 'propose', scheduled_at: three });
  // A second proposal by the same player replaces the first.
  await ana('POST', match, { action: 'propose', scheduled_at: four });
  // The acceptance names the time that was read. As that is no longer the proposed one, it is
  // refused with a conflict and the proposal stays as it was.
  expect((await ben('POST', match, { action: 'accept', scheduled_at: three })).status).toBe(409);
  const { data: proposed } = await ben('GET', path);
  expect(proposed.matches[0].agreement).toMatchObject({ status: 'proposed', scheduled_at: four });
  // Proposing the very time that is already on the table counts as accepting it.
  const { data: agreed } = await ben('POST', match, { action: 'propose', scheduled_at: four });
  expect(agreed.matches[0].agreement).toMatchObject({ status: 'agreed', scheduled_at: four });
  school.server.close();
});

// Two teams of two hold 4 players. For four individual players the 32 is cut to 12 by the lower
// maximum of that format.
test.each([
  ['doubles', 2, 4],
  ['four', 32, 12],
])('a tournament of %s with %i entries takes in %i players', async (format, max_entries, most) => {
  const school = openTestSchool();
  const principal = await school.signIn('principal');
  const teams = { ...form, format, max_entries };
  const { data: created } = await principal('POST', '/games/battle-generals/competitions', teams);
  // Puts accepted players straight into the table and leaves out the learner, whose view is being
  // tested. Rows that exist are ignored, so a second call only adds who is missing.
  const join = (count: number) =>
    school.server.db.run(
      `INSERT OR IGNORE INTO tournament_players (tournament_id, user_id, status)
       SELECT ?, id, 'accepted' FROM users WHERE username <> 'learner' LIMIT ?`,
      [created.id, count],
    );
  const learner = await school.signIn('learner');
  const path = `/games/battle-generals/competitions/${created.id}`;
  join(most - 1);
  // One place is left here; after the next call there is none.
  expect((await learner('GET', path)).data.can_register).toBe(true);
  join(most);
  expect((await learner('GET', path)).data.can_register).toBe(false);
  school.server.close();
});

test('an adviser belongs to the grade of the own class, also without a subject there', async () => {
  const school = openTestSchool();
  const { db } = school.server;
  const principal = await school.signIn('principal');
  const adviser = await school.signIn('adviser');
  // Looks up the class that the adviser leads and its grade, which the tournament is then limited
  // to.
  const own = db.get<{ teacher: number; grade: number }>(
    `SELECT s.adviser_id AS teacher, s.grade_level_id AS grade FROM sections s JOIN users u ON u.teacher_id = s.adviser_id
     WHERE u.username = 'adviser' AND s.school_year_id = 2`,
  );
  // Ends the teacher's lessons, so that being the adviser is what still ties this person to the
  // grade.
  db.run("UPDATE schedule_entries SET effective_end = '2026-10-01' WHERE teacher_id = ?", [
    own?.teacher ?? 0,
  ]);
  const ofGrade = { ...form, scope_type: 'grade', grade_level_id: own?.grade, eligibility: 'teachers' };
  const { data: created } = await principal('POST', '/games/chess/competitions', ofGrade);
  expect((await adviser('GET', `/games/chess/competitions/${created.id}`)).data.can_register).toBe(true);
  school.server.close();
});
