/*
 * Tests the library through its HTTP routes, from issuing and lending to returns, fines,
 * notifications and School Form 3. Every test starts with a newly opened school and four signed-in
 * users, and many then follow one book through a chain of requests in which each step leaves the
 * state that the next one needs. The database is used directly to set a scene or to find a fitting
 * record. The sample bodies are dated 2026-10-06, the day on which the school's clock starts, and
 * tests that need a later day move the clock themselves.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import { bookOf as bookOnForm } from '../../src/resources/library/sf3/sheets.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
const as: Record<string, Send> = {};
/**
 * The cast hides that a user may be missing from as. Someone other than the four signed in before
 * each test, such as the principal, has to be signed in by the test first.
 */
const send = (user: string, ...request: Parameters<Send>) => (as[user] as Send)(...request);
let section: number;

beforeEach(async () => {
  school = openTestSchool();
  for (const user of ['librarian', 'adviser', 'learner', 'parent']) as[user] = await school.signIn(user);
  // This is the learner's own section, and the sample assignment below is given out in it.
  section = (await send('learner', 'GET', '/library/workspace')).data.sections[0].id;
});
afterEach(() => school.server.close());

const bookOf = async (id: number) => {
  const { books } = (await send('librarian', 'GET', '/library/workspace')).data;
  return books.find((book: { id: number }) => book.id === id);
};
/**
 * Learner 1 is the one who signs in as 'learner', so a test can issue this book at the desk and
 * then read that learner's notifications. Whatever a test passes in more replaces the sample
 * value.
 */
const assignment = (more = {}) => ({
  book_id: 17,
  book_number: 'N-1',
  student_id: 1,
  section_id: section,
  issuing_teacher_id: 1,
  subject_id: '',
  assigned_date: '2026-10-06',
  return_due_date: '',
  release_condition: 'good',
  release_condition_checklist: { good: true },
  release_remarks: '',
  ...more,
});
/** Of a title for everyone, asked for on the school grounds. */
const loanAtSchool = async () => {
  const { latitude, longitude } = (await send('learner', 'GET', '/borrowing/self/options')).data.geofence;
  // This is enough for a learner's own request. A test that lends at the librarian's desk adds
  // book_number and student_id.
  return {
    book_id: 20,
    borrow_date: '2026-10-06',
    due_date: '2026-10-13',
    release_condition: 'good',
    location: { latitude, longitude, accuracy_meters: 9, captured_at: '' },
  };
};
const assignmentOf = async (id: number) =>
  (await send('librarian', 'GET', `/library/assignments?ids=${id}`)).data.items[0];

it('gives a textbook that the adviser issues to the library to approve, and to the learner until it is back', async () => {
  const { total_copies, available_copies } = await bookOf(17);
  const { id } = (await send('adviser', 'POST', '/library/assignments', assignment())).data;
  expect(await assignmentOf(id)).toMatchObject({
    approval_status: 'pending',
    can_review: true,
    can_close: false,
  });
  // The copy counts as gone from the moment it is issued, before the library approves. That is
  // also why the same number is refused to a second learner just below.
  expect((await bookOf(17)).available_copies).toBe(available_copies - 1);
  const twice = await send('librarian', 'POST', '/library/assignments', assignment({ student_id: 2 }));
  expect(twice.errors).toHaveProperty('book_number');

  expect(
    (await send('adviser', 'POST', `/library/assignments/${id}/review`, { decision: 'approve' })).status,
  ).toBe(403);
  await send('librarian', 'POST', `/library/assignments/${id}/review`, { decision: 'approve' });
  const act = (user: string, action: string, more = {}) =>
    send(user, 'POST', `/library/assignments/${id}/action`, { action, condition: 'good', ...more });
  await act('adviser', 'receive');
  await act('adviser', 'request_return', { condition: 'fair' });
  expect(await assignmentOf(id)).toMatchObject({
    return_status: 'pending',
    student_return_condition: 'fair',
    librarian_name: 'Emelita B. Pagaduan',
  });
  // An adviser may ask for the return but not complete it; closing the assignment is up to the
  // library.
  expect((await act('adviser', 'returned')).status).toBe(403);
  await act('librarian', 'lost');
  // Both counts end one lower, but at different steps. Starting from 30 copies with 10 available,
  // issuing leaves 30 and 9, and the loss then leaves 29 and 9, because the lost copy was already
  // off the shelf.
  expect(await bookOf(17)).toMatchObject({
    total_copies: total_copies - 1,
    available_copies: available_copies - 1,
  });
  // A lost book can still be returned, but only by a caller who says that it saw the status
  // 'lost'. This request says nothing of what it saw, so it is refused.
  expect((await act('librarian', 'returned')).status).toBe(422);
});

