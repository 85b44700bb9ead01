/*
 * Tests signing in through the routes of a test school that is opened anew for each test, so
 * counted failures, tokens and a moved clock don't reach the next one. Most requests go through
 * the school's send function, and those that need a network address go to the server directly.
 * Time passes by setting the server's clock, and large numbers of failures are written into the
 * database. Several tests read a reply's challenge or token and use it in the next request, so the
 * order of their steps matters.
 */
import { createHash } from 'node:crypto';
import { setImmediate } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { demoPassword, openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
const newLearner = { email: 'new@learner.example', firstname: 'Bea', lastname: 'Ramos' };

beforeEach(() => {
  // The key is the credential that the Google test sends. A credential that is missing here, such
  // as the forged one there, is refused.
  school = openTestSchool({ googlePersons: { 'google-new': newLearner } });
});
afterEach(() => school.server.close());

/**
 * Without a second argument the sign-in uses the password of the demo accounts, so a test names a
 * password only where it matters.
 */
const login = (identifier: string, password = demoPassword) =>
  school.send('POST', '/auth/login', { identifier, password });

describe('signing in', () => {
  it('accepts the username in any case and the e-mail address', async () => {
    for (const identifier of ['teacher', 'Teacher', 'teacher@school.example']) {
      expect((await login(identifier)).data).toMatchObject({
        access_token: expect.any(String),
        user: { role: 'subject_teacher' },
      });
    }
  });

  it('keeps nobody out for what was counted while the clock of the server was ahead', async () => {
    const { clock } = school.server;
    clock.set('2026-10-06T13:05:00+08:00');
    // Six wrong guesses at 13:05 make the next try wait, even with the right password. Setting the
    // clock back to 09:05 puts the end of that wait about four hours ahead, and it must not hold
    // the teacher until then.
    for (let guess = 0; guess < 6; guess += 1) await login('teacher', 'wrong');
    expect((await login('teacher')).status).toBe(429);
    clock.set('2026-10-06T09:05:00+08:00');
    expect((await login('adviser', 'wrong')).status).not.toBe(429);
    expect((await login('principal')).status).toBe(200);
    expect((await login('teacher')).status).toBe(200);
  });

  it('accepts the LRN of a learner', async () => {
    // The LRN stands in the learner's row, and the account points to it. Reading both together
    // lets the test check that the reply is for exactly this user.
    const learner = school.server.db.get<{ lrn: string; id: number }>(
      "SELECT l.lrn, u.id FROM users u JOIN learners l ON l.id = u.student_id WHERE u.username = 'learner'",
    );
    expect((await login(learner?.lrn ?? '')).data.user.id).toBe(learner?.id);
  });

  it('accepts F, M or G and the LRN of a child from a parent, and nobody else', async () => {
    const { db } = school.server;
    const children = db.all<{ lrn: string }>(
      `SELECT l.lrn FROM learners l JOIN family_links f ON f.learner_id = l.id
       JOIN users u ON u.parent_id = f.parent_id WHERE u.username = 'parent'`,
    );
    for (const { lrn } of children) {
      // The letter must fit the parent's link to the child: the same LRN opens the account behind
      // M, and behind F it gets the refusal of a wrong password.
      expect((await login(`M${lrn}`)).data.user.role).toBe('parent');
      expect((await login(`F${lrn}`)).status).toBe(422);
    }
  });

  it('accepts an LRN in groups, but a username with a space stays its own', async () => {
    // No account is named like this with its spaces, so the name is looked up again as
    // 108221200001.
    expect((await login('1082 2120 0001')).data.user.username).toBe('learner');
    const { db } = school.server;
    // These two names differ only in the space. The name as typed is tried first, so one space
    // finds the former teacher. Two spaces match nobody as typed, and without them the name is
    // that of the former nurse.
    db.run("UPDATE users SET username = 'ana cruz' WHERE username = 'teacher'");
    db.run("UPDATE users SET username = 'anacruz' WHERE username = 'nurse'");
    expect((await login('ana cruz')).data.user.username).toBe('ana cruz');
    expect((await login('ana  cruz')).data.user.username).toBe('anacruz');
    // Only names lose their spaces. One inside the password makes it a different password.
    expect((await login('anacruz', demoPassword.replace('-', ' -'))).status).toBe(422);
  });

  it('refuses a wrong password like an unknown account, without the status that signs a client out', async () => {
    const wrong = await login('teacher', 'wrong');
    expect(wrong).toMatchObject({
      status: 422,
      message: expect.stringMatching(/^The email or password is incorrect\. .*learners.*from their adviser/),
    });
    // The whole replies are compared, not just their status, so a name that nobody has can't be
    // told from an account by any part of the answer. An ended session answers with 401, which is
    // why this must be another status.
    for (const name of ['nobody', 'learner', 'parent']) expect(await login(name, 'wrong')).toEqual(wrong);
  });

  it('stores neither tokens nor passwords as they are', async () => {
    const { data } = await login('teacher');
    const { db } = school.server;
    // Both tables are searched as one text, so a plain copy in any column would be found, also in
    // one that is added later.
    const stored = JSON.stringify([db.all('SELECT * FROM tokens'), db.all('SELECT * FROM users')]);
    expect(stored).not.toContain(data.access_token);
    expect(stored).not.toContain(demoPassword);
  });

  it('says whether there is a photo to ask for', async () => {
    // Each call signs in anew, because the answer is worked out from the database at that moment.
    const ready = async () => (await login('teacher')).data.user.profile_photo_ready;
    expect(await ready()).toBe(false);
    // One byte is enough as content: the test is about whether a photo is recorded, not about the
    // picture.
    school.server.db.run(`INSERT INTO files VALUES (100, 'photo.png', 'image/png', x'00', '')`);
    school.server.db.run(
      `INSERT INTO photos SELECT 'teacher', teacher_id, 100, '' FROM users WHERE username = 'teacher'`,
    );
    expect(await ready()).toBe(true);
  });

  it('ends with the sign-out: the token is worth nothing then', async () => {
    const { data } = await login('teacher');
    const send = school.sendAs(data.access_token);
    // This first answer proves that the token did work, so that the 401 below can only come from
    // the sign-out.
    expect((await send('GET', '/auth/session')).status).toBe(200);
    await send('POST', '/auth/logout');
    expect((await send('GET', '/auth/session')).status).toBe(401);
  });
});

it('answers others while a class signs in', async () => {
  // Signed in before the rush, so that the requests below need no password comparison of their
  // own.
  const registrar = await school.signIn('registrar');
  let inside = 0;
  // All 45 sign-ins start here without being awaited. Each one adds to the counter when its reply
  // is there, whatever that reply says.
  const signIns = Array.from({ length: 45 }, async (_, at) => {
    await login(`learner-${at}`);
    inside += 1;
  });
  let others = 0;
  // Runs until the last sign-in has its reply, and counts how many rooms could be added meanwhile.
  // The number in the room's name keeps the names apart.
  for (; inside < signIns.length; others += 1) {
    const room = { room_name: `Room 9-${others}` };
    expect((await registrar('POST', '/tavrel/rooms', room)).status).toBe(200);
    // Gives the event loop a turn, so that the sign-ins can go on between two rooms.
    await setImmediate();
  }
  // All of them come after the class, or between its replies, when the hashing holds them up.
  expect(others).toBeGreaterThan(10);
});

describe('a teacher who leaves', () => {
  // Writes the resignation straight into the teacher's row. A null day stands for a resignation
  // without a date.
  const leave = (username: string, day: string | null) =>
    school.server.db.run(
      `UPDATE teachers SET employment_status = 'resigned', employment_status_date = ?
       WHERE id = (SELECT teacher_id FROM users WHERE username = ?)`,
      [day, username],
    );

  it('is signed out on that day, and gets in no more', async () => {
    const send = await school.signIn('teacher');
    // The day is tomorrow for the server's clock, so the open session still works at first.
    leave('teacher', '2026-10-07');
    expect((await send('GET', '/auth/session')).status).toBe(200);
    // Five minutes past midnight at the school is still 16:05 of the day before in UTC. The 401
    // shows that the day is counted in the school's time.
    school.server.clock.set('2026-10-07T00:05:00+08:00');
    expect((await send('GET', '/auth/session')).status).toBe(401);
    expect(await login('teacher')).toMatchObject({
      status: 422,
      message: expect.stringContaining('not active'),
    });
    // Without a date the resignation counts at once.
    leave('headteacher', null);
    expect((await login('headteacher')).status).toBe(422);
  });

  it('stays a parent of the own children', async () => {
    // This account belongs to a teacher who is a parent, too. Once the work has ended, the role
    // falls back to parent, with no teacher and no work modes left.
    leave('adviser', '2026-10-01');
    const { access_token, user } = (await login('adviser')).data;
    expect(user).toMatchObject({ role: 'parent', work_modes: [], teacher_id: null, is_adviser: false });
    const send = school.sendAs(access_token);
    expect((await send('GET', '/family-links/parents')).data.parents).not.toEqual([]);
    // The account may still sign in, but a page of the staff is refused with 403 rather than 401:
    // the session is good, the right is missing.
    expect((await send('GET', '/tavrel/teacher-designations')).status).toBe(403);
  });
});

describe('a token', () => {
  const stateOf = async (send: Send) => (await send('GET', '/auth/session')).status;

  it('ends after 30 days without use', async () => {
    // Two sessions of one account: their ends must be counted apart.
    const used = await school.signIn('teacher');
    const left = await school.signIn('teacher');
    school.server.clock.set('2026-10-26T09:05:00+08:00');
    // This request is itself the use that prolongs the token. On 6 November it is 11 days old,
    // while the other token has had no request since its sign-in.
    expect(await stateOf(used)).toBe(200);
    school.server.clock.set('2026-11-06T09:05:00+08:00');
    expect([await stateOf(used), await stateOf(left)]).toEqual([200, 401]);
    // This makes the third token. Signing in also clears out the ended one, so two rows stay: the
    // used one and the new one.
    await login('teacher');
    expect(school.server.db.all('SELECT 1 FROM tokens')).toHaveLength(2);
  });

  it('ends by its digest, for a device that signed out without connection', async () => {
    const { access_token } = (await login('teacher')).data;
    const other = await school.signIn('teacher');
    const revoke = (digests: unknown) => school.send('POST', '/auth/revoked-tokens', { digests });
    // The token itself isn't taken: it has 43 characters, and a digest has 64 hexadecimal ones.
    expect((await revoke([access_token])).status).toBe(422);
    expect((await revoke([createHash('sha256').update(access_token).digest('hex')])).status).toBe(200);
    // Only the session whose digest was sent ends. The other one of the same account goes on.
    expect([await stateOf(school.sendAs(access_token)), await stateOf(other)]).toEqual([401, 200]);
  });
});

describe('wrong passwords', () => {
  // Guesses one after the other and returns the last reply: for six, the loop sends five and the
  // return the sixth.
  const tryTimes = async (times: number, name: string) => {
    for (let attempt = 1; attempt < times; attempt += 1) await login(name, 'wrong');
    return login(name, 'wrong');
  };

  // A name without an account must behave just like a real one, or the wait would tell which names
  // exist.
  it.each(['teacher', 'nobody'])('make %s wait longer each time, and nobody else', async (name) => {
    // The sixth wrong guess is still compared and refused as usual. The wait begins after it, and
    // then holds back the right password, too.
    expect((await tryTimes(6, name)).status).toBe(422);
    const waiting = await login(name);
    expect(waiting).toMatchObject({ status: 429, message: expect.stringContaining('5 seconds') });
    expect((await login('adviser')).status).toBe(200);
    school.server.clock.set('2026-10-06T09:06:00+08:00');
    // The first wait is over, so this guess is compared. As it is wrong again, the next wait
    // doubles from 5 to 10 seconds.
    await login(name, 'wrong');
    expect((await login(name)).message).toContain('10 seconds');
  });

  it('are forgiven by a right one after the wait', async () => {
    await tryTimes(6, 'teacher');
    // The failures belong to the account and not to the name that was typed, so the e-mail address
    // is no way around the wait.
    expect((await login('teacher@school.example')).status).toBe(429);
    school.server.clock.set('2026-10-06T09:06:00+08:00');
    expect((await login('teacher')).status).toBe(200);
    // Had the six failures stayed, this one would start a new wait, and the right password after
    // it would get 429. It gets in, so the count began anew.
    expect((await login('teacher', 'wrong')).status).toBe(422);
    expect((await login('teacher')).status).toBe(200);
  });

  it('of strangers keep nobody out who has signed in on the device before', async () => {
    // Signs in like a device that sends the secrets it has kept. They are left untyped so that a
    // test can send something that isn't a list.
    const from = (secrets: unknown, password = demoPassword, identifier = 'teacher') =>
      school.send('POST', '/auth/login', { identifier, password, device_secrets: secrets });
    const first = (await login('teacher')).data.device_secret;
    const ofOther = (await login('adviser')).data.device_secret;
    // Brings the account back to waiting. Each sign-in that succeeds on a known device must leave
    // room for this to work again.
    const lock = async () => {
      await tryTimes(6, 'teacher');
      expect((await login('teacher')).status).toBe(429);
    };
    await lock();
    // A secret counts only for the account that it was given to: the adviser's doesn't help with
    // the teacher's.
    expect((await from([ofOther])).status).toBe(429);
    // Something that isn't a list counts like no secret at all, and the request goes on to the
    // usual wait.
    expect((await from('none')).status).toBe(429);
    // One fitting secret among several is enough, and the e-mail address leads to the same
    // account. The reply brings a new secret.
    const second = (await from([ofOther, first], demoPassword, 'teacher@school.example')).data.device_secret;
    expect(second).not.toBe(first);
    // The reply with the second one was lost, and so the first one still counts, until a later one has arrived.
    await lock();
    const third = (await from([first])).data.device_secret;
    // Sending the third secret shows that it has arrived, and from then on the first one is worth
    // nothing. That is why the first gets 429 below and the fourth gets in.
    const fourth = (await from([third])).data.device_secret;
    await lock();
    expect([(await from([first])).status, (await from([fourth])).status]).toEqual([429, 200]);

    // A stolen device has no more guesses than anyone.
    for (let attempt = 0; attempt < 6; attempt += 1) await from([fourth], 'wrong');
    // Guesses from a known device are counted, too: after six wrong ones even the right password
    // must wait there.
    expect((await from([fourth])).status).toBe(429);
    const stored = JSON.stringify(school.server.db.all('SELECT * FROM known_devices'));
    // The secrets are kept in another form than the one that the device holds.
    expect([first, fourth].some((secret) => stored.includes(secret))).toBe(false);
  });

  it('count before they are compared: of twenty at once, most must wait', async () => {
    // All twenty are under way before the first comparison is done. If failures were counted only
    // after comparing, all twenty would be compared. Here six are, and the other 14 must wait.
    const replies = await Promise.all(Array.from({ length: 20 }, () => login('teacher', 'wrong')));
    expect(replies.filter(({ status }) => status === 422)).toHaveLength(6);
    expect(replies.filter(({ status }) => status === 429)).toHaveLength(14);
  });

  // Goes to the server directly, because the network address comes from the socket that is passed
  // beside the request. The result is a plain response, so its body must still be read.
  const from = async (remoteAddress: string, identifier: string, password: string) => {
    const request = new Request('http://school.test/api/v1/auth/login', {
      method: 'POST',
      body: JSON.stringify({ identifier, password }),
    });
    return school.server.fetch(request, { incoming: { socket: { remoteAddress } } });
  };

  /** Five more, and the address must wait. */
  const almostTooMany = async () => {
    // This failure creates the rows, one for the account and one for the address. The update then
    // sets both to 95, which saves sending that many requests.
    await from('203.0.113.5', 'learner', 'wrong');
    school.server.db.run('UPDATE failed_attempts SET failures = 95');
  };

  it('are none of those who sign in rightly behind the same address, however many do at once', async () => {
    await almostTooMany();
    const names = ['teacher', 'adviser', 'principal', 'nurse'];
    // Eight sign-ins at once are more than the five failures that are left. If each stayed counted
    // until the others were done, some would have to wait.
    const signIns = [...names, ...names].map((name) => from('203.0.113.5', name, demoPassword));
    expect((await Promise.all(signIns)).map(({ status }) => status)).toEqual(signIns.map(() => 200));
    // Both rows are as they were before: the eight tries left no failure behind, and no row for
    // the four accounts.
    const counted = { failures: 95, wait_until: null };
    expect(school.server.db.all('SELECT failures, wait_until FROM failed_attempts')).toEqual([
      counted,
      counted,
    ]);
  });

  it('of many accounts at once are compared only until their address must wait', async () => {
    await almostTooMany();
    // Each guess has a name of its own, so no single name collects enough failures to wait. Only
    // the address can stop them.
    const guesses = Array.from({ length: 20 }, (_, at) => from('203.0.113.5', `account-${at}`, 'wrong'));
    const statuses = (await Promise.all(guesses)).map(({ status }) => status);
    // Starting from 95, the guesses that make it 96 to 101 are compared, and the remaining 14 are
    // not.
    expect(statuses.filter((status) => status === 422)).toHaveLength(6);
    expect(statuses.filter((status) => status === 429)).toHaveLength(14);
  });

  it('of many accounts make their address wait', async () => {
    await from('203.0.113.5', 'learner', 'wrong');
    // One failure becomes 100, and the next wrong password makes it 101, which starts the first
    // wait of the address.
    school.server.db.run('UPDATE failed_attempts SET failures = 100 * failures');
    await from('203.0.113.5', 'beadle', 'wrong');
    // The teacher has no failures and gives the right password, so this wait can only come from
    // the address.
    const waiting = await from('203.0.113.5', 'teacher', demoPassword);
    expect([waiting.status, waiting.headers.get('Retry-After')]).toEqual([429, '5']);
    expect((await waiting.json()).message).toBe(
      'Many wrong passwords have come from your network. Try again in 5 seconds, or use another connection.',
    );
    expect((await from('203.0.113.6', 'teacher', demoPassword)).status).toBe(200);
  });
});

describe('the verification code', () => {
  const confirm = (challenge: string, code: string) => school.send('POST', '/auth/mfa', { challenge, code });

  it('stands between the password and the token', async () => {
    // This account has a code, so the right password brings a challenge in place of a token.
    const gate = (await login('admin')).data;
    expect(gate).toMatchObject({ mfa_required: true, user: { name: expect.any(String) } });
    expect(gate.access_token).toBeUndefined();
    expect((await confirm(gate.challenge, '000000')).message).toBe('The verification code was not accepted.');
    // As an authenticator shows it.
    expect((await confirm(gate.challenge, '246 810')).data.access_token).toEqual(expect.any(String));
    // The challenge was used up by the sign-in above, so the right code doesn't work with it a
    // second time.
    expect((await confirm(gate.challenge, '246810')).status).toBe(422);
  });

  it('can be tried five times, and for five minutes', async () => {
    const guessed = (await login('admin')).data.challenge;
    // Five wrong codes use up the challenge. The right one then gets the same message as a
    // challenge that is too old.
    for (let attempt = 0; attempt < 5; attempt += 1) await confirm(guessed, '000000');
    const expired = 'The verification challenge has expired. Sign in again.';
    expect((await confirm(guessed, '246810')).message).toBe(expired);

    // A new sign-in brings a new challenge with its own five tries, so only its age can end this
    // one.
    const late = (await login('admin')).data.challenge;
    school.server.clock.set('2026-10-06T09:11:00+08:00');
    expect((await confirm(late, '246810')).message).toBe(expired);
  });

  it('is slowed down over several sign-ins, too', async () => {
    // Each code gets a challenge of its own, so none of them comes near its five tries. Only the
    // failures counted for the account can slow this down.
    const enter = async (code: string) => confirm((await login('admin')).data.challenge, code);
    for (let attempt = 0; attempt < 6; attempt += 1) await enter('000000');
    expect((await enter('246810')).status).toBe(429);
    school.server.clock.set('2026-10-06T09:06:00+08:00');
    expect((await enter('246810')).status).toBe(200);
  });
});

it('asks at the first login for consent and a new password, and for nothing at the second', async () => {
  const { challenge, ...gate } = (await login('newteacher')).data;
  expect(gate).toMatchObject({ privacy_required: true, password_change_required: true });
  // The space at the end is part of the password. The last sign-ins check that it is kept and that
  // the password doesn't work without it.
  const password = 'bagong-1-salita ';
  const finish = (changes: Record<string, unknown>) =>
    school.send('POST', '/auth/first-login', {
      challenge,
      password,
      password_confirmation: password,
      accept_privacy: true,
      ...changes,
    });
  // The first lacks consent, the second is too short, and the third is good but differs from its
  // confirmation.
  const refused = [{ accept_privacy: false }, { password: 'short1' }, { password: 'another-1-word' }];
  // A new password is no guess, however many tries it takes.
  refused.push(...Array.from({ length: 5 }, () => ({ password: 'walang-bilang' })));
  // Eight refusals are more than the five tries of a challenge, and yet the same challenge must
  // finish the first login below.
  for (const changes of refused) expect((await finish(changes)).status).toBe(422);
  expect((await finish({})).data).toMatchObject({ access_token: expect.any(String) });
  // The password from before the change no longer works.
  expect((await login('newteacher')).status).toBe(422);
  expect((await login('newteacher', password.trim())).status).toBe(422);
  expect((await login('newteacher', password)).data.access_token).toEqual(expect.any(String));
});

/**
 * Sends everything that a first login needs, with the password confirmed correctly, so that only
 * the challenge and the password vary.
 */
const finishFirstLogin = (challenge: string, password: string) =>
  school.send('POST', '/auth/first-login', {
    challenge,
    password,
    password_confirmation: password,
    accept_privacy: true,
  });

it('finishes a first login once more when its reply was lost, for whoever knows the new password', async () => {
  const { challenge } = (await login('newteacher')).data;
  // A refusal brings no token, so undefined stands for every kind of refusal here.
  const finish = async (password: string) => (await finishFirstLogin(challenge, password)).data?.access_token;
  expect(await finish('sariling-salita-1')).toEqual(expect.any(String));
  // The first login is done by now, so the password is compared with the new one and no longer
  // taken as another new one.
  expect(await finish('another-1-word')).toBeUndefined();
  expect(await finish('sariling-salita-1')).toEqual(expect.any(String));
  // The two repeats above were tries one and two. Three more make five, and then even the right
  // password can't finish with this challenge.
  for (let guess = 3; guess <= 5; guess += 1) await finish('another-1-word');
  expect(await finish('sariling-salita-1')).toBeUndefined();
});

it('ends what a former password has begun when the office sets another', async () => {
  // The challenge is opened under the former password and kept until the office has set another.
  const { challenge } = (await login('newteacher')).data;
  const { id } =
    school.server.db.get<{ id: number }>("SELECT id FROM users WHERE username = 'newteacher'") ?? {};
  const temporary = 'pansamantala-2026';
  const asOffice = await school.signIn('superadmin');
  const reset = await asOffice('POST', `/tavrel/accounts/${id}/reset-password`, {
    password: temporary,
    password_confirmation: temporary,
  });
  expect(reset.status).toBe(200);
  // The person who knew only the former password must not be able to choose a new one over the
  // office's.
  expect((await finishFirstLogin(challenge, 'sariling-salita-1')).status).toBe(422);
  expect((await login('newteacher', temporary)).status).toBe(200);
});

it('gives an account the same key for its half-written texts with each sign-in and session, and nobody else', async () => {
  const byPassword = (await login('teacher')).data;
  const send = school.sendAs(byPassword.access_token);
  const key = byPassword.text_key;
  // The key is 64 characters long, and each way of signing in below must bring the same one for
  // the same account.
  expect(key).toMatch(/^\w{64}$/);
  expect((await send('GET', '/auth/session')).data.text_key).toBe(key);
  expect((await login('teacher')).data.text_key).toBe(key);

  const { challenge } = (await login('admin')).data;
  const byCode = (await school.send('POST', '/auth/mfa', { challenge, code: '246810' })).data.text_key;
  const first = (await login('newteacher')).data;
  // The key comes with the token, not with the gate before it.
  expect(first.text_key).toBeUndefined();
  const byFirstLogin = (await finishFirstLogin(first.challenge, 'sariling-salita-1')).data.text_key;
  // Three accounts by three ways of signing in give three different keys.
  expect(new Set([key, byCode, byFirstLogin]).size).toBe(3);

  // Devices keep this reply's record for a start without connection.
  expect(JSON.stringify((await send('GET', '/auth/me')).data)).not.toContain(key);
  expect(JSON.stringify(byPassword.user)).not.toContain(key);
});

it('switches between the work modes of an account, remembers the last one and refuses others', async () => {
  const send = await school.signIn('adviser');
  // The mode travels in a header with each request, so one token serves all modes of the account.
  const inMode = (mode: string, path: string) => send('GET', path, undefined, { 'X-Nimbra-Work-Mode': mode });
  expect((await send('GET', '/context')).data.tavrel.viewer_mode).toBe('staff');
  // Asking for the own record in a mode is what saves it, which the sign-in below then shows.
  expect((await inMode('parent', '/auth/me')).data.user).toMatchObject({
    active_work_mode: 'parent',
    role: 'parent',
  });
  const { tavrel } = (await inMode('parent', '/context')).data;
  expect(tavrel).toMatchObject({ viewer_mode: 'family', can_view_sf2: false });
  expect(tavrel.linked_student_count).toBeGreaterThan(0);
  expect((await login('adviser')).data.user.active_work_mode).toBe('parent');
  // The account has no such mode, so the header is refused and not quietly ignored.
  expect((await inMode('principal', '/auth/me')).status).toBe(403);
});

it('lets a new Google learner register, and then wait until the adviser approves', async () => {
  const credential = 'google-new';
  expect((await school.send('POST', '/auth/google', { credential: 'forged' })).status).toBe(422);
  const first = await school.send('POST', '/auth/google', { credential });
  expect(first.data).toMatchObject({ state: 'google_student_registration', email: newLearner.email });
  const adviser = await school.signIn('adviser');
  // The learner picks a section of this adviser, because the request must later appear in the
  // adviser's list.
  const [section_id] = (await adviser('GET', '/context')).data.tavrel.advisory_section_ids;
  const register = (accept_privacy: boolean) =>
    school.send('POST', '/auth/google/student', {
      ...first.data,
      lrn: '108299990001',
      sex: 'F',
      birthdate: '2013-05-04',
      school_id: 1,
      section_id,
      registration_type: 'new',
      accept_privacy,
    });
  expect((await register(false)).status).toBe(422);
  await register(true);
  // Sent again, since the reply was lost.
  const registered = await register(true);
  expect(registered.data).toMatchObject({
    text_key: expect.any(String),
    user: { access_state: 'pending_approval' },
  });
  const send = school.sendAs(registered.data.access_token);
  // While the request is undecided, the learner has a session but gets nothing of the school's
  // pages.
  expect((await send('GET', '/auth/session')).status).toBe(200);
  expect((await send('GET', '/context')).status).toBe(403);

  const { registration_requests } = (await adviser('GET', '/tavrel/accounts')).data;
  const own = registration_requests.filter(
    ({ username }: { username: string }) => username === '108299990001',
  );
  // Matching a list also checks its length, so the form that was sent twice has made one request
  // only.
  expect(own).toMatchObject([{ sso_provider: 'google', request_data: { google_email: newLearner.email } }]);
  const decision = { decision: 'approved', review_note: null };
  expect((await adviser('POST', `/tavrel/accounts/registrations/${own[0].id}`, decision)).status).toBe(200);
  // The token from before the approval is enough: the learner needn't sign in again.
  expect((await send('GET', '/context')).data.tavrel.viewer_mode).toBe('student');
});
