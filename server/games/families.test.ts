/*
 * Checks across the kinds of games that a parent and a learner of another family neither meet nor
 * read about each other. One school with five signed-in users serves the whole file, so rooms and
 * rows made by one test are still there for the next. The first test fills the school with traces
 * of one learner and searches the replies of the GET routes for the name. The others try rooms,
 * invitations, player search, chats and tournaments, mostly with an allowed case beside the
 * refused one.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openTestSchool, type Send } from '../testSchool.ts';
import { gameKinds } from './referees.ts';
import { gamesRoutes } from './routes.ts';

let school: ReturnType<typeof openTestSchool>;
/** The beadle is no child of the parent's, the learner is. */
let parent: Send;
let beadle: Send;
let learner: Send;
let teacher: Send;
let adviser: Send;
beforeAll(async () => {
  school = openTestSchool();
  parent = await school.signIn('parent');
  beadle = await school.signIn('beadle');
  learner = await school.signIn('learner');
  teacher = await school.signIn('teacher');
  adviser = await school.signIn('adviser');
});
afterAll(() => school.server.close());

/**
 * An unknown username gives id 0 instead of failing here.
 */
const accountOf = (username: string) =>
  school.server.db.get<{ id: number; spoken_name: string; student_id: number }>(
    'SELECT id, spoken_name, student_id FROM users WHERE username = ?',
    [username],
  ) ?? { id: 0, spoken_name: '', student_id: 0 };

/**
 * Rooms are listed and open to online opponents unless `form` says otherwise, because its fields
 * are spread last. The reply's status isn't checked.
 */
async function openRoom(kind: string, host: Send, form: object = {}) {
  const { data } = await host('POST', `/games/${kind}`, { listed: true, opponents: 'online', ...form });
  return data as { id: number; code: string };
}
const join = (kind: string, guest: Send, { code }: { code: string }) =>
  guest('POST', `/games/${kind}/join`, { code });

/** Everything in which a learner can take part, with this one in it. */
async function fillSchool(player: Send, name: string) {
  const { db, clock } = school.server;
  const user = accountOf(name).id;
  await player('GET', '/games/tournament-presence');
  for (const kind of gameKinds) {
    // One room stays open with the player alone; the other is joined by two teachers, so that
    // waiting and played matches both carry the name.
    const open = await openRoom(kind, player);
    const played = await openRoom(kind, player, { format: 'three' });
    await join(kind, teacher, played);
    await join(kind, adviser, played);
    const chat = { channel: 'players', body: 'Hello' };
    // Scrabble has its chat under another path than the other kinds.
    await player('POST', `/games/${kind}/${played.id}/${kind === 'scrabble' ? 'messages' : 'chat'}`, chat);
    // Results, cups and scores are written straight into the database, which spares playing
    // matches and tournaments to their end.
    db.run(
      `INSERT INTO game_results (user_id, kind, match_id, result, xp, finished_at) VALUES (?, ?, ?, 'win', 9000, ?)`,
      [user, kind, played.id, clock.now().toISOString()],
    );
    const cup = db.run(
      `INSERT INTO game_tournaments (kind, school_id, created_by, name, phase, scope_type, settings, created_at)
       VALUES (?, 1, ?, 'Cup', 'round_robin', 'school', '{"format":"individual"}', '')`,
      [kind, user],
    ).id;
    // The team's name contains the learner's, so a route that tells only team names is caught as
    // well.
    const team = `Team of ${accountOf(name).spoken_name}`;
    db.run(
      "INSERT INTO tournament_players (tournament_id, user_id, status, team) VALUES (?, ?, 'accepted', ?)",
      [cup, user, team],
    );
    db.run('INSERT INTO tournament_entries (tournament_id, team, members) VALUES (?, ?, ?)', [
      cup,
      team,
      `[${user}]`,
    ]);
    if (kind !== 'scrabble') await player('POST', `/games/${kind}/tournaments`, { name: 'Small cup' });
    else {
      // One score for each case: an individual match, a team match and a practice game against a
      // bot. The last has no match and carries a client id instead.
      for (const [category, mode, match] of [
        ['classic', 'individual', played.id],
        ['classic', 'team', open.id],
        ['bots', 'individual', null],
      ] as const) {
        db.run(
          `INSERT INTO scrabble_scores (user_id, match_id, client_id, seat, play_mode, category, bot_level, is_valid,
             score, xp, best_word, best_word_points, best_play, best_play_points, achievements)
           VALUES (?, ?, ?, 0, ?, ?, 'college', 1, 300, 9000, 'QI', 22, 'QI', 22, '{}')`,
          [user, match, match ? null : 'practice', mode, category],
        );
      }
      const season = db.run(
        `INSERT INTO scrabble_seasons (school_id, name, scope_type, format, phase, created_at)
         VALUES (1, 'League', 'school', 'individual', 'finished', '')`,
      ).id;
      const entry = db.run('INSERT INTO scrabble_season_entries (season_id, members) VALUES (?, ?)', [
        season,
        `[${user}]`,
      ]).id;
      // The season and its entry point at each other, so the champion can be set only after both
      // exist.
      db.run('UPDATE scrabble_seasons SET champion_entry_id = ? WHERE id = ?', [entry, season]);
    }
  }
}

