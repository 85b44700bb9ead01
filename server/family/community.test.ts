/*
 * Exercises the parents' association pages: calling, changing and archiving meetings, taking
 * attendance, and seating officers. Each test opens its own school, signs in several roles and
 * compares what they see of the same meeting. `call` and `sheetOf` do the common steps; the rest
 * is sent as a client would send it, or set in the database where the endpoints refuse such a
 * state. Several tests depend on the order of requests against the clock, so their steps can't be
 * rearranged.
 */
import { expect, it } from 'vitest';
import type { PtaAttendanceSheet, PtaMeeting, PtaWorkspace } from '../../src/family/community/records.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

/**
 * The usual meeting day. Attendance for it is taken without moving the clock, while a meeting on 9
 * October is still too early.
 */
const today = '2026-10-06';

function meetingForm(fields: Record<string, string | File>): FormData {
  const form = new FormData();
  const usual = { type: 'gpta', title: 'Assembly', meeting_date: today };
  // The given fields win over the usual ones, so `{ title: 'Moved' }` changes the title and leaves
  // type and date.
  for (const [name, value] of Object.entries({ ...usual, ...fields })) form.append(name, value);
  return form;
}
/**
 * Doesn't check the status, so a refused meeting shows up only later, when its id is used.
 */
const call = async (send: Send, fields: Record<string, string | File> = {}) =>
  (await send('POST', '/community/pta', meetingForm(fields))).data as PtaMeeting;
const sheetOf = async (send: Send, { id }: PtaMeeting) =>
  (await send('GET', `/community/pta/${id}/attendance`)).data as PtaAttendanceSheet;

it('keeps a meeting’s agenda file when its texts are changed, and its record when it is archived', async () => {
  const school = openTestSchool();
  const send = await school.signIn('principal');
  const meeting = await call(send, {
    agenda_attachment: new File(['%PDF-1.4 agenda'], 'agenda.pdf'),
  });
  // The form carries no file, which leaves the stored one in place.
  const changed = await send('POST', `/community/pta/${meeting.id}`, meetingForm({ title: 'Moved' }));
  expect(changed.data).toMatchObject({ title: 'Moved', agenda_attachment_name: 'agenda.pdf' });
  const oldOffice = new Uint8Array([0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1]);
  // Content and name both count: HTML is refused as a PDF, and the same bytes are refused as .msi
  // but taken as .DOC, in capitals too.
  for (const [file, status] of [
    [new File(['<html>'], 'a.pdf'), 422],
    [new File([oldOffice], 'setup.msi'), 422],
    [new File([oldOffice], 'Agenda.DOC'), 200],
  ] as const) {
    const sent = await send('POST', '/community/pta', meetingForm({ agenda_attachment: file }));
    expect(sent.status).toBe(status);
  }

  // An adviser calls meetings of the own class, and leaves those of the school alone.
  const adviser = await school.signIn('adviser');
  // The adviser has to name a section, where the principal could leave it out.
  expect((await adviser('POST', '/community/pta', meetingForm({}))).errors).toHaveProperty('section_id');
  expect((await adviser('DELETE', `/community/pta/${meeting.id}`)).status).toBe(403);
  expect((await send('DELETE', `/community/pta/${meeting.id}`)).status).toBe(200);
  const { records } = (await send('GET', '/community/pta')).data as PtaWorkspace;
  expect(records.some(({ id }) => id === meeting.id)).toBe(false);
  school.server.close();
});

it('calls no meeting for the night, and changes one that is on record there', async () => {
  const school = openTestSchool();
  const send = await school.signIn('principal');
  const night = { meeting_time: '02:30' };
  expect((await send('POST', '/community/pta', meetingForm(night))).errors).toHaveProperty('meeting_time');
  const { id } = await call(send, { meeting_time: '14:30' });
  // Written directly, because the endpoint has just refused this time for a new meeting.
  school.server.db.run("UPDATE pta_meetings SET time = '02:30' WHERE id = ?", [id]);
  // Sends the night time again unchanged, as a form does, and changes the venue alone.
  const moved = await send('POST', `/community/pta/${id}`, meetingForm({ ...night, venue: 'Gymnasium' }));
  expect(moved.data).toMatchObject({ venue: 'Gymnasium' });
  school.server.close();
});

it('takes no meeting or campaign into a school year in which nobody looks for its day', async () => {
  const school = openTestSchool();
  const send = await school.signIn('principal');
  const former = school.server.db.get<{ id: number }>('SELECT id FROM school_years WHERE is_current = 0');
  const path = `/community/pta?school_year_id=${former?.id}`;
  // Today lies outside the former year. The same form with a day one year earlier is taken.
  expect((await send('POST', path, meetingForm({}))).errors).toHaveProperty('meeting_date');
  expect((await send('POST', path, meetingForm({ meeting_date: '2025-10-06' }))).status).toBe(200);
  const campaign = { title: 'Repairs', start_date: today, end_date: today, status: 'active' };
  // The path becomes `/community/brigada` with the former year still in its query.
  const added = await send('POST', path.replace('pta', 'brigada'), campaign);
  expect(added.errors).toHaveProperty('start_date');
  school.server.close();
});

