/*
 * Renders the weekly grid in a real browser and checks what it offers, what it prints and which
 * day it shows. A handful of entries built from one another vary only in what a case is about, and
 * the tests read the outcome from accessible names, from the text of the cards or from measured
 * boxes. Clock, server, viewport and action mocks are set anew before each test, so a test that
 * needs a phone or another date changes them itself after that.
 */
import { flushSync } from 'react-dom';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setClock } from '@/app/dates/clock';
import { startTestServer } from '@/app/http/testServer';
import type { ScheduleEntry } from './programEntries';
import { WeeklyProgramGrid } from './WeeklyProgramGrid';

/**
 * The entry that the others are spread from: a Core subject on a Monday, with no effective dates.
 * A change here reaches nearly every expected label below.
 */
const math: ScheduleEntry = {
  id: 1,
  day: 'Monday',
  time_start: '08:00',
  time_end: '09:00',
  subject: { id: 5, name: 'Mathematics', code: 'MATH', category: 'Core' },
  section_name: 'Rizal (STEM A)',
  teacher: { id: 4, name: 'Ana Cruz', profile_photo_ready: false },
  room: 'Room 1',
  can_update_location: true,
};
/**
 * Differs from the first entry by id and section only, so that the grid can show both as one card.
 */
const otherMath = { ...math, id: 2, section_name: 'Rizal (STEM B)' };
/**
 * Keeps the id of the mathematics entry, so the two can't stand in one list as separate classes.
 * The TVL category is what makes the cases below treat it as specialized.
 */
const cookery = { ...math, subject: { id: 6, name: 'Cookery', category: 'TVL' } };
const otherCookery = { ...cookery, id: 2, section_name: 'Rizal (STEM B)', room: null };
/**
 * Both have effective dates, Monday to Friday of one week each, which the labels then print as Oct
 * 12–16 and Nov 9–13.
 */
const week = { ...math, effective_start: '2026-10-12', effective_end: '2026-10-16' };
const laterWeek = { ...math, id: 2, effective_start: '2026-11-09', effective_end: '2026-11-13' };

/**
 * Shared by all tests, so their calls are cleared before each one; otherwise the checks for
 * exactly one call would count earlier tests.
 */
const actions = { onSelect: vi.fn(), onEdit: vi.fn(), onRemove: vi.fn(), onLocation: vi.fn() };

/**
 * The options come after canManage and can switch it off, as the viewer case does. The router is
 * needed because cards contain links.
 */
const show = (entries: ScheduleEntry[], options: { teacherView?: boolean; canManage?: boolean } = {}) =>
  render(
    <MemoryRouter>
      <WeeklyProgramGrid entries={entries} canManage {...options} {...actions} />
    </MemoryRouter>,
  );

let restoreClock: () => void;
afterEach(() => restoreClock());
// October 5, 2026 is a Monday, the day of the base entry, so a phone starts on a day that has a
// class. The viewport is wide here; the phone tests narrow it before they render.
beforeEach(async () => {
  vi.clearAllMocks();
  // A phone opens with the classes of the day.
  restoreClock = setClock(() => new Date('2026-10-05T07:00:00+08:00'));
  startTestServer();
  await page.viewport(1280, 800);
});

test('opens a class by a press anywhere on its card but on its links, actions and kind', async () => {
  const screen = await show([cookery]);
  const card = screen.getByRole('article');
  await screen.getByRole('button', { name: 'TVL subject' }).click();
  // The links, like the buttons pressed around them, lie inside the card, so each press would also
  // select the class if the card didn't tell them apart.
  for (const name of ['Cookery', 'ANA CRUZ', 'Room 1']) await screen.getByRole('link', { name }).click();
  await screen.getByRole('button', { name: 'Update room or location for Cookery' }).click();
  await screen.getByRole('button', { name: 'Remove Cookery schedule' }).click();
  expect(actions.onSelect).not.toHaveBeenCalled();
  expect(actions.onLocation).toHaveBeenCalledWith(cookery);
  expect(actions.onRemove).toHaveBeenCalledWith(cookery);

  // The time is plain text on the card, so this press must select. The click is forced because it
  // need not land on the text itself: whatever part of the card receives it counts. The card hands
  // over a group with the ids of its entries, here just 1, and not the entry itself.
  await card.getByText('8:00 AM–9:00 AM').click({ force: true });
  expect(actions.onSelect).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ schedule_ids: [1] }));
});

