/*
 * Drives a simulated school year against the server and keeps a second account of it in plain
 * maps. The walk object carries that ledger, the signed-in callers, the random source and the
 * current day; the steps change the server and the ledger together, so one without the other makes
 * compare fail. For each term the order is: move learners, finish the former term, count
 * attendance, grade, release, compare. Attendance has to come before grading, because the expected
 * grade is computed from it.
 */
import { expect, it } from 'vitest';
import { addDays } from './core/dates.ts';
import { createRandom, type Random } from './seed/random.ts';
import { dataOf, openTestSchool, type Send } from './testSchool.ts';

/**
 * Random learners change classes, leave and return through a school year, while their teacher releases grades, reopens
 * them and corrects them. Attendance counts as written work. One of the classes opens in the second term. A simple ledger
 * knows each grade, and report cards, class records and honors must agree with it.
 */

const terms = [
  { term: 1, start: '2026-06-08', end: '2026-09-13', lastClassDay: '2026-09-11' },
  { term: 2, start: '2026-09-14', end: '2026-12-27', lastClassDay: '2026-12-23' },
  { term: 3, start: '2026-12-28', end: '2027-04-09', lastClassDay: '2027-04-09' },
];
type Term = (typeof terms)[number];
/**
 * A learner's stays are kept in the order they were entered, not by date. Lookups search from the
 * end, so a later entry overrules an earlier one that covers the same day.
 */
type Stay = { section: number; from: string; hasLeft?: boolean };
type Walk = {
  school: ReturnType<typeof openTestSchool>;
  as: Record<'registrar' | 'teacher' | 'principal', Send>;
  random: Random;
  /** The last one opens in the second term. */
  sections: number[];
  /**
   * The teaching load of each section, which is what class records are addressed by.
   */
  loads: Map<number, number>;
  /** By learner. */
  stays: Map<number, Stay[]>;
  /** By learner and term: to how many of their classes they came, in percent with two decimals. */
  attendance: Map<string, number>;
  /** By section and term. */
  grades: Map<string, { isReleased: boolean; of: Map<number, number> }>;
  /**
   * Set by goTo only, together with the server's clock.
   */
  today: string;
};

async function openWalk(seed: number): Promise<Walk> {
  const school = openTestSchool();
  const { db } = school.server;
  // Leaves only the marks that the walk writes itself, as the ledger knows of no others.
  db.run('DELETE FROM attendance_marks');
  db.run("DELETE FROM calendar_events WHERE title NOT LIKE 'Christmas%'");
  // Copies grade and curriculum from an existing section, so that learners can move between the
  // three under the same rules.
  const sections = ['Unang', 'Ikalawang', 'Ikatlong'].map(
    (name) =>
      db.run(
        `INSERT INTO sections (school_id, school_year_id, grade_level_id, section_name, base_name, curriculum)
         SELECT school_id, school_year_id, grade_level_id, ?1, ?1, curriculum FROM sections
         WHERE section_name = 'Sampaguita' AND school_year_id = 2`,
        [name],
      ).id,
  );
  const loads = new Map<number, number>();
  const [first = 0, second = 0, late = 0] = sections;
  for (const section of sections) {
    // One hour each Monday for each term. The late section gets no lesson in term 1, so it has two
    // rows instead of three.
    db.run(
      `INSERT INTO schedule_entries (section_id, subject_id, teacher_id, term, day, time_start, time_end)
       SELECT ?, b.id, u.teacher_id, n.value, 'Monday', '08:00', '09:00'
       FROM subjects b, users u, json_each('[1, 2, 3]') n
       WHERE b.code = 'SCI7' AND u.username = 'teacher' AND n.value >= ?`,
      [section, section === late ? 2 : 1],
    );
    const load = db.get<{ id: number }>('SELECT id FROM teaching_loads WHERE section_id = ?', [section]);
    loads.set(section, load?.id ?? 0);
  }
  // Joining the schedule gives one set of four items for each term in which the section meets: 12
  // for an early section, 8 for the late one. For the performance task the second array element is
  // missing, so its exam type is null.
  db.run(
    `INSERT INTO grade_items (load_id, period, component, exam_type, title, highest_possible_score, recorded_at)
     SELECT l.id, e.term, i.value ->> 0, i.value ->> 1, i.value, 100, '' FROM teaching_loads l
     JOIN schedule_entries e ON e.section_id = l.section_id, json_each(?) i
     WHERE l.section_id IN (?, ?, ?)`,
    [
      JSON.stringify([
        ['performance_task'],
        ['quarterly_exam', 'summative_test_1'],
        ['quarterly_exam', 'summative_test_2'],
        ['quarterly_exam', 'term_exam'],
      ]),
      ...sections,
    ],
  );
  const learners = db.all<{ id: number }>(
    `SELECT e.learner_id AS id FROM enrollments e JOIN sections s ON s.id = e.section_id
     WHERE s.section_name = 'Sampaguita' AND e.school_year_id = 2 ORDER BY e.learner_id LIMIT 8`,
  );
  const stays: Walk['stays'] = new Map();
  // Alternates between the two sections that are open from the start: the first learner goes to
  // the second section, the next one to the first.
  for (const [at, { id }] of learners.entries()) {
    const section = at % 2 ? first : second;
    db.run(
      `UPDATE enrollments SET section_id = ?, enrolled_on = ?, exit_date = NULL, exit_type = NULL, is_active = 1
       WHERE learner_id = ? AND school_year_id = 2`,
      [section, terms[0]?.start ?? '', id],
    );
    stays.set(id, [{ section, from: terms[0]?.start ?? '' }]);
  }
  const as = {
    registrar: await school.signIn('registrar'),
    teacher: await school.signIn('teacher'),
    principal: await school.signIn('principal'),
  };
  const ledger = { stays, attendance: new Map(), grades: new Map() };
  return { school, as, random: createRandom(seed), sections, loads, ...ledger, today: '' };
}