it('gives each reader the families that they may know, and learners none', async () => {
  const school = openTestSchool();
  const office = await school.signIn('principal');
  const meeting = await call(office);
  const whole = await sheetOf(office, meeting);
  const sections = (sheet: PtaAttendanceSheet) =>
    new Set(sheet.participants.map(({ section_id }) => section_id));
  expect(sections(whole).size).toBeGreaterThan(3);
  expect(sections(await sheetOf(await school.signIn('adviser'), meeting)).size).toBe(1);
  // Gets the figures without the families behind them.
  expect(await sheetOf(await school.signIn('librarian'), meeting)).toMatchObject({
    participants: [],
    summary: whole.summary,
  });
  const learner = await sheetOf(await school.signIn('learner'), meeting);
  expect(learner).toMatchObject({ participants: [], is_student_viewer: true, can_take_attendance: false });
  expect(learner.summary).toEqual(whole.summary);

  const parent = await school.signIn('parent');
  const own = await sheetOf(parent, meeting);
  const children = new Set(own.participants.map(({ student_id }) => student_id));
  expect(children.size).toBe(3);
  // With the other parent, who may be the one who comes.
  expect(own.participants).toEqual(whole.participants.filter(({ student_id }) => children.has(student_id)));
  // Somebody with a parent on record whose child isn't among this parent's own, so that the entry
  // is complete and just not theirs to make.
  const stranger = whole.participants.find(
    ({ student_id, parent_id }) =>
      parent_id && !own.participants.some((one) => one.student_id === student_id),
  );
  const path = `/community/pta/${meeting.id}/attendance`;
  const entry = (of: typeof stranger) => ({ ...of, status: 'present' });
  const sent = await parent('PUT', path, { entries: [entry(stranger), entry(own.participants[0])] });
  // One entry that isn't allowed doesn't sink the others; it is named by its learner.
  expect(sent.data).toEqual({ stored: 1, refused: [stranger?.student_id] });
  // The refused entry has left no trace in the figures.
  expect((await sheetOf(office, meeting)).summary.Attended).toBe(1);

  const later = await call(office, { meeting_date: '2026-10-09' });
  const early = await parent('PUT', `/community/pta/${later.id}/attendance`, {
    entries: [entry(own.participants[0])],
  });
  expect(early.status).toBe(422);
  school.server.close();
});

it('keeps the newest word on who came, in whatever order the devices are heard', async () => {
  const school = openTestSchool();
  const send = await school.signIn('adviser');
  const meeting = await call(await school.signIn('principal'));
  const sheet = await sheetOf(send, meeting);
  // Keeps the rows of learners who have more than one parent on the sheet.
  const family = sheet.participants.filter(
    ({ student_id }, _, all) => all.filter((one) => one.student_id === student_id).length > 1,
  );
  // Simply the first two of those rows; nothing here checks which is the mother.
  const [mother, father] = family as [(typeof family)[0], (typeof family)[0]];
  // Each message speaks for both parents: the chosen one came, the other is cleared, both as of
  // the same minute.
  const came = (minute: string, chosen: typeof mother) => ({
    entries: [mother, father].map((one) => ({
      student_id: one?.student_id,
      parent_id: one?.parent_id,
      status: one === chosen ? 'present' : null,
      recorded_at: `${today}T01:${minute}:00.000Z`,
    })),
  });
  const path = `/community/pta/${meeting.id}/attendance`;
  await send('PUT', path, came('04', father));
  // Sent second but recorded two minutes earlier, so it must not displace the father.
  await send('PUT', path, came('02', mother));
  const after = (await sheetOf(send, meeting)).participants.filter((one) => one.attendance_status);
  expect(after.map(({ parent_id }) => parent_id)).toEqual([father?.parent_id]);

  // Archived before the phone at the door had a signal again.
  const former = await call(await school.signIn('principal'));
  // Fixes the moment of archiving at 02:00, against which the two late messages are measured.
  school.server.clock.set(`${today}T02:00:00.000Z`);
  await (await school.signIn('principal'))('DELETE', `/community/pta/${former.id}`);
  const sendLate = (at: string) =>
    send('PUT', `/community/pta/${former.id}/attendance`, came('30', mother), {
      'X-Offline-Recorded-At': at,
    });
  // Recorded at 01:30, half an hour before the archiving, so it is still taken. The next one bears
  // the very moment of archiving and finds no meeting. Both entries count as stored, the cleared
  // one too.
  expect((await sendLate(`${today}T01:30:00.000Z`)).data).toEqual({ stored: 2, refused: [] });
  expect((await sendLate(`${today}T02:00:00.000Z`)).status).toBe(404);

  // The relationship `other` needs a description beside it.
  const walkIn = { attendee_name: 'Lola Remedios', relationship: 'other', student_id: mother?.student_id };
  expect((await send('POST', `${path}/manual`, walkIn)).errors).toHaveProperty('relationship_other');

  // Who came stays on the sheet when the learner leaves the school, and everyone is told the same figures.
  const alone = sheet.participants.find(({ student_id }) => student_id !== mother?.student_id);
  const grandmother = { ...walkIn, relationship: 'grandmother', student_id: alone?.student_id };
  expect((await send('POST', `${path}/manual`, grandmother)).status).toBe(200);
  // Entered anew, since the reply was lost.
  expect((await send('POST', `${path}/manual`, { ...grandmother, notes: 'By jeepney' })).status).toBe(200);
  school.server.db.run(
    "UPDATE enrollments SET exit_type = 'transferred_out', exit_date = '2026-10-06' WHERE learner_id = ?",
    [Number(alone?.student_id)],
  );
  const left = await sheetOf(send, meeting);
  // The list has to hold exactly one entry, so the second sending has updated the first instead of
  // adding to it.
  expect(left.manual_attendees).toMatchObject([{ attendee_name: 'Lola Remedios', notes: 'By jeepney' }]);
  const office = await sheetOf(await school.signIn('principal'), meeting);
  expect((await sheetOf(await school.signIn('learner'), meeting)).summary).toEqual(office.summary);
  school.server.close();
});

