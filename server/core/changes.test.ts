/*
 * Checks how a save is merged with what others have stored since the form was opened. The first
 * tests give `changesOf` a body, the digests of what the form showed and a stored record, and look
 * at the changes or the conflict that come out. The later ones send the same kind of requests to a
 * test school through its routes, where an old form must keep a colleague's work and get a 409
 * only for a field that both have changed.
 */
import { expect, it } from 'vitest';
import { afterReading, formerValues, formerValuesHeader } from '../../src/app/http/formerValues.ts';
import { openTestSchool } from '../testSchool.ts';
import { changesOf } from './changes.ts';

/**
 * `shown` is what the form displayed and `before` what it has already sent without hearing back.
 * `changesOf` reads the first digest of a name as shown and the ones after it as the form's own.
 */
const sentBy = (shown: object, body: Record<string, unknown>, before: object[] = []) => ({
  body,
  formerValues: new URLSearchParams(formerValues(shown, before)[formerValuesHeader]),
});

// The values are those shown, sent and stored. Shown 0917, sent 0917 and stored 0918 gives no
// change, so the colleague's 0918 stays. Where sent and stored are both 0999, the write has
// already arrived, and repeating it is no conflict.
it.each([
  ['left alone, changed by a colleague', '0917', '0917', '0918', {}],
  ['changed here alone', '0917', '0999', '0917', { phone: '0999' }],
  ['sent again, since the reply was lost', '0917', '0999', '0999', { phone: '0999' }],
  ['an empty one, as forms and records write it', null, '', null, {}],
  ['a number, as forms and records write it', 40, '40', 35, {}],
  ['a tick, as forms and records write it', 1, true, 0, {}],
  ['the accent of a name', 'Peña', 'Pena', 'Peña', { phone: 'Pena' }],
])('a field %s', (_case, shown, sent, stored, changes) => {
  expect(changesOf(sentBy({ phone: shown }, { phone: sent }), { phone: stored })).toEqual(changes);
});

/** The form showed 0917 and has sent 0999, of which it never heard again. */
it.each([
  ['changed once more', '0955', '0999', { phone: '0955' }],
  ['put back', '0917', '0999', { phone: '0917' }],
  ['changed once more, the first try having been lost on its way', '0955', '0917', { phone: '0955' }],
  ['put back, and changed by a colleague', '0917', '0918', {}],
  ['changed once more, and by a colleague', '0955', '0918', null],
  ['sent once more, and changed by a colleague', '0999', '0918', null],
])('what a form has sent itself is no colleague’s: %s', (_case, sent, stored, changes) => {
  // Here 0917 is shown and 0999 is the form's own. If 0999 is stored, sending 0917 is a change,
  // though it equals what was shown: the user takes back the first try. If 0918 is stored, the
  // same 0917 counts as left alone.
  const call = sentBy({ phone: '0917' }, { phone: sent }, [{ phone: '0999' }]);
  // Null in the table stands for a conflict, which is thrown, while an empty record means that
  // nothing is to be changed.
  if (changes) expect(changesOf(call, { phone: stored })).toEqual(changes);
  else expect(() => changesOf(call, { phone: stored })).toThrow('Someone else has changed');
});

it('still knows what a form has sent itself once its user has read what a colleague saved', () => {
  // Reading makes 0918 the shown value but must keep 0999 as the form's own, so that either of
  // them may be stored when 0955 arrives. 0920 is neither, and is refused.
  const read = afterReading(formerValues({ phone: '0917' }, [{ phone: '0999' }]), { phone: '0918' });
  const call = { body: { phone: '0955' }, formerValues: new URLSearchParams(read[formerValuesHeader]) };
  for (const stored of ['0918', '0999'])
    expect(changesOf(call, { phone: stored })).toEqual({ phone: '0955' });
  expect(() => changesOf(call, { phone: '0920' })).toThrow('Someone else has changed');
});

it('takes everything for changed when the client doesn’t say what it showed', () => {
  // Without digests the shown value is undefined, which lets every field of the body through, with
  // no conflict.
  const call = { body: { phone: '0917' }, formerValues: new URLSearchParams() };
  expect(changesOf(call, { phone: '0918' })).toEqual({ phone: '0917' });
});

