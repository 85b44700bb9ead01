/*
 * Checks the certificates through the API of a test school: who is listed and eligible, who may
 * issue and revoke, what a certificate keeps, and what its verification tells to whom. Each test
 * opens its own school and signs in the adviser, then often changes the database or the clock
 * directly and asks again. The dates rest on the school's clock, which starts in the morning of 6
 * October 2026, when the first term is over and the second is under way.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import type { AttendanceAwardRow, HonorsCandidateRow } from '../../src/forms/certificates/records.ts';
import { demoPassword, openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
/**
 * The helpers below name this as a default value. It is read at each call, so they use the adviser
 * of the running test.
 */
let asAdviser: Send;
const certificates = '/tavrel/certificates';

beforeEach(async () => {
  school = openTestSchool();
  asAdviser = await school.signIn('adviser');
});
afterEach(() => school.server.close());

const attendance = async (term = 1, send = asAdviser) =>
  (await send('GET', `${certificates}/attendance?term=${term}`)).data;
const honors = async (period = 1, also = '', send = asAdviser) =>
  (await send('GET', `${certificates}/honors?period=${period}${also}`)).data;
/**
 * A row with a revoked certificate is passed over too, since it still shows that certificate. The
 * error makes a lack of suitable learners fail here and not in a later, puzzling expectation.
 */
const waiting = (items: (AttendanceAwardRow | HonorsCandidateRow)[]) => {
  const row = items.find(({ eligible, certificate }) => eligible && !certificate);
  if (!row) throw new Error('Nobody waits for a certificate.');
  return row;
};
/**
 * Both kinds take the same body, in which `period` is the number of the term.
 */
const issue = (kind: string, row: { id: number; section_id: number }, period = 1, send = asAdviser) =>
  send('POST', `${certificates}/${kind}/issue`, { student_id: row.id, section_id: row.section_id, period });