it('counts nobody who was recorded before the day to which the meeting was put off', async () => {
  const school = openTestSchool();
  const [office, parent] = [await school.signIn('principal'), await school.signIn('parent')];
  const meeting = await call(office);
  const path = `/community/pta/${meeting.id}/attendance`;
  const [mother] = (await sheetOf(parent, meeting)).participants;
  const { student_id, parent_id } = mother as PtaAttendanceSheet['participants'][0];
  const came = () => parent('PUT', path, { entries: [{ student_id, parent_id, status: 'present' }] });
  await came();
  const walkIn = { attendee_name: 'Lola Remedios', relationship: 'grandmother' };
  // A different learner from the parent's child, so that the walk-in counts on top: 1 + 1 = 2.
  const other = (await sheetOf(office, meeting)).participants.find((one) => one.student_id !== student_id);
  await office('POST', `${path}/manual`, { ...walkIn, student_id: other?.student_id });
  // Pairs the attended figure with the number of walk-ins listed, for the principal and for a
  // learner. The learner gets the same figure but no names, hence `[2, 0]`.
  const attended = async () => {
    const sheets = await Promise.all(
      ['principal', 'learner'].map(async (who) => sheetOf(await school.signIn(who), meeting)),
    );
    return sheets.map(({ summary, manual_attendees }) => [summary.Attended, manual_attendees.length]);
  };
  expect(await attended()).toEqual([
    [2, 1],
    [2, 0],
  ]);

  // Sends the usual title and type along, so the date is all that changes.
  const putOffTo = (meeting_date: string) =>
    office('POST', `/community/pta/${meeting.id}`, meetingForm({ meeting_date }));
  expect((await putOffTo('2026-10-13')).status).toBe(200);
  expect(await attended()).toEqual([
    [0, 0],
    [0, 0],
  ]);
  // The day was a slip of the hand: who came is still on record.
  await putOffTo(today);
  // Both are counted again without being entered anew, so moving the date had hidden the records
  // and not removed them.
  expect((await attended())[0]).toEqual([2, 1]);

  await putOffTo('2026-10-13');
  // Half past seven in the morning at +08:00 is still 23:30 on 12 October in UTC. The attendance
  // is taken, so the day goes by local time.
  school.server.clock.set('2026-10-13T07:30:00+08:00');
  expect((await came()).data).toMatchObject({ stored: 1 });
  // The parent is counted through the new entry; the walk-in of 6 October is not.
  expect((await attended())[0]).toEqual([1, 0]);
  school.server.close();
});

