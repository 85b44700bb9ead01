/*
 * Runs the whole class program page in a browser against a test server that answers from the
 * constants below. Most of the data is built around one stored class, entry 11 in section 3, and
 * one suggestion that moves it to another teacher and time. The tests reach the editor either
 * through the conflict list, with openCorrection, or directly through the schedule number in the
 * address. Each test calls serve before it opens the page, because the page loads its data from
 * that server.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { digestOf, formerValuesHeader } from '@/app/http/formerValues';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { ClassProgramPage } from '../program/ClassProgramPage';

const sections = [
  { id: 3, section_name: 'Narra', base_name: 'Narra', grade_level: 8 },
  { id: 4, section_name: 'Mabini', base_name: 'Mabini', grade_level: 9 },
];
/**
 * Room, offered terms and end date are set here but absent from the suggestion, so the save test
 * can tell whether a correction keeps what it does not change.
 */
const entry = {
  id: 11,
  day: 'Monday',
  time_start: '07:30',
  time_end: '08:15',
  subject: { id: 5, name: 'Science 8', code: 'SCI8', curriculum: 'matatag', grade_level: 8 },
  teacher: { id: 7, name: 'Ana Cruz', profile_photo_ready: false },
  teacher_id: 7,
  room: 'Room 4',
  semester: 2,
  offered_terms: [2],
  effective_end: '2026-10-30',
};
/**
 * Differs from the subject of the class in id, name and code. It is the only subject in the
 * references, so subject 5 has to come from the entry itself.
 */
const otherSubject = { ...entry.subject, id: 6, name: 'Robotics 8', code: 'ROB8' };
/**
 * Carries the id of the entry, 11, so the conflict leads back to that class in section 3, even
 * where the address names section 4.
 */
const side = {
  id: 11,
  section_id: 3,
  section_name: 'Narra',
  subject_id: 5,
  teacher_id: 7,
  day: 'Monday',
  time_start: '07:30',
  time_end: '08:15',
  room: 'Room 4',
};
const suggestion = {
  teacher_id: 8,
  teacher_name: 'Ben Lim',
  day_of_week: 'Monday',
  time_start: '09:00',
  time_end: '09:45',
  reason: 'Science, other time',
  weekly_minutes: 1305,
  program_pool: 'jhs',
};
/**
 * One teacher for each pool case in a Grade 8 class: 7 and 8 are in its pool, 9 is in none, and 10
 * is only in the other one. Only 8 is suggested.
 */
const teachers = [
  { id: 7, lastname: 'Cruz', firstname: 'Ana', employee_id: '70', level_groups: ['jhs'] },
  { id: 8, lastname: 'Lim', firstname: 'Ben', employee_id: '80', level_groups: ['jhs'] },
  { id: 9, lastname: 'Abueva', firstname: 'Liza', middlename: 'Reyes', level_groups: [], lacks_pool: true },
  { id: 10, lastname: 'Ocampo', firstname: 'Carlo', level_groups: ['shs'] },
];

/**
 * Answers by method first, then by the first fragment found in the URL, so the order of the checks
 * matters. Saves are appended to the caller's array, which the test can inspect afterwards.
 */
function serve(sent: object[]) {
  startTestServer(({ method, url = '', data, headers }) => {
    if (method === 'put') {
      // The header is read like a query string. The value for time_start is kept beside the body,
      // and is null when the header lacks it.
      const known = new URLSearchParams(headers.get(formerValuesHeader) ?? '').get('time_start');
      sent.push({ ...JSON.parse(data ?? ''), known });
      return { data: { message: 'Saved.' } };
    }
    if (url.includes('options')) {
      return {
        data: { data: { sections, current_term: 2, defaults: { school_id: 1 }, school_year: { id: 2 } } },
      };
    }
    if (url.includes('conflicts'))
      return { data: { data: [{ a: { ...side, id: 12, section_id: 5 }, b: side, kinds: ['teacher'] }] } };
    if (url.includes('suggestions')) return { data: { data: [suggestion] } };
    if (url.includes('/sections/')) {
      // The section number is the end of the path: "/3" finds Narra and "/4" finds Mabini.
      const section = sections.find(({ id }) => url.endsWith(`/${id}`));
      // The school offers the subject of the class no more.
      const references = { subjects: [otherSubject], teachers, rooms: [] };
      return {
        data: { data: { section, entries: [entry], days: ['Monday'], references, can_manage: true } },
      };
    }
    return { data: { data: { events: [], entries: [], teacher: teachers[0] } } };
  });
}