describe('attendance certificates', () => {
  // School Form 2 serves as a second opinion: it is asked month by month, while the register
  // judges the whole term at once.
  it('finds eligible just those whose School Form 2 has no absence and no gap in any month', async () => {
    const { items, sections, as_of_date } = await attendance();
    const faulty = new Set<number>();
    // The term ends within September, so the path names the term besides the month.
    for (const month of ['2026-06', '2026-07', '2026-08', '2026-09']) {
      const path = `/tavrel/attendance/sf2?section_id=${sections[0].id}&month=${month}&term=1`;
      for (const { id, absent, incomplete_days } of (await asAdviser('GET', path)).data.students) {
        if (absent > 0 || incomplete_days.length > 0) faulty.add(id);
      }
    }
    // The term is over, so its own end counts, a Sunday, and not the last finished day.
    expect(as_of_date).toBe('2026-09-13');
    const found = items.map(({ id, eligible }: AttendanceAwardRow) => [id, eligible]);
    // Every row is compared, so a learner wrongly refused shows up just like one wrongly accepted.
    expect(found).toEqual(items.map(({ id }: AttendanceAwardRow) => [id, !faulty.has(id)]));
    // Were all learners faulty, the comparison above would hold without a single eligible one.
    expect(faulty.size).toBeLessThan(items.length);
  });

  it('names the track of a section, its own or that of its strand, as the other papers do', async () => {
    const asPrincipal = await school.signIn('principal');
    // Section 19 now has a track of its own, which goes before that of a strand; section 20 is
    // left as it was.
    school.server.db.run('UPDATE sections SET track_id = 2 WHERE id = 19');
    const { items } = await attendance(1, asPrincipal);
    for (const [section, track] of [
      [19, 'Technical-Vocational-Livelihood'],
      [20, 'Academic'],
    ] as const) {
      const row = items.find(({ section_id }: AttendanceAwardRow) => section_id === section);
      const card = `/tavrel/reports/sf9?section_id=${section}&student_id=${row.id}`;
      const books = `/library/reports/sf3?section_id=${section}&term=1`;
      // The certificate register, the report card and the book report must agree on the name.
      expect([
        row.track_name,
        (await asPrincipal('GET', card)).data.section.track_name,
        (await asPrincipal('GET', books)).data.section.track,
      ]).toEqual([track, track, track]);
    }
  });

  it.each([
    [
      'is absent for a day',
      "UPDATE attendance_marks SET status = 'absent' WHERE date = :day AND learner_id = :id",
    ],
    ['has a period without a mark', 'DELETE FROM attendance_marks WHERE id = :mark'],
    ['has a mark that was taken back', 'UPDATE attendance_marks SET status = NULL WHERE id = :mark'],
  ])('no longer finds eligible who %s', async (_, change) => {
    const row = waiting((await attendance()).items);
    // One period of the day is enough for the two cases that change a single mark; the absence
    // changes all marks of that day.
    const mark = school.server.db.get<{ id: number }>(
      "SELECT id FROM attendance_marks WHERE learner_id = ? AND date = '2026-07-01'",
      [row.id],
    );
    const values = { mark: mark?.id ?? 0, day: '2026-07-01', id: row.id };
    // Each statement gets just the values that it names: the first `:day` and `:id`, the others
    // `:mark`.
    const used = Object.entries(values).filter(([name]) => change.includes(`:${name}`));
    school.server.db.run(change, Object.fromEntries(used));
    const items: AttendanceAwardRow[] = (await attendance()).items;
    expect(items.find(({ id }) => id === row.id)?.eligible).toBe(false);
    // Issuing is refused as well, though the row in hand still says that the learner is eligible.
    expect((await issue('attendance', row)).status).toBe(422);
  });

  it('waits for the marks of a day until its classes are over', async () => {
    // In the morning of 6 October the classes of the day are still to come, so the 5th is the last
    // day that counts.
    expect((await attendance(2)).as_of_date).toBe('2026-10-05');
    // By half past six in the evening the last class of the day is over.
    school.server.clock.set('2026-10-06T18:30:00+08:00');
    expect((await attendance(2)).as_of_date).toBe('2026-10-06');
    // A term that is still to come doesn't end before it begins.
    expect(await attendance(3)).toMatchObject({ start_date: '2026-12-28', as_of_date: '2026-12-28' });
  });

  it('issues one valid certificate, which keeps what it said, and another only after it was revoked', async () => {
    const row = waiting((await attendance()).items);
    const certificateOf = async () =>
      (await attendance()).items.find(({ id }: AttendanceAwardRow) => id === row.id).certificate;
    // Each press sends the same key, like a button that is pressed twice.
    const press = () =>
      issue('attendance', row, 1, (method, path, body) =>
        asAdviser(method, path, body, { 'Idempotency-Key': 'press-1' }),
      );
    // The second press succeeds without making a second certificate. The next request has no such
    // key and is refused.
    expect([(await press()).status, (await press()).status]).toEqual([200, 200]);
    expect((await issue('attendance', row)).message).toContain('already has a valid certificate');
    // The name changes after the issue, so the snapshot must still show the old one.
    school.server.db.run("UPDATE learners SET lastname = 'Changed' WHERE id = ?", [row.id]);
    const first = await certificateOf();
    // The time carries the offset of the school, and the link the host that was asked.
    expect(first).toMatchObject({
      status: 'issued',
      issued_at: expect.stringMatching(/^2026-10-06T09:0\d:\d\d\+08:00$/),
      verification_url: `http://school.test/certificates/verify/${first.serial_number}`,
      snapshot: { lastname: row.lastname, term: 1, document_context: { school_year: '2026-2027' } },
    });

    const revoke = (reason: string) =>
      asAdviser('POST', `${certificates}/attendance/${first.id}/revoke`, { reason });
    // A reason of nothing but spaces counts as none.
    expect((await revoke('  ')).status).toBe(422);
    expect((await revoke('Wrong name')).status).toBe(200);
    // What is revoked can't be revoked again.
    expect((await revoke('Wrong name')).status).toBe(422);
    // The revoked certificate stays in the row until a new one takes its place.
    expect(await certificateOf()).toMatchObject({ id: first.id, status: 'revoked' });
    // The old key can't bring back the revoked certificate, nor make a new one; it takes a request
    // of its own.
    expect((await press()).status).toBe(409);
    expect((await issue('attendance', row)).status).toBe(200);
    expect((await certificateOf()).serial_number).not.toBe(first.serial_number);
  });

  it('tells the school, not the family, of an absence within the days of a certificate, and of no other gap', async () => {
    const { db, clock } = school.server;
    const row = waiting((await attendance(2)).items);
    // Issued in the morning of 6 October, this certificate covers the days up to the 5th.
    await issue('attendance', row, 2);
    // Changes all marks of the learner on that day, not just one period.
    const mark = (change: string, date: string) =>
      db.run(`${change} WHERE learner_id = ? AND date = ?`, [row.id, date]);
    const shown = async (send = asAdviser): Promise<AttendanceAwardRow> =>
      (await attendance(2, send)).items.find(({ id }: AttendanceAwardRow) => id === row.id);
    // This gap lies within the days of the certificate. It ends the eligibility but proves no
    // absence.
    mark('DELETE FROM attendance_marks', '2026-09-21');
    // The last day of the certificate was the one before.
    clock.set('2026-10-06T18:30:00+08:00');
    mark("UPDATE attendance_marks SET status = 'absent'", '2026-10-06');
    // Neither the gap nor the absence after the last day of the certificate refutes it, though
    // both cost eligibility.
    expect(await shown()).toMatchObject({ eligible: false, certificate: { status: 'issued' } });
    expect(await shown()).not.toHaveProperty('is_refuted');
    // This absence falls within the days of the certificate.
    mark("UPDATE attendance_marks SET status = 'absent'", '2026-09-22');
    // The note changes nothing about the certificate itself, which stays issued until somebody
    // revokes it.
    expect(await shown()).toMatchObject({ is_refuted: true, certificate: { status: 'issued' } });
    // Ties the learner's account to this child, so that the family side is asked about the very
    // row that the adviser sees as refuted.
    db.run("UPDATE users SET student_id = ? WHERE username = 'learner'", [row.id]);
    const own = await shown(await school.signIn('learner'));
    expect(own).toMatchObject({ certificate: { status: 'issued' } });
    expect(own).not.toHaveProperty('is_refuted');
  });

  it('keeps the certificate of a learner who has left, for the school and the family', async () => {
    const child = waiting((await attendance()).items);
    const { db } = school.server;
    // The parent may be linked to this child already, hence the `OR IGNORE`.
    db.run(
      `INSERT OR IGNORE INTO family_links (parent_id, learner_id, relationship)
       SELECT parent_id, ?, 'mother' FROM users WHERE username = 'parent'`,
      [child.id],
    );
    const asParent = await school.signIn('parent');
    const count = async () => (await asParent('GET', '/context')).data.tavrel.certificate_count;
    // Taken once the child is linked, so that the later counts differ by this certificate alone.
    const before = await count();
    expect((await issue('attendance', child)).status).toBe(200);
    expect(await count()).toBe(before + 1);
    const news = async () => (await asParent('GET', '/notifications')).data.items[0];
    expect(await news()).toMatchObject({ link: '/certificates/attendance?term=1&opens_year=2' });

    // The child leaves in the second term, after the first was completed.
    db.run(
      "UPDATE enrollments SET exit_type = 'transferred_out', exit_date = '2026-10-01' WHERE learner_id = ? AND is_active = 1",
      [child.id],
    );
    const found = async (send: Send, term = 1) =>
      (await attendance(term, send)).items.find(({ id }: AttendanceAwardRow) => id === child.id);
    const kept = await found(asParent);
    expect(kept.certificate).toMatchObject({ status: 'issued' });
    // The second term is still running, so it lists present learners and holders of its own
    // certificates; this one belongs to the first.
    expect(await found(asAdviser, 2)).toBeUndefined();
    const path = `${certificates}/attendance/${kept.certificate.id}/revoke`;
    // The adviser can still revoke it, because the child stays listed in the first term.
    expect((await asAdviser('POST', path, { reason: 'Misprint' })).status).toBe(200);
    expect((await news()).title).toContain('no longer valid');
    // A revoked certificate no longer counts for the family.
    expect(await count()).toBe(before);
  });

  it.each(['honors', 'attendance'])(
    'gives who has left since what they earned in a past term (%s)',
    async (kind) => {
      // The attendance register reads `term` and the honours register `period`, so the path gives
      // both.
      const rowsOf = async (term: number): Promise<(AttendanceAwardRow & HonorsCandidateRow)[]> =>
        (await asAdviser('GET', `${certificates}/${kind}?term=${term}&period=${term}`)).data.items;
      const earned = waiting(await rowsOf(1));
      // It doesn't touch `is_active`, so a second call finds the same enrolment and moves its last
      // day.
      const leave = (day: string) =>
        school.server.db.run(
          "UPDATE enrollments SET exit_type = 'transferred_out', exit_date = ? WHERE learner_id = ? AND is_active = 1",
          [day, earned.id],
        );
      const isListed = async (term: number) => (await rowsOf(term)).some(({ id }) => id === earned.id);
      // A week before the last class day, so the learner didn't complete the first term.
      leave('2026-09-04');
      expect([await isListed(1), await isListed(2)]).toEqual([false, false]);
      // The last class day: the term ends with the weekend.
      leave('2026-09-11');
      // The last day is compared with the last class day, 11 September, and not with the end of
      // the term on the 13th.
      expect([await isListed(1), await isListed(2)]).toEqual([true, false]);
      const { status, data } = await issue(kind, earned);
      expect(status).toBe(200);
      // The last day was a slip, so the certificate is taken back for good.
      leave('2026-09-04');
      // The early last day alone would drop the learner, but the valid certificate keeps the row,
      // as it must be within reach to be revoked.
      expect(await isListed(1)).toBe(true);
      await asAdviser('POST', `${certificates}/${kind}/${data.id}/revoke`, { reason: 'Left before' });
      expect(await isListed(1)).toBe(false);
      // Without the certificate the learner is no longer listed, so there is no row to issue from.
      expect((await issue(kind, earned)).status).toBe(422);
    },
  );

  it('shows learners and families their own rows, and subject teachers their own development', async () => {
    const own = async (who: string) => attendance(1, await school.signIn(who));
    expect((await own('learner')).items).toHaveLength(1);
    // One row for each child, whatever else is in the children's sections.
    expect((await own('parent')).items).toHaveLength(3);
    expect(await own('parent')).toMatchObject({ manager_view: false, can_issue: false, sections: [] });
    // Subject teachers get an empty list in another mode, not a refusal.
    expect(await own('teacher')).toMatchObject({ certificate_mode: 'lac', items: [] });
    // The registrar may read the honours register but not this one.
    expect((await (await school.signIn('registrar'))('GET', `${certificates}/attendance`)).status).toBe(403);
  });

  it.each(['attendance', 'honors'])(
    'lets only the own adviser and the school head issue and revoke (%s)',
    async (kind) => {
      const asPrincipal = await school.signIn('principal');
      // The principal's list spans the sections of the school, so it has rows outside the
      // adviser's class.
      const { items } = (await asPrincipal('GET', `${certificates}/${kind}?term=1&period=1`)).data;
      const { data } = await asAdviser('GET', '/context');
      const [own] = data.tavrel.advisory_section_ids;
      const elsewhere = items.find(({ section_id }: HonorsCandidateRow) => section_id !== own);
      // For the adviser, a foreign section is not found rather than forbidden, as it is looked up
      // among the adviser's own.
      expect((await issue(kind, elsewhere)).status).toBe(404);
      const held = items.find((row: HonorsCandidateRow) => row.certificate?.status === 'issued');
      const revoke = async (who: string) =>
        (await school.signIn(who))('POST', `${certificates}/${kind}/${held.certificate.id}/revoke`, {
          reason: 'x',
        });
      for (const who of ['teacher', 'learner', 'parent', 'registrar']) {
        // The second argument of `expect` names the account in the message when the loop fails.
        expect((await issue(kind, waiting(items), 1, await school.signIn(who))).status, who).toBe(403);
        expect((await revoke(who)).status, who).toBe(403);
      }
      // Comes last, because the attempts before it need a certificate that is still in force.
      expect((await revoke('principal')).status).toBe(200);
    },
  );
});

