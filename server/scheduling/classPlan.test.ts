/*
 * Runs changes to the plan of one class and compares who has it, when and where, from each day on.
 * A case starts from entered(), the Monday lesson of Cruz, and folds its steps over it: a Step
 * takes a plan and the open date and gives back a plan, so their order matters. Most steps pick a
 * card by a date on which it shows the class; moveAll goes by the teacher. weeksOf turns the final
 * plan into one line of text. Further tests cover refused dates and the dates that a form shows.
 */
import { expect, test } from 'vitest';
import { addDays } from '../core/dates.ts';
import {
  type Change,
  type ClassPlan,
  changeCard,
  datesOn,
  type Hour,
  moveTeacher,
  stretchesOf,
  takeOutCard,
} from './classPlan.ts';

/**
 * A teacher's id is the place of the name in this list, so weeksOf can look it up. 0 also stands
 * for an hour without a teacher.
 */
const teachers = ['nobody', 'Cruz', 'Abueva', 'Reyes'];
const [, cruz = 0, abueva = 0, reyes = 0] = teachers.keys();
const monday: Hour = {
  subject_id: 1,
  teacher_id: cruz,
  day: 'Monday',
  time_start: '07:30',
  time_end: '08:15',
  room: 'Hut',
};
/**
 * Has no teacher or room, so a change to it must keep those of the plan: with a substitute
 * planned, both Cruz and Abueva go to 16:00 in the Hut.
 */
const at16 = { day: 'Monday', time_start: '16:00', time_end: '16:45' };
const onThursday = { day: 'Thursday', time_start: '07:30', time_end: '08:15' };

/** It is Tuesday, October 6, and the term ends on December 18. */
const today = '2026-10-06';
const day = (text: string) => `2026-${text}`;
const cardOn = (date: string, open: string) => ({ date: day(date), today, open });

type Step = (plan: ClassPlan, open: string) => ClassPlan;
/** Saves a form on the card that shows the class on a date. Dates that aren't given are left as the form shows them. */
const change =
  (date: string, set: Change['set'], dates: { start?: string | null; end?: string | null } = {}): Step =>
  (plan, open) => {
    // A null and a missing date differ: { end: null } is passed on and lifts the end, so a
    // substitute stays for good, while an end that isn't given doesn't get into the object at all.
    // 10-16 becomes 2026-10-16.
    const typed = Object.entries(dates).map(([name, text]) => [name, text && day(text)]);
    return changeCard(plan, cardOn(date, open), { set, ...Object.fromEntries(typed) });
  };
const takeOut =
  (date: string): Step =>
  (plan, open) =>
    takeOutCard(plan, cardOn(date, open));
/**
 * Needs no card. When Cruz moves to the Lab, Abueva goes along, as her substitute week sets no
 * room of its own, but Reyes, who was planned with the Gym, stays there.
 */
const moveAll =
  (teacher: number, room: string): Step =>
  (plan, open) =>
    moveTeacher(plan, open, teacher, room);

/** Who has the class, when and where, and from which day on that is different. */
function weeksOf(plan: ClassPlan, open: string): string {
  const changes = stretchesOf(plan, open, day('12-18')).flatMap(({ start, end, hour }) => {
    const weekday = hour.day === 'Monday' ? [] : [hour.day];
    const text = [teachers[hour.teacher_id ?? 0], ...weekday, hour.time_start, hour.room].join(' ');
    // A stretch that ends on October 16 also gives a nobody for 10-17, which stands only if no
    // other stretch begins that day.
    return [[start, text] as const, ...(end ? [[addDays(end, 1), 'nobody'] as const] : [])];
  });
  // For a day given twice, the Map keeps the later text in the place of the first. So a stretch
  // that begins on 10-17 overwrites the nobody there, and one that begins on the open date
  // overwrites the first nobody. This needs the stretches in order of date.
  const weeks = [...new Map([[open, 'nobody'], ...changes])];
  return weeks.map(([from, text]) => (from === open ? text : `${from.slice(5)} ${text}`)).join(', ');
}

const nextWeek = { start: '10-12', end: '10-16' };
const substitute = change('10-12', { teacher_id: abueva }, nextWeek);
const otherHour = change('10-12', at16, { start: '11-02' });
/**
 * The card of 10-19 lies after the substitute's week, so this plans a new teacher for the class
 * itself and leaves the exception alone.
 */
const reyesInGym = change('10-19', { teacher_id: reyes, room: 'Gym' }, { start: '11-02' });