/**
 * Every step reads the day from the walk, so this has to run before any of them.
 */
function goTo(walk: Walk, day: string) {
  const { db, clock } = walk.school.server;
  walk.today = day;
  // Five in the afternoon at +08:00 is 09:00 UTC, the same moment that the tokens get as their
  // last use below.
  clock.set(`${day}T17:00:00+08:00`);
  // Nobody has to sign in again after weeks.
  db.run('UPDATE tokens SET last_used_at = ?', [`${day}T09:00:00.000Z`]);
}

const openIn = ({ sections }: Walk, { term }: Pick<Term, 'term'>) =>
  term === 1 ? sections.slice(0, 2) : sections;

/** Some change classes; who had left comes back, to any of them. */
async function moveSome(walk: Walk, term: Term, share: number, shareOfReturning = 1) {
  const { as, random, stays, today } = walk;
  for (const [id, own] of stays) {
    const last = own.at(-1);
    // Those who have left are drawn with their own share, which by default brings all of them
    // back.
    if (!random.chance(last?.hasLeft ? shareOfReturning : share)) continue;
    // Somebody who is still enrolled must get a different class, while a returning learner may
    // also go back to the former one.
    const section = random.pick(openIn(walk, term).filter((one) => last?.hasLeft || one !== last?.section));
    const place = { section_id: section, grade_level: null, enrollment_date: today };
    await dataOf(as.registrar('PUT', `/tavrel/students/${id}`, { ...place, enrollment_status: 'enrolled' }));
    // The ledger takes the same day as the enrollment; it must follow the request, as a refused
    // one would otherwise be recorded.
    own.push({ section, from: today });
  }
}

/** Some are already entered in the class that opens next. */
async function moveAhead({ as, random, sections, stays, today }: Walk, next: Term) {
  const section = sections.at(-1) ?? 0;
  for (const [id, own] of stays) {
    if (own.at(-1)?.hasLeft || !random.chance(0.4)) continue;
    const place = { section_id: section, grade_level: null, enrollment_date: today };
    await dataOf(as.registrar('PUT', `/tavrel/students/${id}`, place));
    // The enrollment is dated today, but that class doesn't meet before the next term, so the
    // ledger counts it from there. A learner who is moved again before that day gets a later
    // entry, which then wins.
    own.push({ section, from: next.start });
  }
}

async function leaveSome({ as, random, stays, today }: Walk) {
  for (const [id, own] of stays) {
    const last = own.at(-1);
    if (!last || !random.chance(0.25)) continue;
    // Yesterday is the last day of attendance. The start date is sent along unchanged from the
    // stay.
    await dataOf(
      as.registrar('PUT', `/tavrel/sections/${last.section}/learners/${id}/attendance-scope`, {
        attendance_start_date: last.from,
        entry_type: 'regular',
        attendance_end_date: addDays(today, -1),
        exit_type: 'transferred_out',
        exit_reason_code: 'b.1',
      }),
    );
    // The stay remains in the list, since the grades of the term still belong to that class.
    last.hasLeft = true;
  }
}

/** Each term counts from the class in which the learner was on its last class day. */
const classOf = (own: Stay[], { lastClassDay }: Term) =>
  own.findLast(({ from }) => from <= lastClassDay)?.section ?? 0;

