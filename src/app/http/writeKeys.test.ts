/*
 * Checks that a write repeated after a lost reply takes effect once, with the API functions
 * talking to a line from openLineToSchool whose `db` the tests read and change directly. Setting
 * `weather` to 'reply lost' makes a call reject although its write is done; 'fine' lets answers
 * through again. These tests send a write, repeat or change it, and then look at what is stored.
 * The last one needs no line: it runs openWrite alone against a stubbed tab store.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { importExamScores } from '@/class-record/api';
import { getHealthServices, saveServiceRecords } from '@/health/api';
import { getSelfBorrowOptions, requestItem } from '@/resources/borrowing/api';
import { saveCalendarEvent } from '@/scheduling/calendarApi';
import { getMyReview, postProposal } from '@/scheduling/review/api';
import { openLineToSchool } from './testLine';

type Line = Awaited<ReturnType<typeof openLineToSchool>>;

afterEach(() => vi.unstubAllGlobals());

const addEvent = (_line: Line, title: string) =>
  saveCalendarEvent({
    title,
    event_date: '2026-10-09',
    end_date: null,
    event_type: 'school_day',
    class_session: 'full_day',
    is_class_day: true,
    notes: '',
    term: null,
    section_ids: [],
  });

/** Into a class record of the teacher. */
function importExam({ db }: Line, title: string) {
  const load = db.get<{ id: number }>(
    `SELECT l.id FROM teaching_loads l JOIN users u ON u.teacher_id = l.teacher_id
     WHERE u.username = 'teacher' ORDER BY l.id`,
  );
  const exam = { title, highest_possible_score: 50, exam_type: 'term_exam', scores: [] } as const;
  return importExamScores(load?.id ?? 0, 2, { ...exam, scores: [] });
}

test.each([
  ['a calendar event', 'principal', addEvent, 'calendar_events'],
  ['an examination', 'teacher', importExam, 'grade_items'],
])('%s is there once after a lost reply, also when it was changed since', async (_what, user, add, table) => {
  const line = await openLineToSchool(user);
  line.weather = 'reply lost';
  await expect(add(line, 'Intramurals')).rejects.toThrow();
  await expect(add(line, 'Intramurals')).rejects.toThrow();
  line.weather = 'fine';
  // The new title makes new content, so openWrite adds a second key and can name the first in
  // X-Replaces-Key; the server refuses with 409 instead of adding another row.
  await expect(add(line, 'Intramurals 2026')).rejects.toMatchObject({ response: { status: 409 } });
  // The pattern matches both titles, so a second row under either would show up.
  const found = line.db.all(`SELECT title FROM ${table} WHERE title LIKE 'Intramurals%'`);
  expect(found).toEqual([{ title: 'Intramurals' }]);
  line.close();
});

/**
 * `time_end` is what the test changes between tries, 16:50 and then 17:00; the rest of the
 * proposal is built the same way.
 */
async function proposeClass(_line: Line, time_end: string) {
  const { teacher, school_year, sections, subjects } = await getMyReview();
  const [section] = sections;
  const subject = subjects.find(({ grade_level }) => grade_level === section?.grade_level);
  const place = { section_id: section?.id ?? 0, subject_id: subject?.id ?? 0, room: '', semester: 2 };
  const hour = { day_of_week: 'Saturday', time_start: '16:00', time_end };
  return postProposal({ ...place, ...hour, teacher_id: teacher.id, school_year_id: school_year.id });
}

async function askForItem(line: Line, purpose: string) {
  const { schedules, geofence } = await getSelfBorrowOptions();
  const item = line.db.get<{ id: number }>("SELECT id FROM inventory_items WHERE name = 'Multimeter'");
  const { latitude = 0, longitude = 0 } = geofence ?? {};
  return requestItem({
    item_id: item?.id ?? 0,
    equipment_number: '',
    serial_number: '',
    item_description: '',
    schedule_key: schedules[2]?.key ?? '',
    signatory_choice: 'both',
    purpose,
    location: { latitude, longitude, accuracy_meters: 12, captured_at: '2026-10-06T01:05:00Z' },
  });
}