/** All that the games tell the reader, of every match and tournament. */
async function everythingFor(reader: Send): Promise<string> {
  const told: string[] = [];
  for (const route of Object.keys(gamesRoutes)) {
    const [method = '', path = ''] = route.split(' ');
    if (method !== 'GET') continue;
    // Ids 1 to 16 are tried without knowing which exist. A path without `:id` is asked once, and
    // the 0 is never used.
    const ids = path.includes(':id') ? Array.from({ length: 16 }, (_, at) => at + 1) : [0];
    for (const id of ids) {
      // The two queries cover both chat channels, a search for a name and the team scores.
      for (const query of ['channel=players&q=ocampo', 'play_mode=team&channel=spectators']) {
        const reply = await reader('GET', `${path.replace(':id', String(id))}?turn_minutes=all&${query}`);
        // Each reply becomes one line, since JSON escapes line breaks, and begins with its route.
        told.push(`${route} ${JSON.stringify(reply)}`);
      }
    }
  }
  return told.join('\n');
}

test('the games name no learner of another family to a parent', async () => {
  await fillSchool(beadle, 'beadle');
  const { spoken_name } = accountOf('beadle');
  // Gives the routes of the lines with the name: 'GET /games/dama {"status":200}' is cut at ' {'
  // and leaves 'GET /games/dama'. A failure then lists the routes that tell too much.
  const linesWithName = (told: string) =>
    told.split('\n').flatMap((line) => (line.includes(spoken_name) ? line.split(' {')[0] : []));
  // What the teacher reads shows that there is something to find.
  const found = new Set(linesWithName(await everythingFor(teacher)));
  // The set counts each route once, however many ids and queries showed the name.
  expect(found.size).toBeGreaterThan(45);
  expect(linesWithName(await everythingFor(parent))).toEqual([]);
});

// Runs once for each kind, and in both directions, as the rule must hold whether the parent or the
// learner is the host.
test.each(gameKinds)('%s: no room brings a parent and a learner of another family together', async (kind) => {
  for (const [host, guest] of [
    [parent, beadle],
    [beadle, parent],
  ] as const) {
    const room = await openRoom(kind, host);
    const listed = JSON.stringify((await guest('GET', `/games/${kind}`)).data);
    expect(listed).not.toContain(room.code);
    // Knowing the code doesn't help: the join itself is refused, and not just the listing.
    expect((await join(kind, guest, room)).status).toBe(422);
    expect((await guest('GET', `/games/${kind}/${room.id}/room-control`)).status).toBe(404);
  }
  // The parent's own child gets in, so the refusals above don't come from keeping parents and
  // learners apart altogether.
  const own = await openRoom(kind, parent, { format: 'three' });
  expect((await join(kind, learner, own)).status).toBe(200);
  // The teacher may meet both, but only one of them at a board.
  const mixed = await openRoom(kind, teacher, { players: 3, format: 'three' });
  expect((await join(kind, parent, mixed)).status).toBe(200);
  // The parent already has a seat, so the learner is refused although the host is a teacher.
  expect((await join(kind, beadle, mixed)).status).toBe(422);
});