it('lets the adviser hand in the textbook of a learner who has left', async () => {
  const { id } = (await send('librarian', 'POST', '/library/assignments', assignment())).data;
  // The book is issued first, while the learner is still enrolled; the exit is then written
  // straight to the database, dated the day before the issue.
  school.server.db.run(
    "UPDATE enrollments SET exit_type = 'transferred_out', exit_date = '2026-10-05', is_active = 0 WHERE learner_id = 1",
  );
  const { items } = (await send('adviser', 'GET', `/library/assignments?ids=${id}`)).data;
  expect(items).toMatchObject([{ can_request_return: true }]);
  const back = { action: 'request_return', condition: 'good' };
  expect((await send('adviser', 'POST', `/library/assignments/${id}/action`, back)).status).toBe(200);
});

it('issues and lends nothing at the library’s desk on a day to come', async () => {
  const book = assignment({ assigned_date: '2026-12-06' });
  const loan = { ...(await loanAtSchool()), borrow_date: '2026-12-06', due_date: '2026-12-13' };
  const issued = await send('librarian', 'POST', '/library/assignments', book);
  expect(issued.errors).toHaveProperty('assigned_date');
  const lent = await send('librarian', 'POST', '/library/borrowings', {
    ...loan,
    book_number: 'L-1',
    student_id: 1,
  });
  expect(lent.errors).toHaveProperty('borrow_date');
  // The same future dates pass for a learner, because this is only a request: no copy changes
  // hands until the library releases one.
  expect((await send('learner', 'POST', '/library/borrowings', loan)).status).toBe(200);
});

it('gives no textbook or library book of today to last year', async () => {
  // Someone enrolled in school year 1 who did not leave during it, so that only the date can be
  // the reason for a refusal.
  const former = school.server.db.get<{ id: number }>(
    'SELECT learner_id AS id FROM enrollments WHERE school_year_id = 1 AND exit_date IS NULL',
  );
  const give = (assigned_date: string) => {
    const book = assignment({ student_id: former?.id, assigned_date });
    return send('librarian', 'POST', '/library/assignments?school_year_id=1', book);
  };
  // The message names Apr 3, 2026 as the bound. Today, 2026-10-06, lies after it and is refused,
  // while 2026-03-02 lies before it and passes.
  expect(await give('2026-10-06')).toMatchObject({
    status: 422,
    errors: { assigned_date: [expect.stringContaining('Apr 3, 2026')] },
  });
  expect((await give('2026-03-02')).status).toBe(200);
  const loan = { ...(await loanAtSchool()), book_number: 'L-1', student_id: former?.id };
  expect(await send('librarian', 'POST', '/library/borrowings?school_year_id=1', loan)).toMatchObject({
    status: 422,
    errors: { borrow_date: [expect.stringContaining('Apr 3, 2026')] },
  });
});

it('shows this year who still has a book that was lent with last year chosen', async () => {
  const former = school.server.db.get<{ id: number }>(
    'SELECT learner_id AS id FROM enrollments WHERE school_year_id = 1 AND exit_date IS NULL',
  );
  // The later spread replaces the borrow date with one inside last year. The due date stays at
  // 2026-10-13, so the loan reaches into this year.
  const { id } = (
    await send('librarian', 'POST', '/library/borrowings?school_year_id=1', {
      ...(await loanAtSchool()),
      ...{ book_number: 'L-1', student_id: former?.id, borrow_date: '2026-03-27' },
    })
  ).data;
  // No school year is named here, so this is the list of the current year, and the librarian must
  // be able to close the loan from it.
  const { items } = (await send('librarian', 'GET', `/library/borrowings?ids=${id}`)).data;
  expect(items).toMatchObject([{ book_number: 'L-1', can_close: true }]);
});

it.each([1, 2])('lists as many books that are out as it counts, with year %i chosen', async (year) => {
  // The year is added with &, so a path given to this helper must already contain a ?.
  const get = async (path: string) =>
    (await send('librarian', 'GET', `/library/${path}&school_year_id=${year}`)).data;
  const { assigned, borrowed } = (await get('workspace?only=summary')).summary;
  expect((await get('assignments?out=1')).pagination.total).toBe(assigned);
  expect((await get('borrowings?out=1')).pagination.total).toBe(borrowed);
});

it('names the learners of a class to whoever may give them a book, and of no other class', async () => {
  // Reducing the learners to their section ids makes a stray one from another class show up as an
  // extra member, and an empty set means that no learner was named at all.
  const named = async (user: string, query: string) => {
    const { students } = (await send(user, 'GET', `/library/workspace?${query}`)).data;
    return new Set(students.map((one: { section_id: number }) => one.section_id));
  };
  expect(await named('librarian', 'students=own')).toEqual(new Set());
  expect(await named('librarian', `only=students&section_id=${section}`)).toEqual(new Set([section]));
  const sectionsOf = async (user: string): Promise<number[]> => {
    const { sections } = (await send(user, 'GET', '/library/workspace?only=sections')).data;
    return sections.map((one: { id: number }) => one.id);
  };
  const known = await sectionsOf('adviser');
  // A section that the librarian sees and the adviser does not. Asking for it must give the
  // adviser an empty list, not an error.
  const foreign = (await sectionsOf('librarian')).find((id) => !known.includes(id));
  expect(await named('adviser', `only=students&section_id=${foreign}`)).toEqual(new Set());
  expect(await named('learner', `only=students&section_id=${section}`)).toEqual(new Set());
  expect((await send('learner', 'GET', '/library/workspace?students=own')).data.students).toHaveLength(1);
});