describe('honours certificates', () => {
  it('computes the results from the finalized grades of the class record', async () => {
    const { items } = await honors();
    // The reply wraps the list of loads in a `data` of its own.
    const { data: loads } = (await asAdviser('GET', '/tavrel/loads')).data;
    const first: HonorsCandidateRow = items[0];
    const grades: number[] = [];
    for (const load of loads) {
      // Just the subjects that this class has in the first term go into the result.
      if (load.section_id !== first.section_id || load.period !== 1) continue;
      const { data } = await asAdviser('GET', `/tavrel/class-records/${load.id}?period=1`);
      grades.push(data.students.find(({ id }: { id: number }) => id === first.id).term_grades[1]);
    }
    // The average is rounded to a whole number: 88, 91 and 93 make 90.67 and so 91.
    expect(first).toMatchObject({
      completed: grades.length,
      required: grades.length,
      minimum_grade: Math.min(...grades),
      average_grade: Math.round(grades.reduce((sum, grade) => sum + grade) / grades.length),
    });
  });

  it('tells learners no grades before they may see them', async () => {
    const asLearner = await school.signIn('learner');
    expect((await honors(1, '', asLearner)).items).toHaveLength(1);
    // With these photos gone, the register is refused as a whole and not merely emptied.
    school.server.db.run("DELETE FROM photos WHERE owner_type IN ('student', 'school_photo')");
    expect((await asLearner('GET', `${certificates}/honors?period=1`)).status).toBe(403);
  });

  it('are read by the registrar, who issues none', async () => {
    const register = await honors(1, '', await school.signIn('registrar'));
    expect(register.can_issue).toBe(false);
    // The registrar sees the rows of all eleven sections, not of a single class.
    expect(new Set(register.items.map(({ section_id }: HonorsCandidateRow) => section_id)).size).toBe(11);
  });

  it('follows the threshold of the school', async () => {
    const eligible = async () => (await honors()).summary.eligible;
    const before = await eligible();
    // A threshold of 85 is lower than the one that applied before, so more learners reach it.
    school.server.db.run('INSERT INTO award_settings (school_id, honors_threshold) VALUES (1, 85)');
    expect(await eligible()).toBeGreaterThan(before);
  });

  it('counts a subject only once its grades are final', async () => {
    const row = waiting((await honors()).items);
    // Takes back the final grades of one subject of the class and leaves the grades themselves
    // alone.
    school.server.db.run(
      `DELETE FROM finalized_terms WHERE load_id = (SELECT MIN(id) FROM teaching_loads WHERE section_id = ?)`,
      [row.section_id],
    );
    const changed = (await honors()).items.find(({ id }: HonorsCandidateRow) => id === row.id);
    // The subject is still required, so one is now missing and the learner is no longer eligible.
    expect(changed).toMatchObject({ complete: false, eligible: false, completed: changed.required - 1 });
  });

  // Homeroom is put into the first term, so only its having no grades can keep it out. The other
  // subject would count if its term didn't matter.
  it.each([
    ['homeroom, which has no grades', 'Homeroom', 1],
    ['a subject of the second term', 'Robotics', 2],
  ])('waits for no grade in %s', async (_, name, term) => {
    const before = await honors();
    const { section_id } = waiting(before.items);
    const { db } = school.server;
    const subject = db.run(
      `INSERT INTO subjects (school_id, code, name, curriculum, category, subject_type)
       VALUES (1, 'NEW', ?, 'matatag', 'core', 'core')`,
      [name],
    ).id;
    db.run(
      `INSERT INTO schedule_entries (section_id, subject_id, teacher_id, term, day, time_start, time_end)
       VALUES (?, ?, 3, ?, 'Friday', '16:00', '17:00')`,
      [section_id, subject, term],
    );
    // The rows are compared whole, so the number of required subjects may not rise either.
    expect((await honors()).items).toEqual(before.items);
  });

  it('issues nothing before the term has ended', async () => {
    const row = waiting((await honors()).items);
    // Back to the last day of the term, which still belongs to it. The row was picked before,
    // while the term was over.
    school.server.clock.set('2026-09-13T12:00:00+08:00');
    expect(await honors()).toMatchObject({
      term_ended: false,
      can_issue: false,
      official_eligibility_date: '2026-09-14',
    });
    expect((await issue('honors', row)).status).toBe(422);
    // The day after the end is the first on which a certificate can be issued.
    school.server.clock.set('2026-09-14T12:00:00+08:00');
    expect((await issue('honors', row)).status).toBe(200);
  });

  it('keeps all sections in the reply when one is asked for', async () => {
    const asPrincipal = await school.signIn('principal');
    const all = await honors(1, '', asPrincipal);
    const [section] = all.sections;
    const one = await honors(1, `&section_id=${section.id}`, asPrincipal);
    // The choice narrows the rows but not the list of sections to choose from.
    expect(one.sections).toEqual(all.sections);
    expect(new Set(one.items.map((row: HonorsCandidateRow) => row.section_id))).toEqual(
      new Set([section.id]),
    );
  });
});