/** The editor with what is suggested for the conflict. */
async function openCorrection(address: string) {
  const { screen } = await openInWorkspace(<ClassProgramPage />, address, {
    access: { canManageSchedules: true },
  });
  await screen.getByText('Show conflicts').click();
  await screen.getByRole('button', { name: 'Suggest correction' }).click();
  await screen.getByRole('button', { name: /Ben Lim/ }).click();
  await screen.getByRole('button', { name: 'Review in editor' }).click();
  return screen;
}

test('a correction for a class of another section shows that section, with selectors that say so', async () => {
  serve([]);
  const screen = await openCorrection('/class-program?view=teacher&section=4');
  // The editor has a "Grade level" field of its own, so it is closed before the page's selectors
  // are looked up by label.
  await screen.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(screen.getByLabelText('Grade level')).toHaveDisplayValue('Grade 8');
  await expect.element(screen.getByLabelText('Subsection')).toHaveDisplayValue('Narra');
});

test('a suggested correction is saved with all that the class has besides', async () => {
  const sent: object[] = [];
  serve(sent);
  const screen = await openCorrection('/class-program?view=class');
  await screen.getByRole('button', { name: 'Save and synchronize' }).click();
  await expect.element(screen.getByText('Saved.')).toBeVisible();
  // Teacher 8 and 09:00 come from the suggestion, the other fields from the stored class. The
  // digest is of 07:30, the start before the correction, not of the new one.
  expect(sent).toMatchObject([
    {
      teacher_id: 8,
      subject_id: 5,
      time_start: '09:00',
      room: 'Room 4',
      effective_end: '2026-10-30',
      section_id: 3,
      known: digestOf('07:30'),
    },
  ]);
});

test('suggested teachers come into sight below the edge of the form', async () => {
  // A low window leaves little room beneath the button, so the suggestions must be scrolled to; at
  // least nine tenths of Ben Lim's button has to be visible.
  await page.viewport(1366, 650);
  serve([]);
  const { screen } = await openInWorkspace(<ClassProgramPage />, '/class-program?view=class&schedule=11', {
    access: { canManageSchedules: true },
  });
  const suggest = screen.getByRole('button', { name: 'Suggest teacher and time' });
  await suggest.click();
  await expect.element(screen.getByRole('button', { name: /Ben Lim/ })).toBeInViewport({ ratio: 0.9 });
});

const noPool = "Liza R. Abueva has no class program pool. Set it on the teacher's record.";
const otherPool =
  "Carlo Ocampo isn't in the JHS pool. On the teacher's record, set “Class program pool” to “Both JHS and SHS”.";

// The first three rows reach the same teacher by surname, by full name, and by surname first in
// lower case with the middle name. The last has a pool, but not that of Grade 8.
test.each([
  ['Abueva', noPool],
  ['Liza Abueva', noPool],
  ['abueva, liza reyes', noPool],
  ['Carlo Ocampo', otherPool],
])('%s, who is in no pool or another one, can’t be chosen, and the form says why', async (typed, reason) => {
  serve([]);
  const { screen } = await openInWorkspace(<ClassProgramPage />, '/class-program?view=class&schedule=11', {
    access: { canManageSchedules: true },
  });
  const dialog = screen.getByRole('dialog');
  await dialog.getByLabelText('Teacher').fill(typed);
  await expect.element(dialog.getByRole('alert')).toHaveTextContent(reason);
  // This is the complete label of a teacher in the pool. It resolves to an id, and the pool
  // message is shown only while there is none.
  await dialog.getByLabelText('Teacher').fill('Lim, Ben · 80');
  await expect.element(dialog.getByRole('alert')).not.toBeInTheDocument();
});