test.each([
  ['a class that a teacher proposes', 'teacher', proposeClass, ['16:50', '17:00'], 'schedule_requests'],
  ['an item that a learner asks for', 'learner', askForItem, ['Experiment', 'Project'], 'borrowing_requests'],
] as const)('%s is there once, too', async (_what, user, add, [first, changed], table) => {
  const line = await openLineToSchool(user);
  // The tables may hold rows from the start, so only the difference counts: one more after two
  // tries.
  const count = () => line.db.get<{ n: number }>(`SELECT COUNT(*) AS n FROM ${table}`)?.n ?? 0;
  const before = count();
  line.weather = 'reply lost';
  await expect(add(line, first)).rejects.toThrow();
  line.weather = 'fine';
  await expect(add(line, changed)).rejects.toMatchObject({ response: { status: 409 } });
  expect(count()).toBe(before + 1);
  line.close();
});

test.each(['Intramurals', 'Intramurals 2026'])(
  'whoever presses again after a colleague has removed it is told, and then adds “%s” anew',
  async (title) => {
    const line = await openLineToSchool('principal');
    line.weather = 'reply lost';
    await expect(addEvent(line, 'Intramurals')).rejects.toThrow();
    line.weather = 'fine';
    // Deleted in the database, not through the client, so nothing here calls forgetOpenWrites and
    // the key of the lost try is still open.
    line.db.run("DELETE FROM calendar_events WHERE title = 'Intramurals'");
    const told = { message: expect.stringMatching(/removed since/) };
    await expect(addEvent(line, title)).rejects.toMatchObject({ response: { status: 409, data: told } });
    // The refusal has ended the old try: the same call now adds the event, under the old title as
    // well as the changed one.
    await addEvent(line, title);
    expect(line.db.all("SELECT title FROM calendar_events WHERE title LIKE 'Intramurals%'")).toEqual([
      { title },
    ]);
    line.close();
  },
);

test('what is entered again after something else is saved, though the first try had no answer', async () => {
  const line = await openLineToSchool('nurse');
  const list = await getHealthServices({}, { scope: {} });
  const [learner] = list.students;
  const of = { section_id: list.selected_section_id ?? 0, category_id: list.selected_category_id ?? 0 };
  const enter = (result: 'with_findings' | 'declined') => {
    const entry = { student_id: learner?.id ?? 0, result, findings: 'Caries' };
    return saveServiceRecords({ ...of, service_date: '2026-10-06', records: [entry] }, []);
  };
  line.weather = 'reply lost';
  await expect(enter('with_findings')).rejects.toThrow();
  line.weather = 'fine';
  // This different result for the same learner comes between two equal ones. If the third call
  // still went under the key of the first, the server would take it as done and 'declined' would
  // stay.
  await enter('declined');
  await enter('with_findings');
  const { students } = await getHealthServices({}, { scope: {} });
  expect(students[0]?.service).toMatchObject({ result: 'with_findings' });
  line.close();
});

test('a page that is reloaded before the answer sends the same write under the same key', async () => {
  const stored = new Map<string, string>();
  const sessionStorage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => void stored.set(key, text),
  };
  vi.stubGlobal('window', { sessionStorage });
  async function press(score: number) {
    // A fresh module reads its open writes from the store again, as after a reload; without this
    // the map in memory would keep the key and the store would go untested.
    vi.resetModules();
    const { openWrite } = await import('./writeKeys');
    return openWrite({ method: 'post', url: '/payments', params: {}, data: { note: 'Ana Reyes', score } });
  }
  const first = await press(1);
  expect([...stored.values()].join()).not.toContain('Ana');
  const again = await press(1);
  expect(again.headers).toEqual(first.headers);
  // Without `about` the subject is made from the content, so a score of 2 opens a write of its
  // own, with a new key and nothing to replace.
  expect((await press(2)).headers).not.toEqual(first.headers);
  // Deletes the entry and saves, so the next press with score 1 finds none and draws a new key.
  again.answered();
  expect((await press(1)).headers).not.toEqual(first.headers);
});
