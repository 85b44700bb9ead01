/*
 * Runs the whole page in a browser against a test server and checks what the user sees and which
 * requests were sent. Each built program names its only subject after its section or teacher and
 * the term, so a visible link proves whose data is on screen. A request is first looked up in
 * `answers`, where a test places a failure, a delay or other data, and otherwise gets a built
 * program. `school` records the requests for later checks. Both are made anew before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { AccessFlags, SchoolContext } from '@/app/access/types';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { ClassProgramOptions, SectionProgram, TeacherProgram } from '../programApi';
import type { ScheduleEntry } from '../programEntries';
import { ClassProgramPage } from './ClassProgramPage';

type Reply = { status?: number; data?: unknown };

const options: ClassProgramOptions = {
  sections: [
    { id: 1, section_name: 'Narra', grade_level: 8 },
    { id: 2, section_name: 'Mabini', grade_level: 9 },
  ],
  current_term: 2,
  school_year: { id: 3, name: '2026-2027' },
};
const teachers = [
  { id: 11, lastname: 'Abad', firstname: 'Ana' },
  { id: 12, lastname: 'Cruz', firstname: 'Ben' },
];

/**
 * The one class that section and teacher programs share. Its room is deliberately absent from the
 * rooms a section program offers, so the room test also covers a present room that the list
 * doesn't know.
 */
const entry: ScheduleEntry = {
  id: 100,
  day: 'Monday',
  time_start: '08:00',
  time_end: '09:00',
  teacher_id: 11,
  room: 'Old chapel',
  can_update_location: true,
};

/** Every program holds one class, whose subject names the program and its term. */
function sectionProgram(id: number, term: string): SectionProgram {
  // An id outside `options` gives an empty name instead of an error. The closed section 4 is such
  // a case, which is why its test reads the selector and not the name of a subject.
  const section_name = options.sections.find((section) => section.id === id)?.section_name ?? '';
  return {
    section: { id, section_name, grade: { level: 8, name: 'Grade 8' } },
    entries: [{ ...entry, subject: { id: 5, name: `${section_name} in term ${term}` } }],
    days: ['Monday'],
    references: { subjects: [], teachers, rooms: [{ id: 1, room_name: 'Room 1' }] },
    can_manage: true,
  };
}

function teacherProgram(id: number, term: string): TeacherProgram {
  const teacher = teachers.find((one) => one.id === id) ?? { id };
  const subject = { id: 5, name: `Class of teacher ${id} in term ${term}` };
  return { teacher, entries: [{ ...entry, section_name: 'Narra', subject }], stats: { schedule_entries: 1 } };
}

/** Takes the place of the usual answer to the requests whose path and term it knows. */
let answers: Map<string, () => Reply | Promise<Reply>>;
let school: ReturnType<typeof startTestServer>;

/**
 * The order of the checks decides the answer: special answers come first, then one common message
 * for every request that isn't a GET, then the paths. A GET that no path check knows gets an empty
 * list of events.
 */
function answer({ method, url = '', params }: SentRequest): Reply | Promise<Reply> {
  // Path and term form the key, as in `/tavrel/class-program/sections/1 3`. A request without a
  // period leaves a trailing space, which `trim` removes, so its key is the path alone.
  const term = String(params?.period ?? '');
  const special = answers.get(`${url} ${term}`.trim());
  if (special) return special();
  if (method !== 'get') return { data: { message: 'Moved to another room.' } };
  if (url.endsWith('/photo')) return { status: 404 };
  if (url.endsWith('/options')) return { data: { data: options } };
  // The id is the last part of the path, so `/tavrel/class-program/teachers/12` gives 12.
  const id = Number(url.split('/').at(-1));
  if (url.includes('/sections/')) return { data: { data: sectionProgram(id, term) } };
  if (url.includes('/teachers/')) return { data: { data: teacherProgram(id, term) } };
  return { data: { data: { events: [] } } };
}

/**
 * Passing `undefined` for the access takes the default, the right to manage schedules; an empty
 * object takes that default away. Special answers for the first load must be set before this call.
 */
async function open(
  address = '/class-program',
  access: Partial<AccessFlags> = { canManageSchedules: true },
  context?: SchoolContext,
) {
  const { screen } = await openInWorkspace(<ClassProgramPage />, address, { access, context });
  // The check is repeated until the link is visible or time runs out, so a test can use it to wait
  // for a program to load.
  const shows = (subject: string) =>
    expect.element(screen.getByRole('link', { name: subject })).toBeVisible();
  return { screen, shows };
}