it('changes only what an edit names, and never what follows from the circulation', async () => {
  const before = await bookOf(1);
  // The whole record is compared afterwards, so the 0 sent for available_copies must have had no
  // effect while the author changed.
  await send('librarian', 'PUT', '/library/books/1', { shelf: 1, available_copies: 0, author: 'New author' });
  expect(await bookOf(1)).toEqual({ ...before, author: 'New author' });
  // The form claims that the author is still the old one, though the edit above has replaced it.
  // The server must answer 409 and not overwrite the newer value.
  const staleForm = formerValues({ author: before.author });
  const late = await send('librarian', 'PUT', '/library/books/1', { author: 'Someone' }, staleForm);
  expect(late.status).toBe(409);
  expect((await send('librarian', 'PUT', '/library/books/1', { total_copies: 1 })).status).toBe(422);
  expect((await send('librarian', 'DELETE', '/library/books/1')).status).toBe(422);
});

it('names each title on School Form 3 exactly as the learners’ books do', async () => {
  const { data } = await send('librarian', 'GET', `/library/reports/sf3?section_id=${section}&term=1`);
  expect(data.subject_titles).toContain('English 7 — English 7: Learner’s Material');
  // The titles are gathered from the learners' own books and compared as a set with the columns,
  // so a column without a book fails as surely as a book without a column.
  const held = data.students.flatMap(({ books }: { books: { subject: string; title: string }[] }) =>
    books.map(({ subject, title }) => `${subject} — ${title}`),
  );
  expect(new Set(held)).toEqual(new Set(data.subject_titles));
  // A set hides how many entries went into it; this makes sure that the comparison covered a
  // well-filled form.
  expect(held.length).toBeGreaterThan(100);
  type Held = { title: string; remarks: string | null };
  const lost = data.students
    .flatMap(({ books }: { books: Held[] }) => books)
    .find(({ remarks }: Held) => remarks?.startsWith('Lost'));
  expect(lost.remarks).toBe(`Lost (${lost.title}): LLTR`);
  // Term 2 starts out with no titles. The tests below that read the form for term 2 depend on this
  // to see only the book that they gave out themselves.
  const later = await send('adviser', 'GET', `/library/reports/sf3?section_id=${section}&term=2`);
  expect(later.data.subject_titles).toEqual([]);
});

it('enters a textbook once that adviser and library both have on their lists', async () => {
  const enter = (user: string, book_number: string, student_id = 1) =>
    send(user, 'POST', '/library/assignments', assignment({ book_number, student_id }));
  const { id } = (await enter('adviser', '12')).data;
  // For the same learner these count as one copy: neither the leading zero nor the N- in front
  // sets them apart from 12. The number 112 further down also ends in 12 and must pass, so
  // comparing only the endings would be wrong.
  for (const number of ['012', 'N-12', '12']) {
    expect((await enter('librarian', number)).errors?.book_number).toEqual([
      expect.stringMatching(/^Maria Lourdes S\. Reyes has entered this book .* as copy 12\. /),
    ]);
  }
  // Another copy, another learner, and the one in place of a lost one.
  expect((await enter('librarian', '112')).status).toBe(200);
  expect((await enter('librarian', 'N-12', 2)).status).toBe(200);
  // Once the first entry is closed as lost, its number is free again for this learner, which the
  // last line checks with another spelling.
  await send('librarian', 'POST', `/library/assignments/${id}/review`, { decision: 'approve' });
  await send('librarian', 'POST', `/library/assignments/${id}/action`, { action: 'lost', condition: 'lost' });
  expect((await enter('librarian', '012')).status).toBe(200);
});