test.each(['chess', 'scrabble'])(
  '%s: a parent invites staff and the own children, and nobody else',
  async (kind) => {
    const room = await openRoom(kind, parent, { players: 4 });
    const invite = async (name: string) => {
      // The account is sent both as a single id and as a list, so one body serves both kinds.
      const { id } = accountOf(name);
      return (await parent('POST', `/games/${kind}/${room.id}/invitations`, { user_id: id, user_ids: [id] }))
        .status;
    };
    expect(await invite('beadle')).toBe(422);
    expect(await invite('treasurer')).toBe(422);
    for (const name of ['learner', 'nurse', 'adviser']) expect(await invite(name)).toBe(200);
    const found = async (reader: Send, q: string) =>
      (await reader('GET', `/games/${kind}/players?q=${q}`)).data.map(({ id }: { id: number }) => id);
    // Teachers who are parents too are found as staff.
    expect(await found(beadle, 'reyes')).toContain(accountOf('adviser').id);
    expect(await found(parent, 'reyes')).toContain(accountOf('adviser').id);
    // The search is held to the same rule from both sides: neither the parent nor the learner
    // finds the other family by name.
    expect(await found(parent, 'ocampo')).toEqual([]);
    expect(await found(beadle, 'marites')).toEqual([]);
  },
);

test('a match that brought them together before is closed to both, and spectators don’t read each other', async () => {
  const { db } = school.server;
  const room = await openRoom('dama', parent);
  await join('dama', teacher, room);
  const path = `/games/dama/${room.id}`;
  // Joining would be refused, so the teacher's seat is given to the learner in the database, which
  // makes a match that the routes wouldn't allow.
  db.run('UPDATE game_seats SET user_id = ? WHERE match_id = ? AND user_id = ?', [
    accountOf('beadle').id,
    room.id,
    accountOf('teacher').id,
  ]);
  // Both lose the match, its chat and its place in the list, even though both hold a seat in it.
  for (const player of [parent, beadle]) {
    expect((await player('GET', path)).status).toBe(404);
    expect((await player('POST', `${path}/chat`, { channel: 'players', body: 'Hi' })).status).toBe(404);
    expect(JSON.stringify((await player('GET', '/games/dama')).data)).not.toContain(room.code);
  }

  const watched = await openRoom('dama', teacher);
  await join('dama', adviser, watched);
  const chat = `/games/dama/${watched.id}/chat`;
  // Neither of the two who write here plays in this match; they meet only in the spectators'
  // channel.
  await parent('POST', chat, { channel: 'spectators', body: 'Who are you?' });
  expect((await beadle('GET', `${chat}?channel=spectators`)).data).toEqual([]);
  // The learner may write, but gets back just the own message, not the parent's before it.
  expect((await beadle('POST', chat, { channel: 'spectators', body: 'Hi' })).data).toHaveLength(1);
  expect((await parent('GET', `${chat}?channel=spectators`)).data).toHaveLength(1);
  // The parent's own child may read both messages, which shows that both were stored.
  expect((await learner('GET', `${chat}?channel=spectators`)).data).toHaveLength(2);
});

test('a small tournament takes no learner of another family either', async () => {
  const { data } = await parent('POST', '/games/damath/tournaments', { name: 'Family evening' });
  const path = `/games/damath/tournaments/${data.id}/registration`;
  // For this learner the tournament doesn't seem to exist: the answer is 404, not a refusal with a
  // reason.
  expect((await beadle('POST', path)).status).toBe(404);
  expect((await learner('POST', path)).status).toBe(200);
});