// On the teacher's card, a change without dates holds at once and sets just its own fields: after
// otherHour, the Gym on 10-12 holds before and after 11-02, and 16:00 stays. A new teacher with a
// start alone is planned from that day on; with a start and an end it is an exception, after which
// the old hours return. An end alone, with nothing else set, is the last day of the class.
test.each<[string, Step[], string]>([
  // At once, or from a day on.
  ['a new teacher at once', [change('10-12', { teacher_id: abueva })], 'Abueva 07:30 Hut'],
  [
    'a new teacher from a day on',
    [change('10-12', { teacher_id: abueva }, { start: '11-02' })],
    'Cruz 07:30 Hut, 11-02 Abueva 07:30 Hut',
  ],
  [
    'a new room at once, before a planned hour',
    [otherHour, change('10-12', { room: 'Gym' })],
    'Cruz 07:30 Gym, 11-02 Cruz 16:00 Gym',
  ],
  [
    'a new room for what is planned',
    [otherHour, change('11-02', { room: 'Gym' })],
    'Cruz 07:30 Hut, 11-02 Cruz 16:00 Gym',
  ],
  [
    'a new room in November; a new teacher at once',
    [
      change('10-12', { room: 'Gym' }, { start: '11-02', end: '11-13' }),
      change('10-12', { teacher_id: abueva }),
    ],
    'Abueva 07:30 Hut, 11-02 Abueva 07:30 Gym, 11-14 Abueva 07:30 Hut',
  ],
  [
    'a substitute; another hour at once',
    [substitute, change('10-19', at16)],
    'Cruz 16:00 Hut, 10-12 Abueva 16:00 Hut, 10-17 Cruz 16:00 Hut',
  ],
  [
    'a new teacher from a day on; another room at once',
    [change('10-12', { teacher_id: abueva }, { start: '10-09' }), change('10-07', { room: 'Gym' })],
    'Cruz 07:30 Gym, 10-09 Abueva 07:30 Gym',
  ],
  ['another weekday', [change('10-12', onThursday)], 'Cruz Thursday 07:30 Hut'],

  // For some days.
  ['a substitute', [substitute], 'Cruz 07:30 Hut, 10-12 Abueva 07:30 Hut, 10-17 Cruz 07:30 Hut'],
  [
    'another weekday for a week',
    [change('10-12', onThursday, nextWeek)],
    'Cruz 07:30 Hut, 10-12 Cruz Thursday 07:30 Hut, 10-17 Cruz 07:30 Hut',
  ],
  [
    'a substitute on whose days another hour begins',
    [otherHour, change('10-12', { teacher_id: abueva }, { start: '10-26', end: '11-06' })],
    'Cruz 07:30 Hut, 10-26 Abueva 07:30 Hut, 11-02 Abueva 16:00 Hut, 11-07 Cruz 16:00 Hut',
  ],
  [
    'a substitute for four weeks; another one for one of them, on the teacher’s card',
    [
      change('10-12', { teacher_id: abueva }, { start: '10-12', end: '11-06' }),
      change('11-09', { teacher_id: reyes }, { start: '10-19', end: '10-23' }),
    ],
    'Cruz 07:30 Hut, 10-12 Abueva 07:30 Hut, 10-19 Reyes 07:30 Hut, 10-24 Abueva 07:30 Hut, 11-07 Cruz 07:30 Hut',
  ],
  [
    'the same days sent twice',
    [substitute, substitute],
    'Cruz 07:30 Hut, 10-12 Abueva 07:30 Hut, 10-17 Cruz 07:30 Hut',
  ],

  // A substitute's card.
  ['a substitute is called off', [substitute, takeOut('10-12')], 'Cruz 07:30 Hut'],
  [
    'a substitute gets other days',
    [substitute, change('10-12', {}, { start: '10-19', end: '10-30' })],
    'Cruz 07:30 Hut, 10-19 Abueva 07:30 Hut, 10-31 Cruz 07:30 Hut',
  ],
  [
    'a substitute stays for good',
    [substitute, change('10-12', {}, { end: null })],
    'Cruz 07:30 Hut, 10-12 Abueva 07:30 Hut',
  ],
  [
    'a substitute for three weeks; a new teacher for good from the third one on, on the substitute’s card',
    [
      change('10-12', { teacher_id: abueva }, { start: '10-12', end: '10-30' }),
      change('10-12', { teacher_id: reyes }, { start: '10-26', end: null }),
    ],
    'Cruz 07:30 Hut, 10-12 Abueva 07:30 Hut, 10-26 Reyes 07:30 Hut',
  ],
  [
    'a substitute; a new teacher for good from a later day on, on the substitute’s card',
    [substitute, change('10-12', { teacher_id: reyes }, { start: '11-02', end: null })],
    'Cruz 07:30 Hut, 10-12 Abueva 07:30 Hut, 10-17 Cruz 07:30 Hut, 11-02 Reyes 07:30 Hut',
  ],
  [
    'a substitute is replaced for the days that are left',
    [change('10-12', { teacher_id: abueva }, { end: '10-16' }), change('10-12', { teacher_id: reyes })],
    'Reyes 07:30 Hut, 10-17 Cruz 07:30 Hut',
  ],
  [
    'a substitute until the 20th; a new teacher from the 2nd on; the new teacher is called off',
    [
      change('10-12', { teacher_id: abueva }, { end: '10-20' }),
      change('10-26', { teacher_id: reyes }, { start: '11-02' }),
      takeOut('11-02'),
    ],
    'Abueva 07:30 Hut, 10-21 Cruz 07:30 Hut',
  ],

  // Another room for all that one teacher has of the class.
  [
    'all of the teacher’s in another room',
    [substitute, reyesInGym, moveAll(cruz, 'Lab')],
    'Cruz 07:30 Lab, 10-12 Abueva 07:30 Lab, 10-17 Cruz 07:30 Lab, 11-02 Reyes 07:30 Gym',
  ],
  [
    'all of the substitute’s in another room',
    [substitute, reyesInGym, moveAll(abueva, 'Lab')],
    'Cruz 07:30 Hut, 10-12 Abueva 07:30 Lab, 10-17 Cruz 07:30 Hut, 11-02 Reyes 07:30 Gym',
  ],
  [
    'all in another room, with a week at another hour, and then in a third one',
    [change('10-12', at16, nextWeek), moveAll(cruz, 'Lab'), change('10-19', { room: 'Gym' })],
    'Cruz 07:30 Gym, 10-12 Cruz 16:00 Gym, 10-17 Cruz 07:30 Gym',
  ],

  // The end of the class.
  ['a last day alone', [substitute, change('10-19', {}, { end: '10-09' })], 'Cruz 07:30 Hut, 10-10 nobody'],
  [
    'a last day before a planned hour',
    [otherHour, change('10-12', {}, { end: '10-09' })],
    'Cruz 07:30 Hut, 10-10 nobody, 11-02 Cruz 16:00 Hut',
  ],
  [
    'a last day that is withdrawn',
    [substitute, change('10-19', {}, { end: '10-09' }), change('10-07', {}, { end: null })],
    'Cruz 07:30 Hut, 10-12 Abueva 07:30 Hut, 10-17 Cruz 07:30 Hut',
  ],
  [
    'another room and a later last day',
    [change('10-12', {}, { end: '11-30' }), change('10-12', { room: 'Gym' }, { end: '12-07' })],
    'Cruz 07:30 Gym, 12-08 nobody',
  ],
  ['the class is taken out, its substitute too', [substitute, takeOut('10-06')], 'nobody'],
  [
    'the class is taken out after the substitute’s days',
    [substitute, takeOut('10-19')],
    'Cruz 07:30 Hut, 10-12 Abueva 07:30 Hut, 10-17 nobody',
  ],
  [
    'the class is taken out until a planned hour',
    [otherHour, takeOut('10-12')],
    'nobody, 11-02 Cruz 16:00 Hut',
  ],
  ['a planned hour is called off', [otherHour, takeOut('11-02')], 'Cruz 07:30 Hut'],

  // The first day.
  [
    'a planned hour begins earlier',
    [otherHour, change('11-02', {}, { start: '10-19' })],
    'Cruz 07:30 Hut, 10-19 Cruz 16:00 Hut',
  ],
  [
    'a class that has begun pauses, its substitute too',
    [substitute, change('10-19', {}, { start: '11-02' })],
    'nobody, 11-02 Cruz 07:30 Hut',
  ],
])('%s', (_, steps, weeks) => {
  const plan = steps.reduce((before, step) => step(before, today), entered());
  expect(weeksOf(plan, today)).toBe(weeks);
});

