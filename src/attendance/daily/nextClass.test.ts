/*
 * Puts one shown class on a page, lets the time run and checks where the page goes. Each case
 * describes the class, its marks and how it was chosen, and maps times to expected names. "Rosal"
 * means another section, a subject means a period of the section shown, and undefined means that
 * the page stays. No state passes from one time to the next: each is a fresh call with the same
 * situation.
 */
import { expect, test } from 'vitest';
import type { DailyRoster } from '../dailyRoster';
import type { AttendanceMark } from '../marks';
import { nextClass } from './nextClass';

/**
 * The user's id. Periods with another `teacher_id` are a colleague's, and that decides whether a
 * class without marks may be left.
 */
const teacher = 4;
const period = (id: number, time_start: string, time_end: string, teacher_id: number) => ({
  class_schedule_id: id,
  subject_name: `Subject ${id}`,
  time_start,
  time_end,
  teacher_id,
});
// The adviser's own class begins with a colleague's lesson, and has English with her at 9:00.
const math = period(1, '07:30', '08:15', 5);
const science = period(2, '08:15', '09:00', 6);
const english = period(3, '09:00', '09:45', teacher);
/**
 * The section has no period from 9:45 to 10:45. In that gap the page can only stay or go to the
 * other section.
 */
const music = period(4, '10:45', '11:30', 6);
// From 9:45 she teaches another one.
const elsewhere = { section: { id: 8, name: 'Rosal' }, schedules: [period(5, '09:45', '10:30', teacher)] };
const schedules = [math, science, english, music];
const advisory = { section: { id: 7, name: 'Sampaguita' }, schedules };

const marked = (...marks: (AttendanceMark | null)[]) =>
  marks.map((status, index) => ({ id: index + 1, name: `Learner ${index + 1}`, status }));
/**
 * An absence counts as a mark like any other, so this class is complete and may be left once it is
 * over.
 */
const all = marked('present', 'absent');
/**
 * One missing mark is enough to hold the page, even long after the period has ended.
 */
const some = marked('present', null);
/**
 * Without any mark the class counts as untouched if it is a colleague's or came by itself; the
 * page may then leave it before all are marked.
 */
const none = marked(null, null);

type Case = {
  shows?: DailyRoster['selected_schedule'];
  with?: DailyRoster['students'];
  roster?: Partial<DailyRoster>;
  /** Whether this very period was chosen, or the section. */
  isPeriod?: boolean;
  /**
   * With `isPeriod` but without this time, the case stands for a link: no later class of the user
   * can then be counted, and the page stays.
   */
  chosenAt?: string;
  cameByItself?: boolean;
};

/**
 * The defaults are the first lesson, fully marked and open for changes, so that a case names only
 * what differs. `roster` is spread last and can override any of it.
 */
function nextAt(time: string, { shows = math, with: students = all, ...rest }: Case): string | undefined {
  const roster = { schedules, students, selected_schedule: shows, can_edit: true, ...rest.roster };
  const { isPeriod, chosenAt, cameByItself = false } = rest;
  // The section asked for is the same in all cases; only the period, such as `class:1`, and the
  // time of choosing vary.
  const asked = { section: 7, period: isPeriod ? `class:${shows?.class_schedule_id}` : '', chosenAt };
  return nextClass({ roster, asked, cameByItself, classes: [advisory, elsewhere], teacher, time })?.name;
}

// Times in pairs pin down a limit: music begins at 10:45 and is expected at 10:40 but not at
// 10:39. For a period chosen at 8:20, English at 9:00 began later than that, so it takes over at
// 9:02 but not at 8:59. Chosen at 9:10, English no longer counts as later, and the page waits for
// 9:45.
test.each<[string, Case, Record<string, string | undefined>]>([
  [
    'is marked gives way once it is over',
    {},
    { '08:14': undefined, '08:15': 'Subject 2', '09:02': 'Subject 3', '09:46': 'Rosal', '12:00': undefined },
  ],
  ['is over stays until the next one opens', {}, { '10:39': undefined, '10:40': 'Subject 4' }],
  ['lacks a mark stays', { with: some }, { '08:18': undefined, '09:46': undefined }],
  ['has no mark at all is a colleague’s', { with: none }, { '08:18': 'Subject 2', '09:46': 'Rosal' }],
  ['has no mark at all is the own one, and stays', { shows: english, with: none }, { '09:46': undefined }],
  [
    'has no mark at all came by itself',
    { shows: english, with: none, cameByItself: true },
    { '09:46': 'Rosal' },
  ],
  ['is only read stays', { roster: { can_edit: false } }, { '09:46': undefined }],
  [
    'was looked at before it opened gives way',
    { with: none, roster: { can_edit: false, recording_opens_at: '2026-10-06 07:25' } },
    { '09:46': 'Rosal' },
  ],
  [
    'was looked up stays until the user’s own next class',
    { isPeriod: true, chosenAt: '08:20' },
    { '08:59': undefined, '09:02': 'Subject 3', '09:46': 'Rosal', '10:50': 'Subject 4' },
  ],
  [
    'was looked up within the own lesson stays for that',
    { isPeriod: true, chosenAt: '09:10' },
    { '09:30': undefined, '09:46': 'Rosal' },
  ],
  [
    'was looked up just before the own one stays until that begins',
    { isPeriod: true, chosenAt: '08:56' },
    { '08:59': undefined, '09:00': 'Subject 3' },
  ],
  [
    'was chosen while it lasts stays until then',
    { shows: science, isPeriod: true, chosenAt: '08:20' },
    { '08:57': undefined, '09:02': 'Subject 3' },
  ],
  [
    'was looked up and lacks a mark stays',
    { with: some, isPeriod: true, chosenAt: '08:20' },
    { '09:02': undefined },
  ],
  ['a link has named stays', { isPeriod: true }, { '09:02': undefined }],
  [
    'an absent colleague has at the hour of the own one stays while it lasts',
    { shows: period(6, '09:45', '10:40', 5), with: none, chosenAt: '09:50' },
    { '10:00': undefined },
  ],
  [
    'was chosen before the own one began gives way to that',
    { shows: period(6, '09:45', '10:40', 5), with: none, chosenAt: '09:30' },
    { '10:00': 'Rosal' },
  ],
])('a class that %s', (_case, shown, expected) => {
  // All times of a case are gathered before they are compared, so a failure shows the whole course
  // and not just the first wrong time.
  const found = Object.keys(expected).map((time) => [time, nextAt(time, shown)]);
  expect(Object.fromEntries(found)).toEqual(expected);
});
