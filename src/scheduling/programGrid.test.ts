/*
 * Builds timetables from small made-up entries and checks the rows, the merged cards, the stacks
 * of overlapping classes and the row heights. Entries pass through the grid builder first, and the
 * height tests feed its result to the height function. A shared counter gives entries their own
 * ids, subjects and teachers, so they merge into one card only where a test makes them alike.
 */
import { describe, expect, test } from 'vitest';
import { programRowHeights } from './grid/rowHeights';
import type { ScheduleEntry } from './programEntries';
import { buildProgramGrid, type ProgramGrid, splitProgramLabel } from './programGrid';

/**
 * Rises in the tables as well as inside the tests, so expectations compare with an entry's own id
 * and not with a fixed number.
 */
let lastId = 0;

/**
 * The change is spread last and so replaces any default, including the subject and teacher that
 * keep entries apart.
 */
function entry(times: string, change: Partial<ScheduleEntry> = {}): ScheduleEntry {
  const [time_start = '', time_end = ''] = times.split('-');
  lastId += 1;
  return {
    id: lastId,
    day: 'Monday',
    time_start,
    time_end,
    subject: { id: lastId, category: 'Core' },
    teacher_id: lastId,
    section_name: 'Narra',
    grade_level: 8,
    ...change,
  };
}

const clock = (minutes: number) => `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`;
/**
 * Fixed blocks carry their kind after the times; the filter drops it for ordinary rows, which show
 * times alone.
 */
const rows = ({ slots }: ProgramGrid) =>
  slots.map(({ start, end, institutional }) =>
    [`${clock(start)}-${clock(end)}`, institutional?.kind].filter(Boolean).join(' '),
  );

const opening = '7:00-7:30 opening';
const lunch = '12:00-13:00 lunch';
const cleaning = '16:00-16:30 cleaning';

// Rows are cut at the start of a class, at each full hour from there, and at its end: 7:45 to 9:15
// gives 7:45-8:45 and 8:45-9:15. A class across noon removes the lunch block, but its rows still
// break at 12:00.
describe('the rows of the timetable', () => {
  test.each<[string, ScheduleEntry[], string[]]>([
    ['only the fixed blocks without classes', [], [opening, lunch, cleaning]],
    ['no empty hours', [entry('13:00-15:00')], [opening, lunch, '13:00-14:00', '14:00-15:00', cleaning]],
    [
      'hours that count from the start of the class',
      [entry('07:45-09:15')],
      [opening, '7:45-8:45', '8:45-9:15', lunch, cleaning],
    ],
    [
      'no block that a class crosses',
      [entry('11:30-12:30')],
      [opening, '11:30-12:00', '12:00-12:30', cleaning],
    ],
    [
      'a recess for Senior High only',
      [entry('08:30-09:30', { grade_level: 11 })],
      [opening, '8:30-9:30', '9:30-10:00 recess', lunch, cleaning],
    ],
    ['a class in the time of the recess', [entry('09:30-10:00')], [opening, '9:30-10:00', lunch, cleaning]],
  ])('has %s', (_, entries, expected) => {
    expect(rows(buildProgramGrid(entries))).toEqual(expected);
  });

  // One entry ends before it starts, two have an end or start that is no clock text (24:00 and
  // 7:5), and one names no weekday.
  test('leaves out entries without a day or time that can be shown', () => {
    const entries = [
      entry('09:00-08:00'),
      entry('23:00-24:00'),
      entry('7:5-08:00'),
      entry('08:00-09:00', { day: 'Someday' }),
    ];
    expect(buildProgramGrid(entries).entries).toEqual([]);
  });
});

test('the weekend has a column only when there is class', () => {
  // A missing list of entries counts as an empty one and still gives Monday to Friday.
  expect(buildProgramGrid(null).activeDays).toHaveLength(5);
  const { activeDays } = buildProgramGrid([entry('08:00-09:00', { day: 'Saturday' })]);
  expect(activeDays.slice(4)).toEqual(['Friday', 'Saturday']);
});