const tomorrow = day('10-07');
// The second column is the first day of the class, the third the open date for the steps. With
// October 7 as the open date, the lesson of the 6th stays with Cruz and Abueva follows on 10-07;
// in the case without one, the new teacher leaves no trace of Cruz.
test.each<[string, string, string, Step[], string]>([
  [
    'today’s lesson has begun, and the class gets a new teacher',
    '',
    tomorrow,
    [change('10-07', { teacher_id: abueva })],
    'Cruz 07:30 Hut, 10-07 Abueva 07:30 Hut',
  ],
  [
    'today’s lesson has begun, and its substitute is called off',
    '',
    tomorrow,
    [change('10-07', { teacher_id: abueva }, { start: '10-05', end: '10-16' }), takeOut('10-12')],
    'Cruz 07:30 Hut',
  ],
  [
    'today’s lesson has begun, and the class is taken out twice before a planned hour',
    '',
    tomorrow,
    [otherHour, takeOut('10-12'), takeOut('10-06')],
    'Cruz 07:30 Hut, 10-07 nobody, 11-02 Cruz 16:00 Hut',
  ],
  ['a class that was entered today by mistake goes at once', '', '', [takeOut('10-06')], 'nobody'],
  [
    'a class that was entered today has had no other teacher',
    '',
    '',
    [change('10-06', { teacher_id: abueva })],
    'Abueva 07:30 Hut',
  ],
  [
    'a class that was entered for a later day begins earlier',
    '11-02',
    '',
    [change('11-02', {}, { start: '10-19' })],
    'nobody, 10-19 Cruz 07:30 Hut',
  ],
  [
    'a class that was entered for a later day is taken out, its substitute too',
    '11-02',
    '',
    [change('11-02', { teacher_id: abueva }, { start: '11-09', end: '11-13' }), takeOut('11-02')],
    'nobody',
  ],
  [
    'a substitute has the first week of a term that hasn’t begun',
    '',
    '',
    [change('10-12', { teacher_id: abueva }, { end: '10-16' })],
    'Abueva 07:30 Hut, 10-17 Cruz 07:30 Hut',
  ],
])('%s', (_, start, open, steps, weeks) => {
  const plan = steps.reduce((before, step) => step(before, open), entered(start));
  // Where there is an open date, the text still begins today. Read from tomorrow, it would leave
  // out the lesson that has to stay as it was.
  expect(weeksOf(plan, open && today)).toBe(weeks);
});