describe('verification', () => {
  // The headers are the same in both cases; only the address of the connection differs.
  it.each([
    [
      'lets a web server on this machine name the address of the links',
      '127.0.0.1',
      'https://records.school.example',
    ],
    ['does not let a stranger name it', '203.0.113.7', 'http://school.test'],
  ])('%s', async (_, remoteAddress, site) => {
    // The sign-in is done by hand, because the token is needed for a request built below with
    // headers and a connection of its own.
    const { data } = await school.send('POST', '/auth/login', {
      identifier: 'adviser',
      password: demoPassword,
    });
    const headers = {
      Authorization: `Bearer ${data.access_token}`,
      'X-Forwarded-Proto': 'https',
      'X-Forwarded-Host': 'records.school.example',
    };
    const request = new Request(`http://school.test/api/v1${certificates}/attendance?term=1`, { headers });
    // The address of the caller comes from the socket and not from a header, so it is passed in
    // here.
    const reply = await school.server.fetch(request, { incoming: { socket: { remoteAddress } } });
    const { items } = ((await reply.json()) as { data: { items: AttendanceAwardRow[] } }).data;
    const held = items.find(({ certificate }) => certificate)?.certificate;
    expect(held?.verification_url).toBe(`${site}/certificates/verify/${held?.serial_number}`);
  });

  const serials = (table: string, where = 'true') =>
    school.server.db
      .all<{ serial_number: string }>(`SELECT serial_number FROM ${table} WHERE ${where} ORDER BY id`)
      .map(({ serial_number }) => serial_number);

  it('shows a certificate of a learner only to who may verify', async () => {
    // Relies on the order by `id`: the first certificate on record is in force and the second is
    // revoked.
    const [issued, revoked] = serials('certificates');
    const path = `/certificates/verify/${issued}`;
    // Without an account the answer is 401. The public route doesn't know the number either, as it
    // looks among LAC certificates only.
    expect((await school.send('GET', path)).status).toBe(401);
    expect((await school.send('GET', `/certificates/lac/verify/${issued}`)).status).toBe(404);
    for (const who of ['teacher', 'learner', 'parent']) {
      expect((await (await school.signIn(who))('GET', path)).status, who).toBe(403);
    }
    // The number may be typed in small letters, since it is put into capitals before the search.
    expect((await asAdviser('GET', path.toLowerCase())).data).toMatchObject({
      type: 'attendance',
      status: 'issued',
      period: 1,
      coverage_start: expect.stringContaining('2026-06-'),
      coverage_end: '2026-09-13',
    });
    // A revoked certificate is still found, and says when and why it was revoked.
    expect((await asAdviser('GET', `/certificates/verify/${revoked}`)).data).toMatchObject({
      status: 'revoked',
      revoked_at: expect.stringContaining('+08:00'),
      revocation_reason: expect.stringContaining('corrected'),
    });
    expect((await asAdviser('GET', '/certificates/verify/ATT-2026-XXXXXXXX')).message).toContain('on record');
  });

  it('says of a certificate of faculty development, to anyone, just what it says itself', async () => {
    const [participant = ''] = serials('lac_certificates', 'session_id = 0 AND event_id = 12 AND approved');
    expect(participant).toMatch(/^LAC-/);
    // Sent without signing in, and in small letters.
    const { data } = await school.send('GET', `/certificates/lac/verify/${participant.toLowerCase()}`);
    // Compared whole, so a further detail about the teacher would make this fail. The time of
    // issue is midnight of the day on the paper.
    expect(data).toEqual({
      type: 'lac_participation',
      status: 'issued',
      serial_number: participant,
      issued_at: '2026-09-25T00:00:00+08:00',
      revoked_at: null,
      revocation_reason: null,
      verification_url: `http://school.test/certificates/lac/verify/${participant}`,
      learner_name: 'Jose Rafael I. Santiago',
      position: 'Teacher II',
      designation: 'Subject Teacher',
      profile_photo_data_url: null,
      school_name: 'Maliwanag National High School',
      school_year: '2026-2027',
      period: null,
      event_title: 'LAC Series on Assessment for Learning',
      citation: expect.stringContaining('**Feedback That Learners Can Use**'),
      completion_code: '12-111',
      total_sessions: 3,
      completed_sessions: 3,
    });
    const [revoked] = serials('lac_certificates', 'session_id > 0 AND revoked_at IS NOT NULL');
    // Revoked ones stay open to everyone too, so that a paper still in hand can be recognised as
    // no longer valid.
    expect((await school.send('GET', `/certificates/lac/verify/${revoked}`)).data).toMatchObject({
      type: 'lac_facilitator',
      status: 'revoked',
    });
    // Until it is approved, a certificate has no time of issue and is answered as not found,
    // though its number exists.
    const [pending] = serials('lac_certificates', 'issued_at IS NULL');
    expect((await school.send('GET', `/certificates/lac/verify/${pending}`)).status).toBe(404);
  });
});