it('takes back a lost textbook that turns up, for the shelf and School Form 3', async () => {
  const { total_copies } = await bookOf(17);
  const { id } = (await send('librarian', 'POST', '/library/assignments', assignment())).data;
  // shown is the status that the sender's page had on it, sent along as a former value; null sends
  // none, as an older page would.
  const act = async (shown: string | null, action: string, remarks = '') => {
    const body = { action, condition: action === 'lost' ? 'lost' : 'fair', remarks };
    const seen = shown ? formerValues({ status: shown }) : {};
    return (await send('librarian', 'POST', `/library/assignments/${id}/action`, body, seen)).status;
  };
  const onForm = async () => {
    const { data } = await send('librarian', 'GET', `/library/reports/sf3?section_id=${section}&term=2`);
    return data.students.find((learner: { id: number }) => learner.id === 1).books[0];
  };
  await act('assigned', 'lost', 'LLTR');
  // A colleague still sees it as assigned, or has an older page.
  for (const shown of ['assigned', 'damaged', null]) expect(await act(shown, 'returned')).toBe(422);
  // The family has paid for it.
  expect(await act('lost', 'lost', 'PTL')).toBe(200);
  // The later remark replaces LLTR; it is not added to it.
  expect((await onForm()).remarks).toMatch(/^Lost .*: PTL$/);
  // Still one copy fewer, not two: recording the same loss again must not lower the total a second
  // time.
  expect(await bookOf(17)).toMatchObject({ total_copies: total_copies - 1 });

  school.server.clock.set('2026-10-13T09:00:00+08:00');
  expect(await assignmentOf(id)).toMatchObject({ status: 'lost', can_close: true });
  // The book is back but damaged, so the total stays one lower. Only the plain return on the next
  // day puts the copy back into it.
  expect(await act('lost', 'damaged', 'Torn')).toBe(200);
  expect(await bookOf(17)).toMatchObject({ total_copies: total_copies - 1 });
  school.server.clock.set('2026-10-14T09:00:00+08:00');
  expect(await act('damaged', 'returned')).toBe(200);
  // The form keeps 2026-10-13, the day on which the book came back damaged, and not the 14th, when
  // it was put right. The remark about the loss is gone as well.
  expect(await onForm()).toMatchObject({ returned: '2026-10-13', remarks: null });
  expect(await act('damaged', 'returned')).toBe(422);
  expect(await act('returned', 'lost')).toBe(422);
  expect(await bookOf(17)).toMatchObject({ total_copies });
  const { items } = (await send('learner', 'GET', '/notifications')).data;
  const told = items.map(({ title }: { title: string }) => title);
  // The newest comes first. The loss was recorded twice but appears once, so the change of remark
  // sent no second notice.
  expect(told.filter((title: string) => title.startsWith('Your textbook'))).toEqual(
    ['returned', 'recorded as damaged', 'recorded as lost'].map((what) => `Your textbook is ${what}`),
  );
});

it('shows on School Form 3 the copy that is still out, not the one that was a mistake', async () => {
  const give = async (book_number: string) =>
    (await send('librarian', 'POST', '/library/assignments', assignment({ book_number }))).data.id;
  const takeBack = (id: number, action: string) =>
    send('librarian', 'POST', `/library/assignments/${id}/action`, { action, condition: 'good' });
  const shown = async () => {
    const { data } = await send('librarian', 'GET', `/library/reports/sf3?section_id=${section}&term=2`);
    const learner = data.students.find(({ id }: { id: number }) => id === 1);
    return bookOnForm(learner, data.subject_titles[0]);
  };
  const own = await give('N-1');
  // The mistaken copy is entered second and returned the same day. A form that simply took the
  // latest entry would show this one and report the book as returned while N-1 is still out.
  const ofNeighbour = await give('N-2');
  await takeBack(ofNeighbour, 'returned');
  expect(await shown()).toMatchObject({ issued: '2026-10-06', returned: null });
  school.server.clock.set('2026-10-20T09:00:00+08:00');
  as.librarian = await school.signIn('librarian');
  await takeBack(own, 'returned');
  // With no copy left outside, the form shows the return of N-1.
  expect(await shown()).toMatchObject({ returned: '2026-10-20' });
});

// Each row gives the title, the book's subject area, the subject chosen at the desk and the name
// expected. A chosen subject that fits the area wins, as Mathematics 8 does. One that does not fit
// gives way to the area with a grade, so Mathematics given out in English 7 becomes Mathematics 7.
// An area that matches no subject, such as Robotics, is shown as it stands, and without an area
// the chosen subject is used.
it.each([
  ['Mathematics 7: Learner’s Material', 'Mathematics', 'English 7', 'Mathematics 7'],
  ['Mathematics 7: Learner’s Material', 'mathematics', null, 'Mathematics 7'],
  ['Mathematics 7: Learner’s Material', 'Mathematics', 'Mathematics 8', 'Mathematics 8'],
  ['Mathematics 7: Learner’s Material', 'Robotics', 'English 7', 'Robotics'],
  ['Mathematics 7: Learner’s Material', null, 'English 7', 'English 7'],
  ['Mathematics 7: Learner’s Material', 'AP', 'English 7', 'Araling Panlipunan 7'],
  ['Mathematics 7: Learner’s Material', 'Numeracy', 'Mathematics 7', 'Mathematics 7'],
  // It is for no grade.
  ['Everyday Statistics', 'Mathematics', 'English 7', 'Mathematics 7'],
  ['Everyday Statistics', 'Mathematics', 'General Mathematics', 'General Mathematics'],
  // In Senior High, one of several subjects of the area.
  ['Writing for the School Paper', 'English', 'General Physics 1', 'English'],
])('names the subject of %s, about %s and given out in %s: %s', async (title, area, chosen, expected) => {
  const { db } = school.server;
  // The table and column become part of the SQL text and must come from the test itself; only the
  // value is bound.
  const idOf = (table: string, column: string, value: string) =>
    db.get<{ id: number }>(`SELECT id FROM ${table} WHERE ${column} = ?`, [value])?.id;
  const book_id = idOf('library_books', 'title', title);
  db.run('UPDATE library_books SET subject_area = ? WHERE title = ?', [area, title]);
  // An empty string is how the form sends that no subject was chosen, as in the sample assignment.
  const subject_id = chosen ? idOf('subjects', 'name', chosen) : '';
  const { id } = (
    await send('librarian', 'POST', '/library/assignments', assignment({ book_id, subject_id }))
  ).data;
  expect(await assignmentOf(id)).toMatchObject({ subject_name: expected });
  const { data } = await send('librarian', 'GET', `/library/reports/sf3?section_id=${section}&term=2`);
  expect(data.subject_titles).toEqual([`${expected} — ${title}`]);
});