/** Two office workers have the same form open; the second saves after the first. */
it.each([
  ['learner', '/tavrel/students', 'lastname', 'Cruz', 'Reyes'],
  ['teacher', '/tavrel/teachers', 'contact_number', '0917', '0918'],
  ['section', '/tavrel/sections', 'section_name', 'Luna', 'Mabini'],
  ['room', '/tavrel/rooms', 'building', 'Annex', 'Main'],
  ['subject', '/tavrel/subjects', 'name', 'Science 7', 'Biology'],
])('a %s that two people edit keeps the work of both', async (_kind, list, field, one, other) => {
  const school = openTestSchool();
  const asRegistrar = await school.signIn('registrar');
  const asPrincipal = await school.signIn('principal');
  const [whole] = (await asRegistrar('GET', list)).data.data;
  const path = `${list}/${whole.id}`;
  // These digests of the first reading go with three of the saves, as from forms that were not
  // loaded again in between.
  const headers = formerValues(whole);
  expect((await asRegistrar('PUT', path, { ...whole, [field]: one }, headers)).status).toBe(200);
  // The principal sends the old value of the field, but it equals what was shown, so it is skipped
  // and the registrar's value remains.
  expect((await asPrincipal('PUT', path, whole, headers)).data[field]).toBe(one);
  const late = await asPrincipal('PUT', path, { ...whole, [field]: other }, headers);
  expect(late).toMatchObject({ status: 409, conflicts: { [field]: { stored: one, sent: other } } });
  expect((await asRegistrar('GET', path)).data[field]).toBe(one);
  // The new digests say that the principal has now seen the registrar's value. It is the same body
  // as the refused one, and it is accepted because shown and stored agree again.
  const decided = formerValues({ ...whole, [field]: one });
  expect((await asPrincipal('PUT', path, { ...whole, [field]: other }, decided)).data[field]).toBe(other);
  school.server.close();
});

type Body = Record<string, unknown>;
const movement = { attendance_start_date: '2026-06-01', entry_type: 'regular', attendance_end_date: null };
const event = {
  event_date: '2026-10-20',
  title: 'Fair',
  event_type: 'school_day',
  class_session: 'full_day',
};

/** What one has recorded, and the form that another had open since before, sent with a change of its own. */
it.each<[string, string, string, Body, Body, Body, Body]>([
  [
    'recorded transfer',
    'PUT',
    '/tavrel/sections/:section/learners/:learner/attendance-scope',
    { ...movement, exit_type: null },
    { attendance_end_date: '2026-10-01', exit_type: 'transferred_out' },
    { entry_type: 'moved_in' },
    { attendance_end_date: '2026-10-02' },
  ],
  [
    'corrected name',
    'PATCH',
    '/tavrel/students/:learner/name',
    { firstname: 'Ana', middlename: null, lastname: 'Cruz', suffix: null },
    { lastname: 'Dela Cruz' },
    { middlename: 'Reyes' },
    { lastname: 'Cruzado' },
  ],
  [
    'calendar event',
    'PUT',
    '/tavrel/calendar/:event',
    { ...event, section_ids: [] },
    { title: 'Science Fair' },
    { notes: 'In the gymnasium' },
    { title: 'Book Fair' },
  ],
  [
    'contact number',
    'PUT',
    '/community/parents/:parent',
    { contact_number: '0917', email: null },
    { contact_number: '0918' },
    { email: 'maria@mail.example' },
    { contact_number: '0919' },
  ],
])(
  'a %s stays when a colleague saves an older form',
  async (_case, method, path, was, first, beside, against) => {
    const school = openTestSchool();
    const { db } = school.server;
    const send = await school.signIn('principal');
    // One row gives all the ids that the paths need: a learner enrolled this school year who has
    // not left, with a section and a linked parent.
    const enrolled = db.get<{ learner: number; section: number; parent: number }>(
      `SELECT e.learner_id AS learner, e.section_id AS section, f.parent_id AS parent FROM enrollments e
     JOIN family_links f ON f.learner_id = e.learner_id
     JOIN school_years y ON y.id = e.school_year_id AND y.is_current = 1
     WHERE e.is_active = 1 AND e.exit_type IS NULL`,
    );
    const added = await send('POST', '/tavrel/calendar', { ...event, section_ids: [] });
    const ids: Record<string, unknown> = { ...enrolled, event: added.data.id };
    const address = path.replace(/:(\w+)/g, (_, name) => String(ids[name]));
    // Each save starts from `was`, in its body and in its digests, so it knows nothing of the
    // saves before it. One account sends them all: the digests decide what is a conflict, not who
    // is signed in.
    const put = async (changes: Body) =>
      (await send(method, address, { ...was, ...changes }, formerValues(was))).status;
    // Sent without digests, so that all of it is stored and the record is what the forms are said
    // to have shown.
    expect((await send(method, address, was)).status).toBe(200);
    expect(await put(first)).toBe(200);
    // For the contact number, 0918 is stored by now. This form sends 0917 as shown, which is
    // skipped, along with a new email, which is saved. The next one sends 0919 against the stored
    // 0918 and gets the 409.
    expect(await put(beside)).toBe(200);
    expect(await put(against)).toBe(409);
    school.server.close();
  },
);
