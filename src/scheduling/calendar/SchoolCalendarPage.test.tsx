/*
 * Runs the whole calendar page in a browser against a small in-memory school. Requests end in
 * `answer`, which reads and changes the shared variables below, so a saved event comes back with
 * the next read of the calendar. `beforeEach` resets those variables and starts the server again;
 * a test then changes them before the request they are meant for. Most checks go by what a user
 * sees, and `writes` and `lastBody` tell what was sent.
 */
import { MemoryRouter, Outlet, Route, Routes } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setClock } from '@/app/dates/clock';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import type { CalendarEvent, SchoolCalendar } from '../calendarModel';
import { SchoolCalendarPage } from './SchoolCalendarPage';

/**
 * Read again at each request, so a test may replace the list while the page is open; the page
 * shows that only after its next read.
 */
let events: CalendarEvent[];
let canManage: boolean;
/** What the school answers to an event. */
let remark: string | null;
/** How many accounts that concerns. */
let told: number;
/** Stands before the next answers to requests of the method. */
let before: Partial<Record<string, () => Promise<unknown>>>;
let school: ReturnType<typeof startTestServer>;

/** The school's calendar: one term, from August 17 to September 4, 2026. */
function calendar(): SchoolCalendar {
  // The same events stand in the calendar and in its one term. Section 72, which the first event
  // of `beforeEach` names, is not among the sections here and so appears in the form as a closed
  // one.
  return {
    events,
    terms: [{ term: 2, start_date: '2026-08-17T00:00:00Z', end_date: '2026-09-04T00:00:00Z', events }],
    sections: [
      { id: 71, grade_level: 7, section_name: 'Rosal', grade_name: 'Grade 7' },
      { id: 81, grade_level: 8, section_name: 'Narra', grade_name: 'Grade 8' },
    ],
    summary: { events: events.length, class_days: events.filter((event) => event.is_class_day).length },
    can_manage: canManage,
    can_download_weekly_sheet: true,
  };
}

async function answer({ method, url = '', data }: SentRequest) {
  // The reply is made before the wait below, and copied, so it keeps the events as they were when
  // the request came. The test of the late calendar rests on this: made afterwards, its reply
  // would be empty as well and would prove nothing.
  const reply = { data: { data: method === 'get' ? structuredClone(calendar()) : { remark, told } } };
  // A promise that rejects here ends the request before `events` changes, so a failed deletion
  // leaves the event in place.
  await before[method ?? 'get']?.();
  if (method === 'get') return reply;
  const sent = JSON.parse(data ?? '{}');
  // Dates written year first compare correctly as text: “2026-08-01” is less than “2026-08-20”. An
  // end of null passes.
  if (sent.end_date && sent.end_date < sent.event_date) {
    return { status: 422, data: { message: 'Invalid.', errors: { end_date: ['The end comes too early.'] } } };
  }
  // “/tavrel/calendar/1” gives 1. An address whose last part is no number gives NaN, which differs
  // from every id: nothing is removed then, and the event is added as 900.
  const id = Number(url.split('/').at(-1));
  // An edit is a removal followed by an addition, so the edited event moves to the end of the
  // list. A deletion stops after the removal.
  events = events.filter((event) => event.id !== id);
  if (method !== 'delete') events.push({ ...sent, id: id || 900 });
  return reply;
}

/**
 * Reads are left out because the page reads the calendar again after a change.
 */
const writes = () => school.requests.filter(({ method }) => method !== 'get');
/**
 * Gives an empty object if nothing was written or the last write had no body.
 */
const lastBody = () => JSON.parse(writes().at(-1)?.data ?? '{}');

/**
 * Rendering this again with another `year` is how a test changes the school year. `is_current` is
 * left out, and the term cards treat that as a current year because they only compare it with
 * false.
 */
function workspace(year: number) {
  return (
    <MemoryRouter>
      <Routes>
        <Route
          element={<Outlet context={{ nimbraContext: { school: { id: 1 }, school_year: { id: year } } }} />}
        >
          <Route path="*" element={<SchoolCalendarPage />} />
        </Route>
      </Routes>
    </MemoryRouter>
  );
}