// The map must be new for each test, or a failure set by one test would answer the requests of the
// next. The wide viewport gives all tests the same page width.
beforeEach(async () => {
  await page.viewport(1280, 900);
  answers = new Map();
  school = startTestServer(answer);
});

test('after quick changes only the last choice is shown, whichever reply comes last', async () => {
  let answerLate = (_: Reply) => {};
  // The promise stays open until the test calls `answerLate`, which becomes the real `resolve`
  // only once the page has sent the request for term 3.
  answers.set('/tavrel/class-program/sections/1 3', () => new Promise((resolve) => (answerLate = resolve)));
  const { screen, shows } = await open();
  await shows('Narra in term 2');
  await screen.getByRole('combobox', { name: 'Term' }).selectOptions('3');
  // Seeing the loading panel shows that term 3 is still pending when term 1 is chosen, so the two
  // requests really overlap.
  await expect.element(screen.getByText('Loading the class program')).toBeVisible();
  await screen.getByRole('combobox', { name: 'Term' }).selectOptions('1');
  await shows('Narra in term 1');
  answerLate({ data: { data: sectionProgram(1, '3') } });
  // The pause gives the late reply time to reach the page. Without it the last check could pass
  // before a wrong program had been drawn.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await shows('Narra in term 1');
});

// Both names of the parameter must lead to section 2 and term 3. The teacher's id in the context
// must not make the page open at the teacher's own program instead.
test.each(['section', 'section_id'])('a link opens its %s and term, also for a teacher', async (name) => {
  const { screen, shows } = await open(`/class-program?${name}=2&term=3`, undefined, { teacher: { id: 11 } });
  await shows('Mabini in term 3');
  await expect.element(screen.getByLabelText('Grade level')).toHaveDisplayValue('Grade 9');
  await expect.element(screen.getByLabelText('Subsection')).toHaveDisplayValue('Mabini');
  // Without a grade the programs of both sections are shown, hence two articles, and the term from
  // the link stays in force.
  await screen.getByLabelText('Grade level').selectOptions('');
  await shows('Narra in term 3');
  expect(screen.getByRole('article').filter({ hasText: 'CLASS PROGRAM' }).elements()).toHaveLength(2);
});

test('"Try again" loads the teacher program that failed, and no other stands under the name', async () => {
  const { screen, shows } = await open('/class-program?view=teacher');
  await shows('Class of teacher 11 in term 2');
  answers.set('/tavrel/class-program/teachers/12 2', () => ({
    status: 500,
    data: { message: 'No program.' },
  }));
  await userEvent.fill(screen.getByRole('combobox', { name: 'Teacher' }), 'cruz, ben');
  await expect.element(screen.getByText('No program.')).toBeVisible();
  // The selector already names teacher 12 here, so the classes of teacher 11 must not remain under
  // that name.
  expect(screen.getByText('Class of teacher 11 in term 2').query()).toBeNull();
  answers.clear();
  // Marks the end of the earlier requests, so that the check below sees only what the retry sends:
  // the failed program, and not the options or the section again.
  const before = school.requests.length;
  await screen.getByRole('button', { name: 'Try again' }).click();
  await shows('Class of teacher 12 in term 2');
  expect(school.urls().slice(before)).toEqual(['/tavrel/class-program/teachers/12']);
});

test('moves a class to another room; a refusal is shown where the room was chosen', async () => {
  const { screen, shows } = await open();
  await shows('Narra in term 2');
  await screen.getByRole('button', { name: /^Narra in term 2, Monday/ }).click({ force: true });
  await screen.getByRole('button', { name: 'Update location' }).click();
  const room = screen.getByLabelText('Room / location');
  await expect.element(room).toHaveDisplayValue('Old chapel');
  await room.selectOptions('Room 1');
  await screen.getByLabelText(/Apply to all matching occurrences/).click();
  // The key has no term because the path alone identifies this request, which carries no period.
  answers.set('/tavrel/class-program/schedules/location', () => ({
    status: 403,
    data: { message: 'Not yours.' },
  }));
  await screen.getByRole('button', { name: 'Save location' }).click();
  await expect.element(screen.getByRole('dialog').getByText('Not yours.')).toBeVisible();

  // With the refusal lifted, saving again without choosing anew proves that the dialog kept both
  // the room and the reach through the failure.
  answers.clear();
  await screen.getByRole('button', { name: 'Save location' }).click();
  await expect.element(screen.getByText('Moved to another room.')).toBeVisible();
  expect(screen.getByRole('dialog').query()).toBeNull();
  // The refused attempt was a PATCH too, so the last one is the request that succeeded.
  const sent = school.requests.filter(({ method }) => method === 'patch').at(-1);
  expect(JSON.parse(sent?.data ?? '')).toEqual({ schedule_ids: [100], room: 'Room 1', apply_to_all: true });
  // One request comes from opening the page and one from the successful move. A third would mean
  // that the refusal had also reloaded the program.
  expect(school.urls().filter((url) => url.endsWith('/sections/1'))).toHaveLength(2);
});