/**
 * What a case leaves out stays at its usual value. received and reported add a step before the
 * return and day moves the clock, while the other fields go into the body of the return itself.
 */
type Return = {
  action?: string;
  condition?: string;
  remarks?: string;
  reported?: string;
  received?: boolean;
  day?: string;
};

// The number is how many columns the book has on the form afterwards. It is 0 only for a copy that
// comes back the same day in good condition without any remark or confirmed receipt, which is
// treated as if it had never been given out. One sign of real use is enough to keep the column.
it.each<[string, Return, number]>([
  ['at once', {}, 0],
  ['at once, with a remark', { remarks: 'Page 12 is torn' }, 1],
  ['at once, as its reader reported', { reported: 'Page 12 is torn' }, 1],
  ['at once, damaged', { action: 'damaged' }, 1],
  ['at once, in a damaged condition', { condition: 'damaged' }, 1],
  ['once its receipt was confirmed', { received: true }, 1],
  ['the next day', { day: '2026-10-07' }, 1],
])('a textbook that is taken back %s', async (_when, { received, reported, day, ...how }, columns) => {
  const { id } = (await send('librarian', 'POST', '/library/assignments', assignment())).data;
  const act = (body: object) => send('librarian', 'POST', `/library/assignments/${id}/action`, { ...body });
  if (received) await act({ action: 'receive' });
  if (reported) await act({ action: 'request_return', remarks: reported });
  if (day) {
    school.server.clock.set(`${day}T07:00:00+08:00`);
    as.librarian = await school.signIn('librarian');
  }
  // how is spread last, so a case that names its own action or condition replaces the plain, good
  // return.
  expect((await act({ action: 'returned', condition: 'good', ...how })).status).toBe(200);
  const { data } = await send('librarian', 'GET', `/library/reports/sf3?section_id=${section}&term=2`);
  expect(data.subject_titles).toHaveLength(columns);
});

it('keeps a book in one column of School Form 3 when a copy is given out again under another subject', async () => {
  const form = async () =>
    (await send('librarian', 'GET', `/library/reports/sf3?section_id=${section}&term=1`)).data;
  const { subject_titles } = await form();
  // Takes the newest textbook still out in the section, together with the id of some subject other
  // than its own, which the second issue then uses.
  const held = school.server.db.get<{ id: number; book_id: number; learner_id: number; other: number }>(
    `SELECT a.id, a.book_id, a.learner_id, (SELECT MAX(id) FROM subjects WHERE id <> a.subject_id) AS other
     FROM library_assignments a WHERE a.section_id = ? AND a.status = 'assigned' ORDER BY a.id DESC`,
    [section],
  );
  // Without such a record the test stops here with a clear message, not later on an undefined id.
  const { id, book_id, learner_id: student_id, other: subject_id } = held ?? expect.fail('no textbook');
  await send('librarian', 'POST', `/library/assignments/${id}/action`, {
    action: 'returned',
    condition: 'good',
  });
  // The same learner gets the same book again under the other subject, on a day early enough for
  // the form of term 1. If the new subject opened a column of its own, the titles would no longer
  // equal those read at the start.
  const again = { book_id, student_id, subject_id, book_number: 'again', assigned_date: '2026-06-08' };
  expect((await send('librarian', 'POST', '/library/assignments', assignment(again))).status).toBe(200);
  expect((await form()).subject_titles).toEqual(subject_titles);
});