test.each<[string, ScheduleEntry[], { teacherView?: boolean; canManage?: boolean }, string[]]>([
  [
    'several regular classes at once as one',
    [math, otherMath],
    {},
    ['Update room or location for Mathematics', 'Edit Mathematics schedule', 'Remove Mathematics schedule'],
  ],
  [
    'every class of a specialized subject',
    [cookery, { ...otherCookery, can_update_location: false }],
    {},
    [
      'Update Rizal (STEM A) location',
      'Edit Rizal (STEM A) schedule',
      'Remove Rizal (STEM A) schedule',
      'Edit Rizal (STEM B) schedule',
      'Remove Rizal (STEM B) schedule',
    ],
  ],
  [
    'each section of a specialized class by its name alone when all meet on the same days',
    [cookery, otherCookery].map((entry) => ({ ...entry, effective_end: '2026-11-13' })),
    { teacherView: true },
    ['Update Rizal (STEM A) location', 'Update Rizal (STEM B) location'],
  ],
  [
    'each week of a substitute',
    [week, laterWeek],
    {},
    [
      'Update room or location for Mathematics, Oct 12–16',
      'Edit Mathematics schedule, Oct 12–16',
      'Remove Mathematics schedule, Oct 12–16',
      'Update room or location for Mathematics, Nov 9–13',
      'Edit Mathematics schedule, Nov 9–13',
      'Remove Mathematics schedule, Nov 9–13',
    ],
  ],
  ['only the place to a teacher', [math], { teacherView: true }, ['Update room or location for Mathematics']],
  [
    'only the place of an asynchronous class',
    [{ ...math, is_async: true }],
    {},
    ['Update room or location for Mathematics'],
  ],
  ['nothing to a viewer', [{ ...math, can_update_location: false }], { canManage: false }, []],
])('offers to change %s', async (_, entries, options, labels) => {
  const screen = await show(entries, options);
  // Labels are compared as a whole list in document order, so a surplus button or a changed order
  // fails as well as a missing one.
  const buttons = [...screen.container.querySelectorAll('.program-card__actions button')];
  expect(buttons.map((button) => button.getAttribute('aria-label'))).toEqual(labels);
});

test('takes out the week that is named', async () => {
  const screen = await show([week, laterWeek]);
  await screen.getByRole('button', { name: 'Remove Mathematics schedule, Nov 9–13' }).click();
  // The two weeks share subject, section and hours, so only the exact entry shows that the right
  // one would be removed.
  expect(actions.onRemove).toHaveBeenCalledExactlyOnceWith(laterWeek);
});

test.each<[string, ScheduleEntry[], boolean, string[]]>([
  ['a regular class at its section', [math, otherMath], false, ['Rizal']],
  ['a regular class for its teacher', [math], true, ['Rizal | Rizal']],
  ['a specialized class in its room', [cookery], false, ['Rizal (STEM A) | Room 1']],
  ['a specialized class for its teacher', [cookery], true, ['Rizal | Room 1']],
  [
    'each of several specialized classes',
    [cookery, otherCookery],
    false,
    ['Rizal (STEM A) | Room 1', 'Rizal (STEM B) | Room TBA'],
  ],
  [
    'a specialized class that is elsewhere for some days',
    [cookery, { ...week, subject: cookery.subject, id: 2, room: 'Gym' }],
    false,
    ['Rizal (STEM A) | Room 1', 'Rizal (STEM A) | Gym | Oct 12–16'],
  ],
  [
    'an asynchronous class nowhere',
    [{ ...cookery, is_async: true, room: null }],
    false,
    ['Rizal (STEM A) | Asynchronous · no physical room'],
  ],
])('places %s', async (_, entries, teacherView, places) => {
  const screen = await show(entries, { teacherView });
  // Joins the direct children of each place with a bar and leaves out the buttons. A specialized
  // class thus reads as "Rizal (STEM A) | Room 1", and dates, where there are any, follow as a
  // third part.
  const shown = [...screen.container.querySelectorAll('.program-card__place')].map((place) =>
    [...place.querySelectorAll(':scope > :not(.program-card__actions)')]
      .map(({ textContent }) => textContent)
      .join(' | '),
  );
  expect(shown).toEqual(places);
});