async function open() {
  const screen = await render(workspace(3));
  // `exact` makes a text match the whole name, so “Delete” does not also find “Delete Teachers’
  // training”. A pattern is matched as it is.
  const button = (name: string | RegExp) => screen.getByRole('button', { name, exact: true });
  // Waits until the calendar has been read; before that there is only the loading panel.
  await expect.element(screen.getByText('Term 2').first()).toBeVisible();
  // A locator searches anew at each use, so `dialog` can be handed out before any dialog is open.
  return { screen, button, dialog: screen.getByRole('dialog') };
}

beforeEach(async () => {
  // Some tests make the window smaller, so each one starts from this size.
  await page.viewport(1280, 900);
  canManage = true;
  remark = null;
  told = 0;
  before = {};
  // At 16:00 UTC it is already August 21 in Manila, yet the tests expect August 20: the date part
  // counts, not the moment. `is_class_day` stands once as 1 and once as true, since both forms
  // must work.
  events = [
    {
      id: 1,
      event_date: '2026-08-20T16:00:00Z',
      end_date: '2026-08-21T16:00:00Z',
      title: 'Teachers’ training',
      event_type: 'suspension',
      class_session: 'morning',
      is_class_day: 1,
      section_ids: [71, 72],
      sections: [
        { id: 71, grade_level: 7, name: 'Rosal' },
        { id: 72, grade_level: 7, name: 'Narra (closed)' },
      ],
    },
    {
      id: 2,
      event_date: '2026-09-04',
      title: 'Term 2 ends',
      event_type: 'term_end',
      class_session: 'full_day',
      is_class_day: true,
      term: 2,
      read_only: true,
    },
  ];
  school = startTestServer(answer);
});

test('the calendar opens at the present month', async () => {
  // Must come before the page is opened, as the month to show is chosen when the term card first
  // appears.
  const restoreClock = setClock(() => new Date('2026-09-02T09:00:00+08:00'));
  // So low a window cannot show both months, so September comes into view only if the page scrolls
  // to it.
  await page.viewport(1000, 400);
  const { screen } = await open();
  await expect.element(screen.getByRole('heading', { name: 'September 2026' })).toBeInViewport();
  restoreClock();
});

test.each([
  [800, '2026-09-02'],
  [700, '2026-09-02'],
  // After the last class day, the last month counts as the present one.
  [700, '2026-11-02'],
])(
  'a month that ends below the screen opens right below the title and its buttons, %i pixels wide, on %s',
  async (width, today) => {
    // Nine in the morning at +08:00 keeps the Manila date equal to the given one.
    const restoreClock = setClock(() => new Date(`${today}T09:00:00+08:00`));
    await page.viewport(width, 500);
    const { screen, button } = await open();
    const month = screen.getByRole('heading', { name: 'September 2026' });
    // The gap between the lower edge of the button and the month's heading. A negative value would
    // mean that the heading lies behind or above the buttons.
    const distance = () =>
      month.element().getBoundingClientRect().top -
      button('Add event').element().getBoundingClientRect().bottom;
    // Polled because the page scrolls in an animation frame after the calendar appears.
    await expect.poll(distance).toBeLessThan(60);
    expect(distance()).toBeGreaterThan(0);
    restoreClock();
  },
);