it('lends what a learner asks for, for the learner alone', async () => {
  const loan = await loanAtSchool();
  const { location } = loan;
  // Both additions must be ignored: the loan below belongs to learner 1 and has no book number
  // until the library releases a copy.
  const someoneElse = { ...loan, student_id: 2, book_number: 'mine' };
  const { id } = (await send('learner', 'POST', '/library/borrowings', someoneElse)).data;
  const act = (user: string, action: string, more = {}) =>
    send(user, 'POST', `/library/borrowings/${id}/action`, { action, location, ...more });
  const seen = async (user: string) =>
    (await send(user, 'GET', `/library/borrowings?ids=${id}`)).data.items[0];
  expect(await seen('learner')).toMatchObject({
    student_id: 1,
    book_number: null,
    status: 'requested',
    can_cancel: true,
  });
  // The parent sees the loan but gets neither of the learner's actions, and trying to cancel all
  // the same is refused.
  expect(await seen('parent')).toMatchObject({ can_cancel: false, can_receive: false });
  expect((await act('parent', 'cancel')).status).toBe(403);
  expect((await act('learner', 'release', { book_number: 'C1', due_date: '2026-10-13' })).status).toBe(403);
  const release = {
    book_number: 'C9',
    due_date: '2026-10-13',
    condition: 'good',
    remarks: 'Page 12 is torn',
  };
  await act('librarian', 'release', release);
  // A week past the due date of 2026-10-13. No request marks the loan as late; reading it on this
  // day is enough to show it as overdue.
  school.server.clock.set('2026-10-20T09:00:00+08:00');
  expect(await seen('learner')).toMatchObject({
    status: 'overdue',
    book_number: 'C9',
    can_request_return: true,
  });
  await act('learner', 'request_return', { condition: 'good', remarks: 'All is well' });
  await act('librarian', 'returned', { condition: 'good', fine_amount: 5, fine_paid: false });
  // The remark from the release and the one from the return are joined, so neither replaces the
  // other. The fine is open, yet the learner cannot settle it; the librarian can, as the next
  // check shows.
  expect(await seen('learner')).toMatchObject({
    status: 'returned',
    remarks: 'Page 12 is torn · All is well',
    return_date: '2026-10-20',
    fine_amount: 5,
    can_settle: false,
  });
  expect(await seen('librarian')).toMatchObject({ fine_paid: false, can_settle: true });
  const { items } = (await send('learner', 'GET', '/notifications')).data;
  const told = items.find(({ title }: { title: string }) => title === 'Your library book is returned');
  expect(told.message).toContain('Fine to pay: ₱5.00');
  expect((await act('learner', 'settle_fine')).status).toBe(403);
  expect((await act('librarian', 'settle_fine', { fine_amount: -1 })).status).toBe(422);
  // Settling may also change the amount: 5 becomes 0.5 and is marked as paid in the same step. A
  // second attempt is refused because nothing is left to settle.
  await act('librarian', 'settle_fine', { fine_amount: 0.5 });
  const settled = { status: 'returned', fine_amount: 0.5, fine_paid: true, can_settle: false };
  expect(await seen('librarian')).toMatchObject(settled);
  expect((await act('librarian', 'settle_fine')).status).toBe(422);
  const { title } = await bookOf(loan.book_id);
  const asPrincipal = await school.signIn('principal');
  const history = await asPrincipal('GET', '/tavrel/audit-logs?student_id=1');
  // The latest audit entry gives both amounts, so the reduction stays traceable after the loan
  // itself shows only ₱0.50.
  expect(history.data.items[0].details).toBe(
    `${title}: fine ₱5.00 → ₱0.50, paid · Dela Cruz, Juan Carlos Bautista`,
  );
});

it('notes no fine as paid where there was none', async () => {
  const loan = { ...(await loanAtSchool()), student_id: 1, book_number: 'C9' };
  const { id } = (await send('librarian', 'POST', '/library/borrowings', loan)).data;
  // The form claims a payment, but an amount of 0 leaves nothing to pay, so the flag must be
  // stored as false.
  const back = { action: 'returned', condition: 'good', fine_amount: 0, fine_paid: true };
  await send('librarian', 'POST', `/library/borrowings/${id}/action`, { ...back, location: loan.location });
  const seen = await send('librarian', 'GET', `/library/borrowings?ids=${id}`);
  expect(seen.data.items[0]).toMatchObject({ status: 'returned', fine_paid: false });
});

it('tells a learner that a book is lost, though the library entered it as a return', async () => {
  const loan = { ...(await loanAtSchool()), student_id: 1, book_number: 'C9' };
  const { id } = (await send('librarian', 'POST', '/library/borrowings', loan)).data;
  const act = (body: object) =>
    send('librarian', 'POST', `/library/borrowings/${id}/action`, { ...body, location: loan.location });
  // The action says returned and the condition says lost; the notice has to follow the condition.
  await act({ action: 'returned', condition: 'lost', fine_amount: 500 });
  const { items } = (await send('learner', 'GET', '/notifications')).data;
  expect(items[0]).toMatchObject({ title: 'Your library book is recorded as lost', is_read: false });
  // It was found by then.
  await act({ action: 'settle_fine', fine_amount: 0 });
  const later = (await send('learner', 'GET', '/notifications')).data.items;
  // The notice is looked up by its id, as newer ones may stand before it. Dropping the fine to 0
  // marks it as read, and the loan then counts as neither paid nor open to settling.
  expect(later.find(({ id }: { id: number }) => id === items[0].id)).toMatchObject({ is_read: true });
  const seen = await send('librarian', 'GET', `/library/borrowings?ids=${id}`);
  expect(seen.data.items[0]).toMatchObject({ fine_amount: 0, fine_paid: false, can_settle: false });
});