it('brings back a meeting that was archived by a slip, with who came, when it is called again', async () => {
  const school = openTestSchool();
  const [office, parent] = [await school.signIn('principal'), await school.signIn('parent')];
  const wrongFile = new File(['%PDF-1.4 salaries'], 'salaries.pdf');
  const meeting = await call(office, { meeting_time: '14:00', agenda_attachment: wrongFile });
  const [mother] = (await sheetOf(parent, meeting)).participants;
  const { student_id, parent_id } = mother as PtaAttendanceSheet['participants'][0];
  const entries = [{ student_id, parent_id, status: 'present' }];
  await parent('PUT', `/community/pta/${meeting.id}/attendance`, { entries });
  await office('DELETE', `/community/pta/${meeting.id}`);
  // Calls a meeting that differs from the archived one in one field, and tells how many attended
  // whatever meeting comes back.
  const cameTo = async (name: string, value: string) => {
    const called = await call(office, { meeting_time: '14:00', [name]: value });
    return (await sheetOf(office, called)).summary.Attended;
  };

  // Another title, time or type makes a new meeting, which starts with nobody.
  expect(await cameTo('title', 'Election')).toBe(0);
  expect(await cameTo('meeting_time', '16:00')).toBe(0);
  expect(await cameTo('type', 'hrpta')).toBe(0);
  const again = await call(office, { meeting_time: '14:00', venue: 'Covered court' });
  // The same id with the new venue: the place isn't part of what makes two meetings alike. The
  // wrong file doesn't come back with it.
  expect(again).toMatchObject({ id: meeting.id, venue: 'Covered court', has_agenda_attachment: false });
  expect((await sheetOf(office, again)).summary.Attended).toBe(1);

  // Of two that are alike, the archived one was the double.
  await call(office, { meeting_time: '14:00' });
  await office('DELETE', `/community/pta/${meeting.id}`);
  // The double is still there under the same title, type, day and time, so the archived meeting
  // with its one attendee stays archived.
  expect(await cameTo('venue', 'Gym')).toBe(0);
  school.server.close();
});

it('seats an officer once, and nobody over a colleague’s choice unseen', async () => {
  const school = openTestSchool();
  const send = await school.signIn('principal');
  const candidates = async (query: string) =>
    (await send('GET', `/community/pta/officers/candidates?${query}`)).data;
  const section = school.server.db.get<{ id: number }>(
    "SELECT id FROM sections WHERE section_name = 'Sampaguita' AND school_year_id = 2 AND school_id = 1",
  )?.id;
  const { parents } = await candidates(`q=&section_id=${section}`);
  // There are several board members, so the position alone doesn't say which seat is meant;
  // `seat_key` does.
  const seat = { type: 'gpta', position: 'board_member', seat_key: 'board_member_parent_2' };
  const assign = (person: object, seated: object = seat, headers = {}) =>
    send('POST', '/community/pta/officers', { ...seated, ...person }, headers);
  const free = parents[5];
  const press = () => assign(free, seat, { 'Idempotency-Key': 'press-1' });
  // With one key for both presses, the second is answered like the first and isn't refused for a
  // person already seated.
  expect([(await press()).status, (await press()).status]).toEqual([200, 200]);
  const officers = async () => ((await send('GET', '/community/pta')).data as PtaWorkspace).officers;
  const held = (await officers()).find(({ seat_key }) => seat_key === seat.seat_key);
  expect(held).toMatchObject({ type: 'gpta', position: 'board_member', parent_id: free.parent_id });
  // One person, one seat.
  expect((await assign(free, { type: 'gpta', position: 'auditor' })).status).toBe(422);
  // The form showed a vacant seat.
  expect((await assign(parents[8], seat, { 'X-Former-Values': 'holder=' })).status).toBe(409);
  // Refused for the parent who holds the board seat, while the teacher below is accepted as
  // treasurer.
  expect((await assign(free, { type: 'gpta', position: 'treasurer' })).status).toBe(422);

  // A teacher who takes over as treasurer also takes over the cash.
  const { teachers } = await candidates('q=');
  const account = school.server.db.get<{ teacher_id: number }>(
    "SELECT teacher_id FROM users WHERE username = 'teacher'",
  );
  expect(teachers.length).toBeGreaterThan(5);
  school.server.db.run("DELETE FROM officers WHERE body = 'gpta_faculty'");
  const designate = { candidate_type: 'teacher', teacher_id: account?.teacher_id };
  expect((await assign(designate, { type: 'gpta', position: 'treasurer' })).status).toBe(200);
  // Signs in anew for each reading, so the teacher's view reflects the post just given.
  const remittancesOf = async (user: string) =>
    (await (await school.signIn(user))('GET', '/payments/remittances')).data.length;
  expect(await remittancesOf('teacher')).toBe(await remittancesOf('principal'));

  expect((await send('DELETE', `/community/pta/officers/${held?.id}`)).status).toBe(200);
  expect((await officers()).some(({ seat_key }) => seat_key === seat.seat_key)).toBe(false);
  // The seat is already vacant, so the second removal finds nothing.
  expect((await send('DELETE', `/community/pta/officers/${held?.id}`)).status).toBe(404);
  // The earlier press with this key doesn't block it: the seat is filled again, and the record
  // equals the former one down to its id.
  expect((await press()).status).toBe(200);
  expect((await officers()).find(({ seat_key }) => seat_key === seat.seat_key)).toEqual(held);
  school.server.close();
});