test('a new event for some sections is sent as entered, and then stands in the calendar', async () => {
  remark = 'Attendance was taken on 1 of these days.';
  told = 6222;
  const { screen, button, dialog } = await open();
  await button('Aug 24, 2026. Regular whole-day classes').click();
  await button('Add event on this date').click();
  await dialog.getByLabelText('Title').fill('Buwan ng Wika');
  // An emptied end date is sent as null, as the body below shows.
  await dialog.getByLabelText('End date').fill('');
  await dialog.getByLabelText('Class schedule').selectOptions('No classes');
  // The event was begun from a date of term 2, so the term is cleared here to be sent as null.
  await dialog.getByLabelText('Term').selectOptions('All terms / date-based');
  // Leaves only section 81 in the list, so “Select visible” adds just that one.
  await dialog.getByLabelText('Grade level filter').selectOptions('Grade 8');
  await button('Select visible').click();
  await button('Save event').click();

  await expect.element(button('Aug 24, 2026. Buwan ng Wika · No classes')).toBeVisible();
  // The count of accounts is shown with a thousands separator: 6222 becomes “6,222”.
  const outcome = 'School calendar updated. Learners, families and teachers are told: 6,222 accounts.';
  await expect.element(screen.getByText(outcome)).toBeVisible();
  await expect.element(dialog.getByText('Attendance was taken on 1 of these days.')).toBeVisible();
  await dialog.getByRole('button', { name: 'Okay' }).click();
  expect(dialog.query()).toBeNull();
  // Compares the whole body, so a field too many fails as well. Closing the classes sets
  // `is_class_day` to false but leaves the type at `school_day`.
  expect(lastBody()).toEqual({
    event_date: '2026-08-24',
    end_date: null,
    title: 'Buwan ng Wika',
    event_type: 'school_day',
    class_session: 'none',
    is_class_day: false,
    notes: '',
    term: null,
    section_ids: [81],
  });
});

test('an event of one day stays one when it moves, and a longer one keeps its end', async () => {
  const { button, dialog } = await open();
  await button('Aug 24, 2026. Regular whole-day classes').click();
  await button('Add event on this date').click();
  const end = dialog.getByLabelText('End date');
  await dialog.getByLabelText('Start date').fill('2026-08-19');
  // The end was equal to the start, so it moves along from August 24 to 19. Once it is set to
  // August 21 it differs from the start, and the next move to August 18 leaves it alone.
  await expect.element(end).toHaveValue('2026-08-19');
  await end.fill('2026-08-21');
  await dialog.getByLabelText('Start date').fill('2026-08-18');
  await expect.element(end).toHaveValue('2026-08-21');
});

test('a refusal is shown in the form, which keeps what was typed; what is not edited stays as it was', async () => {
  const { button, dialog } = await open();
  await button('Edit Teachers’ training').click();
  // Section 72 is not in the calendar's list, but the event has it, so it must be offered and
  // ticked.
  await expect.element(dialog.getByLabelText(/Narra \(closed\)/)).toBeChecked();
  // Lies before the start on August 20, which `answer` refuses with status 422.
  await dialog.getByLabelText('End date').fill('2026-08-01');
  await button('Save event').click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('The end comes too early.');
  await expect.element(dialog.getByLabelText('End date')).toHaveValue('2026-08-01');

  await dialog.getByLabelText('End date').fill('2026-08-25');
  await button('Save event').click();
  await expect.element(button('Aug 25, 2026. Teachers’ training · Morning classes only')).toBeVisible();
  expect(writes().at(-1)).toMatchObject({ method: 'put', url: '/tavrel/calendar/1' });
  // The start goes out without its time, and the closed section is still among the ids although
  // nobody touched it.
  expect(lastBody()).toMatchObject({
    event_date: '2026-08-20',
    event_type: 'suspension',
    section_ids: [71, 72],
  });
});

test('a type that is a day off closes the classes, until the user says otherwise', async () => {
  const { button, dialog } = await open();
  await button('Add event').click();
  const type = dialog.getByLabelText('Type');
  const session = dialog.getByLabelText('Class schedule');
  await type.selectOptions('holiday');
  await expect.element(session).toHaveValue('none');
  await type.selectOptions('activity');
  await expect.element(session).toHaveValue('full_day');
  // A session chosen by hand after the type is kept at the next change of type, unlike the one
  // that came with `holiday` above.
  await type.selectOptions('no class');
  await session.selectOptions('Morning classes only');
  await type.selectOptions('activity');
  await expect.element(session).toHaveValue('morning');
});