test('a phone shows the chosen day, and the first when it has none', async () => {
  await page.viewport(390, 800);
  const screen = await show([math, { ...otherMath, day: 'Saturday' }]);
  const onSaturday = screen.getByRole('button', { name: /^Mathematics, Saturday/ });
  // Looking up by role passes over hidden elements, so a class of another day isn't found at all,
  // while the lookup by text further down finds the hidden block and has to ask for visibility.
  expect(onSaturday.query()).toBeNull();
  await screen.getByRole('button', { name: 'Saturday', exact: true }).click();
  await expect.element(onSaturday).toBeVisible();
  expect(screen.getByText('Flag Ceremony').query()).not.toBeVisible();

  // Saturday is still the pressed day, but no entry falls on it any longer. The grid then falls
  // back to its first day, Monday, where the ceremony stands.
  await screen.rerender(
    <MemoryRouter>
      <WeeklyProgramGrid entries={[math]} />
    </MemoryRouter>,
  );
  await expect.element(screen.getByText('Flag Ceremony')).toBeVisible();
});

test('a phone that was left open shows the classes of the new day, until another one is pressed', async () => {
  await page.viewport(390, 800);
  // One class for each day, with the index as id, so that the name of the visible card tells which
  // day is shown.
  const days = ['Monday', 'Tuesday', 'Wednesday', 'Thursday'];
  const screen = await show(days.map((day, id) => ({ ...math, id, day })));
  // Moves the clock and then lets the page believe that it came back into view, which is when it
  // looks at the date again.
  const returnOn = (date: string) => {
    setClock(() => new Date(`${date}T07:00:00+08:00`));
    // Each day is drawn, as it is with a night in between.
    flushSync(() => document.dispatchEvent(new Event('visibilitychange')));
  };
  const isShown = (day: string) =>
    expect.element(screen.getByRole('button', { name: new RegExp(`^Mathematics, ${day}`) })).toBeVisible();
  const press = (day: string) => screen.getByRole('button', { name: day, exact: true }).click();

  // Pressing the day that is already today holds nothing: the choice is dropped at once, and the
  // next morning shows Tuesday.
  await press('Monday');
  returnOn('2026-10-06');
  await isShown('Tuesday');
  // To see what to bring tomorrow.
  await press('Wednesday');
  // The pressed Wednesday has now become today, so the choice ends here. That is why Thursday
  // follows by itself.
  returnOn('2026-10-07');
  await isShown('Wednesday');
  returnOn('2026-10-08');
  await isShown('Thursday');
  // Tuesday is pressed on a Thursday and the page returns on the following Monday. No Tuesday was
  // seen in between, so the choice still holds.
  await press('Tuesday');
  returnOn('2026-10-12');
  await isShown('Tuesday');
});

// Cards in the same hour share the width of one day, and long names wrap. The lesson lasts 45
// minutes and the viewport is narrower than in the other wide tests, which leaves little room for
// the name.
test.each([2, 3])('names the teacher on each of %i cards that share an hour', async (cards) => {
  await page.viewport(1000, 800);
  const teachers = ['Ferdinand G. Macalintal Jr.', 'Maria Lourdes S. Reyes', 'Nestor U. Calingasan'];
  const entries = teachers.slice(0, cards).map((name, index) => ({
    ...math,
    id: index + 1,
    time_end: '08:45',
    teacher: { id: index + 1, name, profile_photo_ready: false },
    effective_start: '2026-10-12',
    effective_end: '2026-10-16',
  }));
  const screen = await show(entries);
  for (const card of screen.getByRole('article').elements()) {
    // A card without the link gives undefined here, and the height check below fails instead of
    // skipping it.
    const name = card.querySelector('.program-card__teacher a')?.getBoundingClientRect();
    expect(name?.height).toBeGreaterThan(0);
    expect(name?.bottom).toBeLessThanOrEqual(card.getBoundingClientRect().bottom);
  }
});