/** Each class meets on Mondays, and has an assessment of who has come since the term began. */
async function countAttendance(walk: Walk, { term, start, end }: Term) {
  const { school, as, random, loads, stays, attendance, today } = walk;
  const meetings = new Map<number, number>();
  // Creates one assessment for each open class and remembers its schedule, which the marks below
  // must point to.
  for (const section of openIn(walk, { term })) {
    const path = `/tavrel/class-records/${loads.get(section)}`;
    const { attendance_periods } = await dataOf(as.teacher('GET', `${path}?period=${term}`));
    const coverage = { attendance_range_type: 'term', date_given: start, attendance_end_date: end };
    // Each class meets once a week, so the first attendance period is the one needed.
    const attendance_schedule_id = attendance_periods[0].id;
    const counted = { ...coverage, source_type: 'attendance', attendance_schedule_id };
    const item = { period: term, component: 'written_work', title: 'Attendance', ...counted };
    await dataOf(as.teacher('POST', `${path}/items`, item));
    meetings.set(section, attendance_schedule_id);
  }
  for (const [id, own] of stays) {
    const marks: ('present' | 'absent')[] = [];
    // Each term starts on a Monday, so steps of seven days hit each meeting up to today.
    for (let day = start; day <= today; day = addDays(day, 7)) {
      // Finds the class of that very day. Learners who had left and came back after the first
      // Monday get no mark for it, neither present nor absent.
      const stay = own.findLast(({ from }) => from <= day);
      if (!stay || stay.hasLeft) continue;
      const status = random.chance(0.7) ? 'present' : 'absent';
      marks.push(status);
      school.server.db.run(
        `INSERT INTO attendance_marks (learner_id, date, schedule_id, section_id, status, recorded_at)
         VALUES (?, ?, ?, ?, ?, '')`,
        [id, day, meetings.get(stay.section) ?? 0, stay.section, status],
      );
    }
    const came = marks.filter((status) => status === 'present').length;
    // Marks from all classes of the term count together. Present on 9 of 13 Mondays gives 90000 /
    // 13, rounded to 6923, thus 69.23.
    attendance.set(`${id} ${term}`, Math.round((10_000 * came) / marks.length) / 100);
  }
}

/** Attendance is all written work, 40% of the grade. In everything else the learner has the same score. */
const gradeFrom = (attendance: number, score: number) =>
  Math.round((Math.round(attendance * 40) + 60 * score) / 100);

async function grade(walk: Walk, section: number, term: Term, share = 1) {
  const { as, random, loads, stays, attendance, grades } = walk;
  const path = `/tavrel/class-records/${loads.get(section)}`;
  // Uses an existing record again, so that a correction for some learners keeps the grades of the
  // others.
  const record = grades.get(`${section} ${term.term}`) ?? { isReleased: false, of: new Map() };
  grades.set(`${section} ${term.term}`, record);
  const { items } = await dataOf(as.teacher('GET', `${path}?period=${term.term}`));
  const scores: object[] = [];
  for (const [id, own] of stays) {
    // Only learners whose term counts in this section are graded. Those left out by the share keep
    // what they had, or stay without a grade.
    if (classOf(own, term) !== section || !random.chance(share)) continue;
    const score = 60 + random.below(40);
    // With attendance at 69.23 and a score of 80: 2769 + 4800 = 7569, divided by 100 and rounded,
    // gives 76.
    record.of.set(id, gradeFrom(attendance.get(`${id} ${term.term}`) ?? 0, score));
    scores.push(...items.map((item: { id: number }) => ({ student_id: id, grade_item_id: item.id, score })));
  }
  await dataOf(as.teacher('PUT', `${path}/scores`, { period: term.term, scores }));
}

/**
 * With finalized set to false it reopens the grades instead. The ledger follows only where grade
 * has already made a record.
 */
async function release({ as, loads, grades }: Walk, section: number, { term }: Term, finalized = true) {
  const path = `/tavrel/class-records/${loads.get(section)}/finalization`;
  await dataOf(as.teacher('PUT', path, { period: term, finalized }));
  const record = grades.get(`${section} ${term}`);
  if (record) record.isReleased = finalized;
}