test('whoever enters a make-up Saturday as an activity reads what opens it', async () => {
  const { button, dialog } = await open();
  await button('Add event').click();
  const hint = dialog.getByText(/^On a weekend, only a “school day” opens classes/);
  // A Saturday. The hint depends on both date and type: “school day” removes it here, and so does
  // a Monday with the type left at `activity`.
  await dialog.getByLabelText('Start date').fill('2026-08-22');
  const type = dialog.getByLabelText('Type');
  await type.selectOptions('activity');
  await expect.element(hint).toBeVisible();
  await type.selectOptions('school day');
  await expect.element(hint).not.toBeInTheDocument();
  await type.selectOptions('activity');
  await dialog.getByLabelText('Start date').fill('2026-08-24');
  await expect.element(hint).not.toBeInTheDocument();
});

test('whoever enters a holiday without closing its classes reads that they are held', async () => {
  const { button, dialog } = await open();
  await button('Add event').click();
  const hint = dialog.getByText('Classes are held all the same. For a day off, choose “No classes”.');
  await dialog.getByLabelText('Start date').fill('2026-08-24');
  // The draft still has whole-day classes, so each of these titles contradicts it. The last one is
  // Filipino, so the wording is not recognized in English alone.
  for (const title of [
    'Special non-working holiday',
    'Class suspension: typhoon',
    'No classes',
    'Walang pasok',
  ]) {
    await dialog.getByLabelText('Title').fill(title);
    await expect.element(hint).toBeVisible();
  }
  // The hint goes away for either of two reasons: the classes are closed, or, as further down, the
  // title no longer speaks of a day off.
  await dialog.getByLabelText('Class schedule').selectOptions('No classes');
  await expect.element(hint).not.toBeInTheDocument();
  await dialog.getByLabelText('Class schedule').selectOptions('Whole day classes');
  await dialog.getByLabelText('Title').fill('Foundation Day');
  await expect.element(hint).not.toBeInTheDocument();
});

test('school days that go on over a weekend leave it closed, and the form says so', async () => {
  // From a Thursday to a Tuesday, over two weekends. Only August 29 is listed in `weekends_met`,
  // so that Saturday shows the event while August 22 remains a plain weekend.
  events = [
    {
      id: 1,
      event_date: '2026-08-20',
      end_date: '2026-09-01',
      title: 'Buwan ng Wika',
      event_type: 'school_day',
      class_session: 'full_day',
      is_class_day: true,
      weekends_met: ['2026-08-29'],
    },
  ];
  const { button, dialog } = await open();
  await expect.element(button('Aug 29, 2026. Buwan ng Wika · Whole day classes')).toBeVisible();
  await button('Aug 22, 2026. Weekend').click();
  await button('Close').click();
  await button('Edit Buwan ng Wika').click();
  const hint = dialog.getByText(/Enter a make-up class there as an event of its own\.$/);
  await expect.element(hint).toBeVisible();
  // A Sunday: the event now ends within the weekend instead of going on past it, so the hint no
  // longer applies.
  await dialog.getByLabelText('End date').fill('2026-08-23');
  await expect.element(hint).not.toBeInTheDocument();
});

test('while an event is being saved, it can neither be sent again nor closed', async () => {
  const { button, dialog } = await open();
  await button('Edit Teachers’ training').click();
  let letGo = () => {};
  // Holds the answer back until `letGo` is called. The variable gets its real function only when
  // the request arrives.
  before.put = () => new Promise<void>((go) => (letGo = go));
  await button('Save event').click();
  // `force` presses without waiting for the button to be enabled, which would otherwise hold up
  // the test while the save is running.
  await button('Save event').click({ force: true });
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Cancel')).toBeDisabled();
  letGo();
  await expect.poll(() => dialog.query()).toBeNull();
  expect(writes()).toHaveLength(1);
});

test('an event is removed only after the question, and a failure leaves its date open', async () => {
  const { screen, button } = await open();
  // Found by its name, because the question before a removal is a dialog too.
  const day = screen.getByRole('dialog', { name: 'Aug 20, 2026' });
  await button('Aug 20, 2026. Teachers’ training · Morning classes only').click();
  await button('Delete').click();
  await screen.getByRole('dialog', { name: 'Teachers’ training' }).getByText('Cancel').click();
  expect(writes()).toEqual([]);

  // Fails in `answer` before the event is taken out, so the second attempt still finds it there.
  before.delete = () => Promise.reject(new Error('cut off'));
  await button('Delete').click();
  await button('Remove').click();
  // The failure is shown inside the dialog of the date, which therefore has to be open still.
  await expect.element(day.getByRole('alert')).toBeVisible();

  before = {};
  await button('Delete').click();
  await button('Remove').click();
  await expect.element(button('Aug 20, 2026. Regular whole-day classes')).toBeVisible();
  expect(day.query()).toBeNull();
});

