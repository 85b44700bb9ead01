/*
 * Checks the governance draft without rendering anything: how a stored record opens as a draft and
 * goes back, which drafts are refused before sending, and which texts explain periods and titles.
 * Most cases start from one shared draft, `opened`, and spread their changes over a copy, so no
 * case affects the next.
 */
import { expect, test } from 'vitest';
import type { StaffCatalogItem, TeacherDesignation } from '../governanceRecords';
import {
  type GovernanceDraft,
  governanceDraft,
  governanceProblem,
  governanceUpdate,
  periodNote,
  periodText,
  titleHint,
} from './governanceDraft';

/**
 * The items share the id 1, so these tests tell them apart by name and not by id.
 */
const item = (name: string): StaffCatalogItem => ({ id: 1, key: name, name, custom: false });

/**
 * The four `other` entries each take a different way. The coordinator is in the catalogue; the
 * Disaster Committee is not, but is known by the word “Committee”; Brigada Eskwela lacks that word
 * and is known by its catalogue entry; Canteen Manager fits neither and becomes the typed title.
 */
const designations = [
  { key: 'guidance', name: 'Guidance Designate', effective_start: '2026-06-08', effective_end: null },
  { key: 'other', name: 'Grade 8 Coordinator' },
  { key: 'other', name: 'Disaster Committee — Member' },
  { key: 'other', name: 'Brigada Eskwela — Chairman' },
  { key: 'other', name: 'Canteen Manager' },
];

/**
 * The blank status must open as “active”. Science comes from the class program alone and is left
 * out of the draft's areas, while English also has the source `head_teacher` and is kept.
 */
const opened = governanceDraft({
  teacher: {
    id: 1,
    name: 'Reyes, Ana',
    designations,
    employment_status: '',
    employment_status_reason: 'old',
  },
  functions: [],
  subjectAreas: {
    catalog: [],
    areas: [
      { key: 'science', name: 'Science', sources: ['class_program'] },
      { key: 'english', name: 'English', sources: ['class_program', 'head_teacher'] },
    ],
  },
  catalogs: {
    positions: [],
    coordinatorships: [item('Grade 8 Coordinator')],
    subject_areas: [],
    committees: [item('Brigada Eskwela')],
  },
});

test('opens a stored list as functions, coordinatorships and committee seats, and stores the same', () => {
  expect(opened).toMatchObject({
    coordinatorships: ['Grade 8 Coordinator'],
    committees: [
      { name: 'Disaster Committee', role: 'Member' },
      { name: 'Brigada Eskwela', role: 'Chairman' },
    ],
    otherTitle: 'Canteen Manager',
    start: '2026-06-08',
    status: 'active',
    areas: ['english'],
  });
  const { designations: stored, ...rest } = governanceUpdate(opened);
  // Both sides are sorted because storing moves coordinatorships and committee seats behind the
  // functions. What matters is that no entry is lost or altered.
  expect(stored.map(({ key, name }) => `${key}: ${name}`).sort()).toEqual(
    designations.map(({ key, name }) => `${key}: ${name}`).sort(),
  );
  // The stored reason “old” must not survive: an active teacher has no reason for leaving.
  expect(rest).toMatchObject({ employment_status: 'active', employment_status_reason: null });
});

// The shared draft starts on 2026-06-08, so an end of 2026-06-07 is one day too early; with the
// start emptied there is nothing to compare, and the same end passes. A committee row is refused
// when half filled, but not when wholly blank.
test.each<[Partial<GovernanceDraft>, string | null]>([
  [{}, null],
  [{ otherTitle: ' ' }, 'Specify the exact title for the Other designation.'],
  [{ committees: [{ name: '', role: 'Member' }] }, 'Select both a committee and its role before saving.'],
  [{ committees: [{ name: '', role: '' }] }, null],
  [{ end: '2026-06-07' }, 'The designation end date cannot be before its start date.'],
  [{ start: '', end: '2026-06-07' }, null],
  [{ status: 'retired' }, 'Enter the date on which the teacher left, under Employment.'],
  [{ status: 'retired', statusDate: '2026-06-07' }, null],
])('%o is checked before it is sent', (change, problem) => {
  expect(governanceProblem({ ...opened, ...change })).toBe(problem);
});

test.each([
  ['2026-10-06', '2026-10-19', 'from Oct 6, 2026 until Oct 19, 2026'],
  [null, '2026-10-19', 'until Oct 19, 2026'],
  [null, null, ''],
])('a designation from %s until %s says so', (effective_start, effective_end, text) => {
  // A missing start drops the “from” part, and without either day the text is empty.
  expect(periodText({ effective_start, effective_end })).toBe(text);
});

test.each([
  ['Officer-in-Charge', true],
  ['OIC, Office of the Principal', true],
  ['Acting School Principal', true],
  ['OIC School Principal', false],
  ['Officer-in-Charge, School Principal', false],
  ['Canteen Manager', false],
])('whoever types “%s” reads by which title a deputy signs: %s', (title, isTold) => {
  // No hint and a hint about something else both count as false here, so the cases test only
  // whether this one title is named.
  expect(titleHint(title)?.includes('“OIC School Principal”') ?? false).toBe(isTold);
});

/**
 * The days are spread out on purpose: the head has only a start, the one in charge only an end,
 * and the principal neither. The expected text thus shows which entry a typed day goes to.
 */
const principal = { key: 'school_principal', name: 'School Principal' };
const head = { key: 'department_head', name: 'Department Head', effective_start: '2026-06-01' };
const inCharge = { ...principal, name: 'OIC School Principal', effective_end: '2026-10-19' };
const canteen = { key: 'other', name: 'Canteen Manager' };
const end = '2026-10-26';

// In the expected texts “@” stands for the day typed in the case. An end typed for the head and
// the one in charge changes only the latter, who already had an end. A new entry takes the end
// shown in the form even if nobody typed it, while the head's start alone calls for no note.
test.each([
  ['typed for all', [principal, head], [], { end }, 'School Principal until @; Department Head until @'],
  ['typed for the one that has an end', [head, inCharge], [], { end }, 'OIC School Principal until @'],
  ['typed for the new one', [principal], [canteen], { end }, 'Canteen Manager until @'],
  ['shown for the new one', [inCharge], [canteen], {}, 'Canteen Manager until Oct 19, 2026'],
  ['taken away', [inCharge], [], { end: '' }, 'OIC School Principal without a last day'],
  [
    'typed as a first day',
    [head, inCharge],
    [],
    { start: end },
    'OIC School Principal from @ until Oct 19, 2026',
  ],
  ['left alone', [head, inCharge], [], {}, null],
  ['of the first one alone', [head], [canteen], {}, null],
])('says before saving what comes of days that are %s', (_, designations, added, typed, text) => {
  const teacher = { id: 1, name: 'Reyes, Ana', designations };
  const [first]: TeacherDesignation[] = designations;
  // The form shows the days of the first designation, and what the case types is laid over them.
  // Days that are left alone thus equal the stored ones.
  const shown = { start: first?.effective_start ?? '', end: first?.effective_end ?? '' };
  const functions = [...designations, ...added];
  const draft = { ...opened, functions, otherTitle: canteen.name, coordinatorships: [], committees: [] };
  // A null text stays null, which means that no note is expected at all.
  expect(periodNote({ teacher }, { ...draft, ...shown, ...typed })).toBe(
    text && `Will be saved: ${text.replaceAll('@', 'Oct 26, 2026')}.`,
  );
});