// On the substitute's card, October 8 to 9 is over before the 12th, and October 19 to 23 begins
// after the 16th. September 21 to 25 is past by October 6. The hour planned for November 2 can't
// begin on December 1, beyond the change of room on November 16.
test.each<[string, Step, RegExp]>([
  ['days before a substitute’s', change('10-12', at16, { start: '10-08', end: '10-09' }), /begins on Oct 12/],
  ['days after a substitute’s', change('10-12', at16, { start: '10-19', end: '10-23' }), /ends on Oct 16/],
  ['days that are over', change('10-26', at16, { start: '09-21', end: '09-25' }), /still to meet/],
  ['a planned hour from after the next one on', change('11-02', {}, { start: '12-01' }), /changes on Nov 16/],
])('refuses %s', (_, step, reason) => {
  const planned = [otherHour, change('11-02', { room: 'Gym' }, { start: '11-16' }), substitute];
  const plan = planned.reduce((before, one) => one(before, today), entered());
  // Only the refused step runs in here, so an error from one of the planned steps fails the test
  // instead of passing for the refusal.
  expect(() => step(plan, today)).toThrow(reason);
});

test('a form shows the days of the exception, else those of the class or of what is planned', () => {
  const steps = [otherHour, substitute, change('11-02', {}, { end: '11-27' })];
  const plan = steps.reduce((before, step) => step(before, today), entered());
  // These cards lie before, in and after the substitute's week, and on the planned hour. The last
  // day was set on the 11-02 card but holds for the class, so 10-07 and 10-19 show November 27
  // too, while the substitute's card shows its own week.
  const shown = ['10-07', '10-12', '10-19', '11-02'].map((date) => datesOn(plan, cardOn(date, today)));
  expect(shown).toEqual([
    { start: null, end: day('11-27') },
    { start: day('10-12'), end: day('10-16') },
    { start: null, end: day('11-27') },
    { start: day('11-02'), end: day('11-27') },
  ]);
});

function entered(start = ''): ClassPlan {
  // The plans share the object monday, so a step that wrote into it would change the cases that
  // run later.
  return { phases: [{ from: start && day(start), set: monday }], exceptions: [] };
}