test('an event of the school year itself, and every event for others, can only be read', async () => {
  const { screen, button, dialog } = await open();
  expect(button('Edit Term 2 ends').query()).toBeNull();
  await expect.element(screen.getByText('Read only')).toBeVisible();
  await button('Sep 4, 2026. Term 2 ends · Whole day classes').click();
  await expect.element(dialog.getByText('School-wide')).toBeVisible();
  expect(button('Delete').query()).toBeNull();
  await button('Close').click();

  canManage = false;
  // Another school year mounts the page anew, and that makes it read the calendar with the changed
  // right.
  await screen.rerender(workspace(4));
  // Has to come before the next check, which would also pass on a page that is still loading.
  await expect.element(button(/^Aug 20/)).toBeVisible();
  expect(button(/^(Add event|Edit|Delete)/).elements()).toEqual([]);
});

test('a calendar that could not be read again stays away until it can', async () => {
  const { screen, button } = await open();
  await button('Edit Teachers’ training').click();
  // Set after the first read, so the save itself succeeds and only the reading that follows it
  // fails.
  before.get = () => Promise.reject(new Error('cut off'));
  await button('Save event').click();
  const retry = button('Try again');
  await expect.element(retry).toBeVisible();
  // The calendar from before the save must not stay on screen, as it would show the event
  // unchanged.
  expect(screen.getByText('Term 2').query()).toBeNull();
  before = {};
  await retry.click();
  await expect.element(screen.getByText('School calendar updated.')).toBeVisible();
});

test('a late calendar of the former school year is not shown', async () => {
  let letGo = () => {};
  before.get = () => new Promise<void>((go) => (letGo = go));
  const screen = await render(workspace(3));
  // The first request must have reached `answer` before `before` is emptied, or it would not be
  // held back.
  await vi.waitFor(() => expect(school.requests).toHaveLength(1));
  before = {};
  events = [];
  await screen.rerender(workspace(4));
  await expect.element(screen.getByText('No matching calendar events')).toBeVisible();
  // Releases the calendar of year 3, which still has both events, after that of year 4 is on
  // screen.
  letGo();
  // That something does not appear cannot be polled for, so the late answer gets a moment to do
  // its harm.
  await new Promise((settled) => setTimeout(settled, 50));
  await expect.element(screen.getByText('No matching calendar events')).toBeVisible();
});

test('the directory filters, pages, and counts from the start again', async () => {
  // Gives August 10 to 30, one event a day: the first a holiday, the other 20 activities. One more
  // than fits on a page, and only event 5 has notes.
  events = Array.from({ length: 21 }, (_, index) => ({
    id: index + 1,
    event_date: `2026-08-${String(index + 10)}`,
    title: `Event ${index + 1}`,
    event_type: index ? 'activity' : 'holiday',
    notes: index === 4 ? 'In the COURT' : null,
  }));
  const { screen, button } = await open();
  // The row of column headings is not counted.
  const rowCount = () => screen.getByRole('row').elements().length - 1;
  await expect.poll(rowCount).toBe(20);
  await button('Next page').click();
  await expect.poll(rowCount).toBe(1);
  // Typed on page 2, where a single result would not be found unless the page went back to the
  // first. Spaces around the text and its case make no difference.
  await screen.getByLabelText('Search events').fill(' court ');
  await expect.element(screen.getByRole('cell', { name: 'Event 5 In the COURT' })).toBeVisible();
  // Both filters apply together: event 5 matches the text but is an activity, so nothing is left.
  await screen.getByLabelText('Event type').selectOptions('holiday');
  await expect.element(screen.getByText('No matching calendar events')).toBeVisible();
});