test('archives a class only when the user agrees', async () => {
  const { screen, shows } = await open();
  await shows('Narra in term 2');
  const remove = screen.getByRole('button', { name: 'Remove Narra in term 2 schedule' });
  // A function rather than a list, because it has to read the requests afresh at each check.
  const removals = () => school.requests.filter(({ method }) => method === 'delete').map(({ url }) => url);
  await remove.click();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  await remove.click();
  // At this point one question was cancelled and a second one is open, so neither the click on the
  // button nor the cancelling may have sent anything.
  expect(removals()).toEqual([]);
  await screen.getByRole('button', { name: 'Archive' }).click();
  await expect.element(screen.getByText('Schedule entry removed.')).toBeVisible();
  expect(removals()).toEqual(['/tavrel/class-program/schedules/100']);
});

test('the dialog of a substitute takes out the week that is named', async () => {
  const program = sectionProgram(1, '2');
  const [substitute] = program.entries;
  const weeks = [
    { id: 101, effective_start: '2026-10-12', effective_end: '2026-10-16' },
    { id: 102, effective_start: '2026-11-09', effective_end: '2026-11-13' },
  ];
  // Both entries share day, time, teacher and subject and differ only in id and week. They appear
  // behind one button, and the dialog has to keep them apart.
  const entries = weeks.map((week) => ({ ...entry, ...substitute, ...week }));
  answers.set('/tavrel/class-program/sections/1 2', () => ({ data: { data: { ...program, entries } } }));
  const { screen, shows } = await open();
  await shows('Narra in term 2');
  await screen.getByRole('button', { name: /^Narra in term 2, Monday/ }).click({ force: true });
  // The second week is chosen on purpose: code that always took the first class of the card would
  // remove 101 and fail the check for 102.
  const week = screen.getByRole('listitem').filter({ hasText: 'Nov 9, 2026' });
  await week.getByRole('button', { name: 'Remove schedule' }).click();
  await screen.getByRole('button', { name: 'Archive' }).click();
  await expect.element(screen.getByText('Schedule entry removed.')).toBeVisible();
  const removed = school.requests.filter(({ method }) => method === 'delete').map(({ url }) => url);
  expect(removed).toEqual(['/tavrel/class-program/schedules/102']);
});

test('a teacher opens at the own program, which is asked for once and for the present term', async () => {
  const { screen, shows } = await open('/class-program', {}, { teacher: { id: 12 } });
  await shows('Class of teacher 12 in term 2');
  await expect.element(screen.getByRole('combobox', { name: 'Teacher' })).toBeDisabled();
  const asked = school.requests.filter(({ url }) => url?.includes('/teachers/12'));
  // The single value proves two things: the program was requested once, and that request already
  // carried the current term 2 from the options instead of going out earlier without one.
  expect(asked.map(({ params }) => params?.period)).toEqual([2]);
});

test('a subject that the next term lacks stays named in its selector', async () => {
  const { screen, shows } = await open();
  await shows('Narra in term 2');
  const subject = screen.getByRole('combobox', { name: 'Subject' });
  await subject.selectOptions('Narra in term 2');
  // Term 3 has the same section but no classes, so the chosen subject no longer occurs. The choice
  // must stay visible as “Not in this program” and not silently turn into another.
  answers.set('/tavrel/class-program/sections/1 3', () => ({
    data: { data: { ...sectionProgram(1, '3'), entries: [] } },
  }));
  await screen.getByRole('combobox', { name: 'Term' }).selectOptions('3');
  await expect.element(screen.getByText('No schedule entries')).toBeVisible();
  await expect.element(subject).toHaveDisplayValue('Not in this program');
});