it('takes back a lost library book that turns up', async () => {
  const loan = { ...(await loanAtSchool()), student_id: 1, book_number: 'C9' };
  const { total_copies } = await bookOf(loan.book_id);
  const { id } = (await send('librarian', 'POST', '/library/borrowings', loan)).data;
  // Each call states the status and the fine that the sender's page showed, so a test can act as
  // someone whose page is out of date.
  const act = async (status: string, body: object, fine_paid = false) => {
    const sent = { ...body, location: loan.location };
    const path = `/library/borrowings/${id}/action`;
    return (await send('librarian', 'POST', path, sent, formerValues({ status, fine_paid }))).status;
  };
  await act('borrowed', { action: 'lost', condition: 'lost', fine_amount: 500 });
  // A colleague still sees it as lent, and knows of no fine.
  expect(await act('borrowed', { action: 'returned' })).toBe(422);
  await act('lost', { action: 'settle_fine' });
  const back = { action: 'returned', condition: 'fair' };
  // The fine was settled one step earlier, but this sender still claims that it is unpaid and gets
  // 409. The same return passes once the claim is true.
  expect(await act('lost', { ...back, fine_amount: 500 })).toBe(409);
  expect(await act('lost', back, true)).toBe(200);
  const seen = (await send('librarian', 'GET', `/library/borrowings?ids=${id}`)).data.items[0];
  const lender = 'Emelita B. Pagaduan';
  // The lender's name survives the loss and the return, and no fine is left, because the accepted
  // return named none.
  expect(seen).toMatchObject({ status: 'returned', released_by: lender, fine_amount: 0, can_close: false });
  expect(await bookOf(loan.book_id)).toMatchObject({ total_copies });
  const { items } = (await send('learner', 'GET', '/notifications?status=unread')).data;
  const told = items.map(({ title }: { title: string }) => title);
  expect(told).toContain('Your library book is returned');
  // The notice of the loss is no longer unread: the return takes its place and does not just stand
  // beside it.
  expect(told).not.toContain('Your library book is recorded as lost');
});

it('names who gave a thing out and who took it back, also after a change at the desk', async () => {
  as.principal = await school.signIn('principal');
  const loan = { ...(await loanAtSchool()), student_id: 1, book_number: 'C9' };
  const { location } = loan;
  const laptop = {
    ...{ item_id: 1, transaction_type: 'borrow', equipment_number: 'No. 7', location },
    ...{ borrower_type: 'student', borrower_student_id: 1 },
  };
  // Each row holds the register's path, the body that gives the thing out, the last part of the
  // path that takes it back, and the fields that name the giver and the taker. Giver and taker are
  // different people, so a field filled from the wrong one fails.
  const registers = [
    ['/library/borrowings', loan, 'action', 'released_by', 'processed_by'],
    ['/library/assignments', assignment(), 'action', 'issued_by', 'closed_by'],
    ['/inventory/transactions', laptop, 'return', 'processed_name', 'closed_by'],
  ] as const;
  for (const [register, given, step, giver, taker] of registers) {
    const { id } = (await send('librarian', 'POST', register, given)).data;
    await send('principal', 'POST', `${register}/${id}/${step}`, { action: 'returned', location });
    const { items } = (await send('librarian', 'GET', register)).data;
    expect(items.find((one: { id: number }) => one.id === id)).toMatchObject({
      status: 'returned',
      [giver]: 'Emelita B. Pagaduan',
      [taker]: 'Teresita M. Villanueva',
    });
  }
  const lentBy = async (user: string) =>
    (await send(user, 'GET', '/inventory/people/student/1')).data.transactions[0].processed_name;
  // The same transaction names its lender to the librarian, while a parent gets null.
  expect([await lentBy('librarian'), await lentBy('parent')]).toEqual(['Emelita B. Pagaduan', null]);
});