async function compare({ as, sections, loads, stays, grades, today }: Walk) {
  // Honors are asked for only in terms that have begun, while cards and records are compared over
  // all three.
  const begun = terms.filter(({ start }) => start <= today);
  const records = new Map<number, Awaited<ReturnType<typeof dataOf>>>();
  for (const section of sections) {
    records.set(section, await dataOf(as.principal('GET', `/tavrel/class-records/${loads.get(section)}`)));
  }
  const honors: Awaited<ReturnType<typeof dataOf>>[] = [];
  for (const { term } of begun) {
    honors.push((await dataOf(as.principal('GET', `/tavrel/certificates/honors?period=${term}`))).items);
  }
  for (const [id, own] of stays) {
    const last = own.at(-1);
    // Learners who are away at the moment are not compared; they are again once they have
    // returned.
    if (!last || last.hasLeft) continue;
    const known = terms.map((term) => {
      const section = classOf(own, term);
      const { isReleased = false, of } = grades.get(`${section} ${term.term}`) ?? {};
      const value = of?.get(id) ?? null;
      // Honors see released grades only. Cards and class records also show an unreleased grade,
      // provided the learner's present class gave it; one from a former class stays hidden until
      // its release.
      return {
        isReleased,
        released: isReleased ? value : null,
        shown: isReleased || section === last.section ? value : null,
      };
    });
    const released = known.flatMap((term) => term.released ?? []);
    // The final grade needs all three terms released and graded. For 80, 81 and 83 the mean is
    // 81.33, so it is 81.
    const final = released.length < 3 ? null : Math.round(released.reduce((sum, one) => sum + one, 0) / 3);
    // Incomplete means that every term is released and still a grade is missing, not that a
    // release is awaited.
    const isIncomplete = final === null && known.every((term) => term.isReleased);
    const shown = known.map((term) => term.shown);

    const path = `/tavrel/reports/sf9?section_id=${last.section}&student_id=${id}`;
    const [subject] = (await dataOf(as.principal('GET', path))).subjects;
    const { students, year_periods } = records.get(last.section);
    const row = students.find((one: { id: number }) => one.id === id);
    const gradeIn = (of: Record<number, number | null>) => terms.map(({ term }) => of[term] ?? null);
    // Takes only the periods that the class record has as columns; a term without a column becomes
    // null in gradeIn.
    const inColumns = Object.fromEntries(year_periods.map((term: number) => [term, row.term_grades[term]]));
    const awarded = honors.map((items) => items.find((one: { id: number }) => one.id === id).average_grade);
    // Stands on both sides of the comparison, so it can't fail itself but shows the day and the
    // learner's path when something else does.
    const story = [today, id, ...own.map(({ section, from }) => `${section} from ${from}`)].join(', ');
    expect({
      story,
      card: [...gradeIn(subject.grades), subject.final_grade, subject.remarks === 'Incomplete'],
      record: [...gradeIn(inColumns), row.final_grade, row.final_remarks === 'Incomplete'],
      honors: awarded,
    }).toEqual({
      story,
      card: [...shown, final, isIncomplete],
      record: [...shown, final, isIncomplete],
      honors: known.slice(0, begun.length).map((term) => term.released),
    });
  }
}

// The number seeds the random source, so each of the two years takes its own course and can be
// repeated.
it.each([1, 2])(
  'a grade is the same on report cards, in class records and for honors, in year %i',
  async (seed) => {
    const walk = await openWalk(seed);
    const { random, grades } = walk;
    for (const term of terms) {
      const open = openIn(walk, term);
      // The Saturday of the first week. Everyone who was still away returns here, so nobody
      // reaches the count of attendance without a mark.
      goTo(walk, addDays(term.start, 5));
      await moveSome(walk, term, 0.4);
      // Terms count from 1 and the array from 0, so this is the term before; in term 1 the index
      // is -1 and gives undefined.
      const before = terms[term.term - 2];
      if (before) {
        // Compares while some grades of the former term may be unreleased and learners have
        // already changed classes.
        await compare(walk);
        // The former teachers are late, or correct what they have released.
        for (const section of openIn(walk, before)) {
          // Released grades are reopened and about half of them given anew; those that were late
          // are simply released. Afterwards each class of the former term is released.
          if (grades.get(`${section} ${before.term}`)?.isReleased) {
            await release(walk, section, before, false);
            await grade(walk, section, before, 0.5);
          }
          await release(walk, section, before);
        }
        await compare(walk);
      }
      goTo(walk, addDays(term.start, 40));
      await moveSome(walk, term, 0.3);
      // Day 40 is a Saturday and day 43 the Tuesday after it, so a learner who moves both times
      // spends just one Monday in the class between.
      goTo(walk, addDays(term.start, 43));
      await moveSome(walk, term, 0.3);
      goTo(walk, addDays(term.end, -10));
      await countAttendance(walk, term);
      // About a tenth stay without a grade, which is what later leads to missing finals and the
      // remark Incomplete.
      for (const section of open) await grade(walk, section, term, 0.9);
      // In the last term all classes release, as no later term is left to catch up; before that
      // some stay open on purpose.
      for (const section of open)
        if (term.term === 3 || random.chance(0.7)) await release(walk, section, term);
      await compare(walk);
      goTo(walk, addDays(term.end, -3));
      // Learners leave before others are moved ahead, because moveAhead passes over those who have
      // left.
      if (term.term < 3) await leaveSome(walk);
      if (term.term === 1) await moveAhead(walk, terms[1] ?? term);
      if (term.term === 3) continue;
      // The Saturday after the last class day.
      goTo(walk, addDays(term.end, -1));
      // This day is later than the last class day, so a change now leaves the term with the former
      // class. About half of the leavers return already, and the rest in the first week of the
      // next term.
      await moveSome(walk, term, 0.3, 0.5);
    }
    walk.school.server.close();
  },
);