test('a section that was closed is offered in the terms in which it had classes', async () => {
  // With 1 as its last term, the section is missing from the choices in term 2 and offered in term
  // 1.
  const closed = { id: 4, section_name: 'Molave (closed)', grade_level: 8, last_term: 1 };
  answers.set('/tavrel/class-program/options', () => ({
    data: { data: { ...options, sections: [...options.sections, closed] } },
  }));
  const { screen, shows } = await open();
  await shows('Narra in term 2');
  // The name has to match exactly, because a loose match for “Section” would also find the
  // “Subsection” selector.
  const section = screen.getByRole('combobox', { name: 'Section', exact: true });
  const offered = section.getByRole('option', { name: 'Molave (closed)' });
  expect(offered.query()).toBeNull();
  const term = screen.getByRole('combobox', { name: 'Term' });
  await term.selectOptions('1');
  await section.selectOptions('Molave (closed)');
  await expect.element(section).toHaveDisplayValue('Molave (closed)');
  // Going back to term 2 takes the closed section out of the choices again, so the page must fall
  // back to one that is offered, here Narra.
  await term.selectOptions('2');
  await shows('Narra in term 2');
});

test('a family sees the programs of all its learners and their teachers, and finds the way back', async () => {
  // The family role must win over the teacher's id: the page opens at the class programs, and the
  // teacher view starts with teacher 11, not with the user's own id 12.
  const parentWhoTeaches = { teacher: { id: 12 } };
  const { screen, shows } = await open('/class-program', { isFamily: true }, parentWhoTeaches);
  await shows('Narra in term 2');
  await shows('Mabini in term 2');
  expect(screen.getByRole('combobox', { name: 'Section' }).query()).toBeNull();
  const classTab = screen.getByRole('tab', { name: 'Class program' });
  // The class tab is absent while the class view is open to a family and appears in the teacher
  // view, where it is the way back.
  expect(classTab.query()).toBeNull();
  await screen.getByRole('tab', { name: 'Teacher program' }).click();
  await shows('Class of teacher 11 in term 2');
  await expect.element(screen.getByRole('combobox', { name: 'Teacher' })).toHaveValue('Abad, Ana');
  await classTab.click();
  await shows('Mabini in term 2');
});

test('staff without classes of their own can look up those of a teacher', async () => {
  const { screen, shows } = await open('/class-program', { isStaff: true });
  await screen.getByRole('tab', { name: 'Teacher program' }).click();
  await shows('Class of teacher 11 in term 2');
  // The selector is open to this user, unlike that of a teacher with an own program, for whom it
  // is disabled.
  await expect.element(screen.getByRole('combobox', { name: 'Teacher' })).toBeEnabled();
});

test('the teacher view never says that there is nothing while its first program is on the way', async () => {
  let answerLate = (_: Reply) => {};
  answers.set('/tavrel/class-program/sections/1 2', () => new Promise((resolve) => (answerLate = resolve)));
  const { screen, shows } = await open('/class-program?view=teacher');
  // Waiting for the request makes sure that `answerLate` already holds the real `resolve`; called
  // too early it would do nothing and the program would never arrive.
  await expect.poll(school.urls).toContain('/tavrel/class-program/sections/1');
  await expect.element(screen.getByText('Loading the class program')).toBeVisible();
  const texts: (string | null)[] = [];
  // The observer notes the text after each change to the elements, because a message that flashes
  // up between two states would be gone before an ordinary check looked for it.
  const watcher = new MutationObserver(() => texts.push(screen.container.textContent));
  watcher.observe(screen.container, { childList: true, subtree: true });
  answerLate({ data: { data: sectionProgram(1, '2') } });
  await shows('Class of teacher 11 in term 2');
  watcher.disconnect();
  expect(texts.filter((text) => text?.includes('No schedule entries'))).toEqual([]);
});

test('the date under “Manage” hides classes only while it is in sight', async () => {
  const program = sectionProgram(1, '2');
  // The class starts on November 9, so the date of October 12 entered below comes before it and
  // hides it.
  const entries = program.entries.map((one) => ({ ...one, effective_start: '2026-11-09' }));
  answers.set('/tavrel/class-program/sections/1 2', () => ({ data: { data: { ...program, entries } } }));
  const { screen, shows } = await open('/class-program?section=1');
  await shows('Narra in term 2');
  const manage = screen.getByRole('button', { name: 'Manage class program' });
  await manage.click();
  await screen.getByLabelText('View schedules effective on').fill('2026-10-12');
  await expect.element(screen.getByRole('link', { name: 'Narra in term 2' })).not.toBeInTheDocument();
  // The second click closes the panel. The date in it must then stop filtering, or classes would
  // be missing with no visible reason.
  await manage.click();
  await shows('Narra in term 2');
});