describe('occurrences at the same time', () => {
  const shared = { subject: { id: 500 }, teacher_id: 600 };
  const narra = entry('08:00-09:00', { ...shared, section_name: 'Narra 10', room: 'Room 1' });
  // The seconds and the extra spaces are deliberate: neither may keep this entry from sharing a
  // card and a room with the other.
  const acacia = entry('08:00:00-09:00', { ...shared, section_name: 'Narra 2', room: ' Room  1 ' });

  test('of one teacher and subject are one card, with the sections in the order of the program', () => {
    // The same section again under a text id: it adds no name, number or source entry to the card.
    const again = { ...acacia, id: 'row-9' };
    const [card, ...others] = buildProgramGrid([narra, acacia, again]).entries;
    expect(others).toEqual([]);
    expect(card).toMatchObject({
      section_names: ['Narra 10', 'Narra 2'],
      schedule_ids: [narra.id, acacia.id],
      source_entries: [narra, acacia],
      room: 'Room 1',
      has_multiple_locations: false,
      can_update_location: false,
    });
  });

  test('in several rooms have no room of their own', () => {
    // Having no room counts as a place of its own beside Room 1, and one entry whose room may be
    // changed is enough for the card.
    const elsewhere = { ...acacia, room: null, can_update_location: true };
    expect(buildProgramGrid([narra, elsewhere]).entries).toMatchObject([
      { room: null, has_multiple_locations: true, can_update_location: true },
    ]);
  });

  // The two parts join through their equal class dates, and the card shows those dates instead of
  // the dates of either part. The substitute has another teacher and keeps a separate card.
  test('before and after the days of a substitute are one card', () => {
    const class_dates = { effective_start: '2026-10-01', effective_end: null };
    const before = { ...narra, class_dates, effective_start: '2026-10-01', effective_end: '2026-10-11' };
    const after = { ...narra, class_dates, id: 9_000, effective_start: '2026-10-17' };
    const substitute = {
      ...narra,
      teacher_id: 601,
      effective_start: '2026-10-12',
      effective_end: '2026-10-16',
    };
    expect(buildProgramGrid([before, substitute, after]).entries).toMatchObject([
      { schedule_ids: [narra.id, 9_000], effective_start: '2026-10-01', effective_end: null },
      { teacher_id: 601, effective_end: '2026-10-16' },
    ]);
  });

  // One group with two entries: they share a stack but are not merged.
  test.each([{ teacher_id: 601 }, { is_async: true }])('that differ by %j stay apart', (change) => {
    const { groups } = buildProgramGrid([narra, { ...acacia, ...change }]);
    expect(groups.map(({ entries }) => entries.length)).toEqual([2]);
  });
});

// The first two Monday classes overlap from 8:30 to 9:00 and form a stack from 480 to 570. Its key
// ends in 540, the end of its first class. The class at 570 only touches it. Row 0 is the opening
// block, so the stack starts in row 1 and covers three rows, cut at 8:30 and 9:00.
test('classes that overlap stand in one stack, touching ones do not', () => {
  const { groups } = buildProgramGrid([
    entry('09:30-10:00'),
    entry('08:30-09:30'),
    entry('08:00-09:00'),
    entry('08:00-09:00', { day: 'Tuesday' }),
  ]);
  expect(groups).toMatchObject([
    { key: 'Monday|480|540', start: 480, end: 570, startRow: 1, span: 3, label: 'Split program' },
    { key: 'Monday|570|600', startRow: 4, span: 1, label: null },
    { key: 'Tuesday|480|540', startRow: 1, span: 2 },
  ]);
});

// The category is Core throughout, so the grades alone decide the label here; a single class gets
// none.
test.each([
  [[12, 12], 'TVL program'],
  [[11, 11], 'TechPro program'],
  [[11, 12], 'Split program'],
  [[12], null],
])('a stack of grades %j is a %s', (grades, label) => {
  expect(splitProgramLabel(grades.map((grade_level) => entry('08:00-09:00', { grade_level })))).toBe(label);
});

describe('row heights', () => {
  const tvl = { subject: { id: 1, category: 'TVL' }, grade_level: 12 };
  // The subject is the same, but each entry keeps its own teacher id, so these stay three cards in
  // one stack.
  const split = ['08:00-09:00', '08:00-09:00', '08:00-09:00'].map((times) => entry(times, tvl));
  // Finds the row that starts at 8:00 (480 minutes), since fixed blocks come before it in the
  // list.
  const hourOf = (entries: ScheduleEntry[], layout = {}) => {
    const grid = buildProgramGrid(entries);
    return programRowHeights(grid, layout)[grid.slots.findIndex(({ start }) => start === 480)];
  };

  // Only specialized classes at once make the hour taller; regular ones, and the teacher view,
  // keep the 156 of a single class.
  test.each([
    ['one class', [entry('08:00-09:00')], {}, 156],
    ['one class in the time grid', [entry('08:00-09:00')], { compact: false }, 198],
    ['a short class', [entry('08:00-08:10')], {}, 48],
    ['three specialized classes at once', split, {}, 392],
    ['three in the time grid', split, { compact: false }, 492],
    ['three in a teacher program', split, { teacherView: true }, 156],
    ['regular classes at once', [entry('08:00-09:00'), entry('08:00-09:00')], {}, 156],
  ])('%s', (_, entries, layout, height) => {
    expect(hourOf(entries, layout)).toBe(height);
  });

  test('a split stack stretches every row', () => {
    const grid = buildProgramGrid(split);
    // Row 0 is the opening block, outside the stack, and it still grows.
    expect(programRowHeights(grid)[0]).toBe(196);
  });
});
