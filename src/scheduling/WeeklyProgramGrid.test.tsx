import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import type { ScheduleEntry } from './programEntries';
import { WeeklyProgramGrid } from './WeeklyProgramGrid';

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
const otherMath = { ...math, id: 2, section_name: 'Rizal (STEM B)' };
const cookery = { ...math, subject: { id: 6, name: 'Cookery', category: 'TVL' } };
const otherCookery = { ...cookery, id: 2, section_name: 'Rizal (STEM B)', room: null };

const actions = { onSelect: vi.fn(), onEdit: vi.fn(), onRemove: vi.fn(), onLocation: vi.fn() };

const show = (entries: ScheduleEntry[], options: { teacherView?: boolean; canManage?: boolean } = {}) =>
  render(
    <MemoryRouter>
      <WeeklyProgramGrid entries={entries} canManage {...options} {...actions} />
    </MemoryRouter>,
  );

beforeEach(async () => {
  vi.clearAllMocks();
  startTestServer();
  await page.viewport(1280, 800);
});

test('opens a class by a press anywhere on its card but on its links, actions and kind', async () => {
  const screen = await show([math]);
  const card = screen.getByRole('article');
  await screen.getByRole('img', { name: 'Core subject' }).click();
  for (const name of ['Mathematics', 'ANA CRUZ', 'Room 1']) await screen.getByRole('link', { name }).click();
  await screen.getByRole('button', { name: 'Update room or location for Mathematics' }).click();
  await screen.getByRole('button', { name: 'Remove Mathematics schedule' }).click();
  expect(actions.onSelect).not.toHaveBeenCalled();
  expect(actions.onLocation).toHaveBeenCalledWith(math);
  expect(actions.onRemove).toHaveBeenCalledWith(math);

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
  const buttons = [...screen.container.querySelectorAll('.program-card__actions button')];
  expect(buttons.map((button) => button.getAttribute('aria-label'))).toEqual(labels);
});

test('names the place where a class meets, and the section that comes', async () => {
  const screen = await show([
    math,
    otherMath,
    { ...math, id: 3, day: 'Tuesday', room: null },
    { ...math, id: 4, day: 'Wednesday', room: 'Science Laboratory' },
  ]);
  const places = [...screen.container.querySelectorAll('.program-card__place')].map(
    (place) => place.textContent,
  );
  expect(places).toEqual(['RizalRoom 1', 'Rizal (STEM A)', 'Rizal (STEM A)Science Laboratory']);
});

test('a phone shows the chosen day, and the first when it has none', async () => {
  await page.viewport(390, 800);
  const screen = await show([math, { ...otherMath, day: 'Saturday' }]);
  const onSaturday = screen.getByRole('button', { name: /^Mathematics, Saturday/ });
  expect(onSaturday.query()).toBeNull();
  await screen.getByRole('button', { name: 'Saturday', exact: true }).click();
  await expect.element(onSaturday).toBeVisible();
  expect(screen.getByText('Flag Ceremony').query()).not.toBeVisible();

  await screen.rerender(
    <MemoryRouter>
      <WeeklyProgramGrid entries={[math]} />
    </MemoryRouter>,
  );
  await expect.element(screen.getByText('Flag Ceremony')).toBeVisible();
});