it('reminds a learner of a book on the day that it is due, and once when it is late', async () => {
  const loan = { ...(await loanAtSchool()), student_id: 1, book_number: 'C9' };
  await send('librarian', 'POST', '/library/borrowings', loan);
  const { title } = await bookOf(loan.book_id);
  // Reminders end in a colon and the title, so other notifications about the same book are
  // filtered out.
  const remindersOn = async (day: string, status = 'all') => {
    school.server.clock.set(`${day}T09:00:00+08:00`);
    const { items } = (await send('learner', 'GET', `/notifications?status=${status}`)).data;
    const titles = items.map((news: { title: string }) => news.title);
    return titles.filter((told: string) => told.endsWith(`: ${title}`));
  };
  const [today, late] = [`Due today: ${title}`, `Overdue: ${title}`];
  expect(await remindersOn('2026-10-12')).toEqual([]);
  expect(await remindersOn('2026-10-13')).toEqual([today]);
  // The newest comes first, and the reminder of the day before stays. The count on the following
  // day is still two, so a late book is not announced again every day.
  expect(await remindersOn('2026-10-14')).toEqual([late, today]);
  expect(await remindersOn('2026-10-15')).toHaveLength(2);

  const [{ id }] = (await send('librarian', 'GET', '/library/borrowings')).data.items;
  const back = { action: 'returned', location: loan.location };
  expect((await send('librarian', 'POST', `/library/borrowings/${id}/action`, back)).status).toBe(200);
  // The loan forgets by whom it was lent.
  const logged = (await send('librarian', 'GET', '/tavrel/audit-logs?q=library borrowings')).data.items;
  // The log holds the return and the lending as separate entries, newest first, so the earlier one
  // survives the change to the loan.
  expect(logged.map(({ details }: { details: string }) => details)).toEqual([
    `${title}, ${loan.book_number}: returned`,
    `${title}, ${loan.book_number}: lent`,
  ]);
  // Once the book is back, neither reminder may be left unread.
  expect(await remindersOn('2026-10-15', 'unread')).toEqual([]);
});

it('pages the lists and finds their records by class, status and text', async () => {
  const total = async (query: string, user = 'librarian') =>
    (await send(user, 'GET', `/library/assignments?${query}`)).data.pagination.total;
  const all = await total('per_page=10');
  const sampaguita = await total('section=Sampaguita&grade_level=7');
  expect(all).toBeGreaterThan(sampaguita);
  expect(await total('q=Dela+Cruz&section=Sampaguita&status=assigned')).toBeGreaterThan(0);
  // %25 arrives as a percent sign. Taken as an SQL wildcard it would match every record; taken as
  // plain text it matches none.
  expect(await total('q=%25')).toBe(0);
  expect(await total('q=SCI7-0004')).toBeGreaterThan(0);
  for (const user of ['librarian', 'adviser', 'learner']) {
    const { summary } = (await send(user, 'GET', '/library/workspace')).data;
    // The second argument names the user in the message if the count fails, since the loop checks
    // three of them.
    expect(await total('out=1', user), user).toBe(summary.assigned);
  }
});

it('tells the library once of what waits for it, until the last of it is seen to', async () => {
  const bell = async () => {
    // Only unread notices that lead into the library count, and they are sorted so that the order
    // of arrival does not matter.
    const { items } = (await send('librarian', 'GET', '/notifications?status=unread')).data;
    const links = items.map(({ link }: { link: string }) => link);
    return links.filter((link: string) => link.startsWith('/library')).sort();
  };
  // Clears whatever the sample data has waiting, so each link below comes from this test. The
  // statement for borrowing 1 has to follow the one that sets all borrowings to returned, or it
  // would be overwritten.
  school.server.db.run("UPDATE library_assignments SET approval_status = 'approved', return_status = NULL");
  school.server.db.run("UPDATE library_borrowings SET status = 'returned'");
  // Forgotten last year, and in no list of this one.
  school.server.db.run("UPDATE library_borrowings SET status = 'requested', school_year_id = 1 WHERE id = 1");
  const issued: number[] = [];
  // Two assignments are issued, but the bell must show a single link for them.
  for (const book_number of ['N-1', 'N-2']) {
    const { data } = await send('adviser', 'POST', '/library/assignments', assignment({ book_number }));
    issued.push(data.id);
  }
  const loan = await loanAtSchool();
  const { id } = (await send('learner', 'POST', '/library/borrowings', loan)).data;
  const both = ['/library/assignments?status=pending', '/library/borrowing?status=requested'];
  expect(await bell()).toEqual(both);
  const approve = (assignment?: number) =>
    send('librarian', 'POST', `/library/assignments/${assignment}/review`, { decision: 'approve' });
  await approve(issued[0]);
  // One of the two is still pending, so the link has to stay until the second is approved.
  expect(await bell()).toEqual(both);
  await approve(issued[1]);
  const cancelled = { action: 'cancel', location: loan.location };
  await send('learner', 'POST', `/library/borrowings/${id}/action`, cancelled);
  expect(await bell()).toEqual([]);

  const act = (user: string, action: string) =>
    send(user, 'POST', `/library/assignments/${issued[0]}/action`, { action, condition: 'good' });
  await act('adviser', 'request_return');
  // The link is taken from the bell itself and sent as a request, so its query is proved to find
  // exactly the book that waits. If the bell were empty, the empty path would make the check fail.
  const [link = ''] = await bell();
  const { items } = (await send('librarian', 'GET', link)).data;
  expect(items.map((item: { id: number }) => item.id)).toEqual([issued[0]]);
  await act('librarian', 'returned');
  expect(await bell()).toEqual([]);
});
