/*
 * Plays a school year against a test server and keeps the expected outcome beside it in the `Walk`
 * that all functions share. Each round sends four random events, writes their effect into the
 * ledger, marks attendance and then moves the date on. Whenever a new month begins, the forms of
 * the month before and the pages of the day are compared with the ledger; report cards and all
 * months follow at the end. Attendance has to come after the events of its day, since marks decide
 * whether a stay is kept or vanishes. The random draws come from a seed, so an added or reordered
 * draw changes the whole course of the year.
 */
import { expect, it } from 'vitest';
import { addDays, earliest, weekday } from './core/dates.ts';
import { weekdayNames } from './scheduling/schoolDays.ts';
import { createRandom, type Random } from './seed/random.ts';
import { dataOf, openTestSchool, type Send } from './testSchool.ts';

/**
 * Random learners come, move, leave and return through a school year, by all the ways that the office has. A simple
 * ledger says where each of them was, and all pages must agree with it, for the month and, at the end, for every month.
 * Advisers change meanwhile, and one section is closed.
 */

type Stay = { section: number; from: string; to: string | null; hasLeft?: boolean };
/**
 * One object for the whole run. `today`, `sections`, `closed` and the two senders are replaced on
 * the way, so a function has to read them from the walk at each call and not hold on to them.
 */
type Walk = {
  school: ReturnType<typeof openTestSchool>;
  asRegistrar: Send;
  asPrincipal: Send;
  random: Random;
  /** Those that are open, and one that closes in November. */
  sections: number[];
  closed: number[];
  /** By section, the first one since the year began. */
  advisers: Map<number, { from: string; id: number }[]>;
  /** By learner. */
  ledger: Map<number, Stay[]>;
  /** By section, in pesos. */
  paid: Map<number, number>;
  /**
   * Has to be the date of the server's clock; whoever moves one moves the other.
   */
  today: string;
};

const firstDay = '2026-06-08';
/**
 * Neither the walk nor a planned move goes beyond this day.
 */
const lastDay = '2027-04-09';
/**
 * Both ends are included, and a stay without an end holds every day from its start. Dates compare
 * as text because they are written year first.
 */
const isThere = ({ from, to }: Stay, date: string) => from <= date && (to ?? date) >= date;

async function openWalk(seed: number): Promise<Walk> {
  const school = openTestSchool();
  const { db, clock } = school.server;
  // The year begins again, with nothing on record.
  for (const table of ['attendance_marks', 'grade_scores', 'payments']) db.run(`DELETE FROM ${table}`);
  // Gives all enrollments the same start as the stays that are put in the ledger below.
  db.run(
    'UPDATE enrollments SET enrolled_on = ?, exit_date = NULL, exit_type = NULL WHERE school_year_id = 2',
    [firstDay],
  );
  db.run('UPDATE school_years SET start_date = ? WHERE id = 2', [firstDay]);
  // Ten in the morning at +08:00 is two in the morning UTC, so both give the same date.
  clock.set(`${firstDay}T10:00:00+08:00`);
  const advisers: Walk['advisers'] = new Map();
  const sections = db
    .all<{ id: number; adviser: number }>(
      `SELECT id, adviser_id AS adviser FROM sections
       WHERE school_year_id = 2 AND section_name IN ('Rosal', 'Narra', 'Molave')`,
    )
    .map(({ id, adviser }) => {
      // Filled in passing, while the rows are turned into ids.
      advisers.set(id, [{ from: firstDay, id: adviser }]);
      return id;
    });
  const ledger = new Map<number, Stay[]>();
  for (const section of sections) {
    // One payment per section, with an id of 100 plus the section's, so that later steps can
    // address it without looking it up.
    db.run(
      `INSERT INTO payment_categories (id, school_id, school_year_id, title, category_type, amount, status)
       VALUES (?, 1, 2, ?, 'classroom_project', 5000, 'approved')`,
      [100 + section, `Curtains ${section}`],
    );
    db.run('INSERT INTO payment_category_sections VALUES (?, ?)', [100 + section, section]);
    const learners = db.all<{ id: number }>('SELECT learner_id AS id FROM enrollments WHERE section_id = ?', [
      section,
    ]);
    // The order of insertion matters: the events pick from the first 24 keys of this map.
    for (const { id } of learners) ledger.set(id, [{ section, from: firstDay, to: null }]);
  }
  return {
    school,
    asRegistrar: await school.signIn('registrar'),
    asPrincipal: await school.signIn('principal'),
    random: createRandom(seed),
    sections,
    closed: [],
    advisers,
    ledger,
    paid: new Map(sections.map((section) => [section, 0])),
    today: firstDay,
  };
}

/** In the ledger a learner is in the section from that day on. What was planned is forgotten, and a day has one class. */
function enter({ today }: Walk, stays: Stay[], section: number, from: string): Stay[] {
  // Drops stays that lie ahead, and one that began today if the new one takes effect by today. A
  // stay from today is kept when the move is only planned for later.
  const begun = stays.filter((stay) => stay.from <= today && !(stay.from === today && from <= today));
  const last = begun.at(-1);
  const before = begun.slice(0, -1);
  if (!last) return [{ section, from, to: null }];
  const isOpen = !last.hasLeft && (last.to === null || last.to >= today);
  // The last day in the former class. With a move on 15 June, the former stay ends on 14 June.
  const eve = addDays(from, -1);
  // Taken off and put back: the stay goes on.
  if (last.section === section && !last.hasLeft && (last.to ?? eve) >= eve)
    return [...before, { ...last, to: null }];
  // An open stay is stretched or cut to the eve: if a move planned for 20 June had set its end to
  // 19 June and the move is now to be on 23 June, it ends on 22 June. A stay that was already over
  // keeps its end, unless the new one begins before that.
  const to = isOpen || !last.to ? eve : earliest(last.to, eve);
  return [...before, { ...last, to }, { section, from, to: null }];
}

/**
 * Looks for marks in that section since the stay began. Marks from an earlier stay in the same
 * section don't count.
 */
const hasMarks = ({ school }: Walk, learner: number, { section, from }: Stay) =>
  school.server.db.get(
    'SELECT 1 FROM attendance_marks WHERE learner_id = ? AND section_id = ? AND date >= ?',
    [learner, section, from],
  ) !== undefined;

/** The office gives the day if it is ahead, or when it is asked whether somebody was in a class for some days by mistake. */
async function placeFrom({ today }: Walk, from: string, send: (date: object) => ReturnType<Send>) {
  // A day ahead is sent at once with its date. For today the request first goes without one, and
  // only a 422 makes it go again with the date.
  if (from > today || (await send({})).status === 422) await dataOf(send({ enrollment_date: from }));
}

/**
 * Each event sends its requests and returns the learner's new stays, which the caller puts in the
 * ledger. One that doesn't fit the learner's situation returns undefined before it sends anything,
 * and the ledger stays as it was.
 */
const events: Record<string, (walk: Walk, learner: number, stays: Stay[]) => Promise<Stay[] | undefined>> = {
  async moves(walk, learner, stays) {
    const { asRegistrar, random, sections, today } = walk;
    const now = stays.find((stay) => isThere(stay, today));
    if (!now) return;
    const section = random.pick(sections.filter((id) => id !== now.section));
    // Today, or on a day that is still ahead.
    const from = random.chance(0.3) ? addDays(today, 1 + random.below(9)) : today;
    // Close to the end of the year a planned day could fall outside it; such a turn does nothing.
    if (from > lastDay) return;
    const path = `/tavrel/students/${learner}`;
    await placeFrom(walk, from, (date) =>
      asRegistrar('PUT', path, { section_id: section, grade_level: null, ...date }),
    );
    return enter(walk, stays, section, from);
  },
  async leaves({ asRegistrar, random, today }, learner, stays) {
    const now = stays.find((stay) => isThere(stay, today));
    if (!now) return;
    const back = random.below(4);
    // The exit may be dated up to three days back, but not before the stay began. For a stay from
    // 8 June and today 10 June, two days back gives 8 June, while three would give 7 June and so
    // becomes today.
    const to = addDays(today, -back) < now.from ? today : addDays(today, -back);
    await dataOf(
      asRegistrar('PUT', `/tavrel/sections/${now.section}/learners/${learner}/attendance-scope`, {
        attendance_start_date: now.from,
        entry_type: 'regular',
        attendance_end_date: to,
        exit_type: random.pick(['transferred_out', 'dropped_out']),
        exit_reason_code: 'b.1',
      }),
    );
    // A move that was planned for later is dropped with the exit, and the day of leaving still
    // counts as a day in class.
    return [...stays.filter(({ from }) => from < now.from), { ...now, to, hasLeft: true }];
  },
  async 'returns through the record form'(walk, learner, stays) {
    const { asRegistrar, random, sections, today } = walk;
    const last = stays.at(-1);
    if (!last?.to || last.to >= today) return;
    // The record is read first and sent back whole, with only the place changed, as a form would
    // do it.
    const opened = await dataOf(asRegistrar('GET', `/tavrel/students/${learner}`));
    const section = random.pick(sections);
    // Half of those who have been away long enough return with a date in the past, which leaves
    // one day without a class: out on 10 June, in again from 12 June. That day can lie months
    // back.
    const from = addDays(last.to, 2) < today && random.chance(0.5) ? addDays(last.to, 2) : today;
    const place = {
      section_id: section,
      grade_level: null,
      enrollment_status: 'enrolled',
      enrollment_date: from,
    };
    await dataOf(asRegistrar('PUT', `/tavrel/students/${learner}`, { ...opened, ...place }));
    return enter(walk, stays, section, from);
  },
  async 'is taken off the class list'(walk, learner, stays) {
    const { asRegistrar, today } = walk;
    const now = stays.find((stay) => isThere(stay, today));
    if (!now) return;
    // Asked before the request, so that it tells what was on record when the learner was taken
    // off.
    const isKept = hasMarks(walk, learner, now);
    await dataOf(asRegistrar('DELETE', `/tavrel/sections/${now.section}/learners/${learner}`));
    const before = stays.filter(({ from }) => from < now.from);
    // With marks the stay ends yesterday; without them it is as if it had never been. Today isn't
    // marked yet at this point, so any marks are from earlier days and the end can't fall before
    // the start.
    return isKept ? [...before, { ...now, to: addDays(today, -1) }] : before;
  },
  async 'is deactivated, and taken into a class again'(walk, learner, stays) {
    const { asRegistrar, random, sections, today } = walk;
    const now = stays.find((stay) => isThere(stay, today));
    if (!now || !hasMarks(walk, learner, now)) return;
    await dataOf(asRegistrar('DELETE', `/tavrel/students/${learner}`));
    await dataOf(asRegistrar('GET', `/tavrel/students/${learner}`));
    // May be the same section again. `enter` then lets the stay go on without a gap.
    const section = random.pick(sections);
    const path = `/tavrel/sections/${section}/learners`;
    await placeFrom(walk, today, (date) => asRegistrar('POST', path, { student_ids: [learner], ...date }));
    return enter(walk, [...stays.filter(({ from }) => from <= today)], section, today);
  },
  async pays({ asPrincipal, paid, today }, learner, stays) {
    const now = stays.find((stay) => isThere(stay, today));
    if (!now) return;
    const payment = { student_id: learner, amount_paid: 50, payment_date: today, payment_method: 'cash' };
    const { status } = await asPrincipal('POST', `/payments/${100 + now.section}/collections`, payment);
    // Only a payment that was accepted counts, so a refused one must not show up in the collected
    // total either.
    if (status === 200) paid.set(now.section, (paid.get(now.section) ?? 0) + 50);
    return stays;
  },
};

/**
 * `count` has to differ at each call, as the learner's number is made from it: seed 1 in round 7
 * gives 900000001007. Both ways of entering a learner get the same fields.
 */
async function comes(walk: Walk, count: number) {
  const { asRegistrar, random, sections, today, ledger } = walk;
  const section = random.pick(sections);
  const { id } = await dataOf(
    asRegistrar(
      'POST',
      random.chance(0.5) ? '/tavrel/students' : `/tavrel/sections/${section}/learners/manual`,
      {
        lrn: String(900_000_000_000 + count),
        lastname: 'Bago',
        firstname: `Learner ${count}`,
        sex: random.pick(['Male', 'Female']),
        birthdate: '2013-05-05',
        section_id: section,
      },
    ),
  );
  ledger.set(id, [{ section, from: today, to: null }]);
}

async function changeAdviser({ asPrincipal, random, sections, advisers, today }: Walk) {
  const section = random.pick(sections);
  const former = advisers.get(section) ?? [];
  // The present adviser is left out, so each call is a real change.
  const id = random.pick([2, 3, 4, 5, 6].filter((other) => other !== former.at(-1)?.id));
  await dataOf(asPrincipal('PUT', `/tavrel/sections/${section}`, { adviser_id: id }));
  advisers.set(section, [...former, { from: today, id }]);
}

/** Its learners are in no class until the office takes them into one; who was to come stays in the former class. */
async function closeSection(walk: Walk) {
  const { asPrincipal, sections, ledger, today } = walk;
  const section = sections[0] ?? 0;
  await dataOf(asPrincipal('DELETE', `/tavrel/sections/${section}`));
  walk.sections = sections.filter((id) => id !== section);
  walk.closed = [section];
  for (const [learner, stays] of ledger) {
    const now = stays.find((stay) => isThere(stay, today));
    // Everything from the present stay onwards is cut off here, so a learner of the closed section
    // loses a planned move as well.
    const before = stays.filter(({ from }) => from < (now?.from ?? today));
    if (now?.section === section) {
      const isKept = hasMarks(walk, learner, now);
      ledger.set(learner, isKept ? [...before, { ...now, to: addDays(today, -1) }] : before);
    } else if (stays.some((stay) => stay.section === section && stay.from > today)) {
      // The planned move had given the present stay an end, which is taken away again.
      ledger.set(learner, now ? [...before, { ...now, to: null }] : before);
    }
  }
}

/** Everyone who is in class today is marked there, once. */
function attend({ school, ledger, today }: Walk): void {
  const marks = [...ledger].flatMap(([learner, stays]) =>
    stays.filter((stay) => isThere(stay, today)).map(({ section }) => [learner, section]),
  );
  // The join finds the section's classes of this weekday in the term that holds today, and the
  // grouping leaves one mark for each pair of learner and section. On a day without a class, or
  // outside the terms, nothing is written.
  school.server.db.run(
    `INSERT INTO attendance_marks (learner_id, date, schedule_id, section_id, status, recorded_at)
     SELECT m.value ->> 0, :today, MIN(e.id), m.value ->> 1, 'present', :today
     FROM json_each(:marks) m JOIN schedule_entries e ON e.section_id = m.value ->> 1 AND e.day = :day
     JOIN terms t ON t.term = e.term AND t.school_year_id = 2 AND :today BETWEEN t.start_date AND t.end_date
     GROUP BY m.value`,
    { marks: JSON.stringify(marks), today, day: weekdayNames[weekday(today) - 1] ?? '' },
  );
}

/**
 * Sorts a copy by number; the default order is that of text, in which 10 comes before 9.
 */
const inOrder = (ids: Iterable<number>) => [...ids].sort((one, other) => one - other);

/** School Form 2 of each class names who was there in the month, and leaves out the days on which they weren't. */
async function compareForms(walk: Walk, month: string, until: string) {
  const { asPrincipal, sections, closed, advisers, ledger, school } = walk;
  for (const section of [...sections, ...closed]) {
    const form = await dataOf(
      asPrincipal('GET', `/tavrel/attendance/sf2?section_id=${section}&month=${month}`),
    );
    // The adviser who came last by the end of the month is expected on the form. Day 31 serves as
    // a bound for shorter months too, since the dates are compared as text.
    const adviser = advisers.get(section)?.findLast(({ from }) => from <= `${month}-31`)?.id ?? 0;
    const named = school.server.db.get('SELECT spoken_name AS name FROM teachers WHERE id = ?', [adviser]);
    // Month and section stand on both sides only so that a failure tells where it happened.
    expect([month, section, form.section.adviser_name]).toEqual([month, section, named?.name]);
    const dates = form.dates.map(({ date }: { date: string }) => date);
    const start = `${month}-01`;
    const there = [...ledger].flatMap(([id, stays]) => {
      const own = stays.filter(
        (stay) => stay.section === section && stay.from <= `${month}-31` && (stay.to ?? start) >= start,
      );
      // A learner may have several stays in the section within a month, so a day is left out only
      // if none of them covers it.
      const away = dates.filter((date: string) => !own.some((stay) => isThere(stay, date)));
      return own.length > 0 ? [{ id, away }] : [];
    });
    const listed = form.students.map(({ id, excluded_dates }: { id: number; excluded_dates: string[] }) => ({
      id,
      away: excluded_dates.filter((date) => dates.includes(date)),
    }));
    const byId = (one: { id: number }, other: { id: number }) => one.id - other.id;
    expect([month, section, listed.sort(byId)]).toEqual([month, section, there.sort(byId)]);
    // The number at the month's end is checked only for the month that holds `until`. An empty
    // `until` matches no month and skips this.
    if (until.startsWith(month)) {
      const { registered_month_end } = form.enrollment_summary;
      expect(registered_month_end.total).toBe(hereNow(ledger, section, until).length);
    }
  }
}

const hereNow = (ledger: Walk['ledger'], section: number, today: string) =>
  inOrder(
    [...ledger].flatMap(([id, stays]) =>
      stays.some((stay) => stay.section === section && isThere(stay, today)) ? [id] : [],
    ),
  );

/** What the pages say of today. */
async function comparePages({ asPrincipal, asRegistrar, sections, closed, ledger, paid, today }: Walk) {
  const { data: rows } = await dataOf(asRegistrar('GET', '/tavrel/sections'));
  const { categories, students } = await dataOf(asPrincipal('GET', '/payments'));
  const dashboard = await dataOf(asPrincipal('GET', '/tavrel/dashboard'));
  for (const section of sections) {
    const here = hereNow(ledger, section, today);
    const { roster } = await dataOf(asRegistrar('GET', `/tavrel/sections/${section}/learners`));
    // The class list can also hold learners with another status, who are not counted as being in
    // class.
    const enrolled = roster.filter(({ enrollment_status }: { enrollment_status: string }) =>
      ['enrolled', 'transferred_in'].includes(enrollment_status),
    );
    const idsIn = (learners: { id: number; section_id: number }[]) =>
      inOrder(learners.filter(({ section_id }) => section_id === section).map(({ id }) => id));
    const notice = categories.find(({ id }: { id: number }) => id === 100 + section);
    // Compared as one object, so that a failure shows at once which of the pages differ.
    expect({
      today,
      section,
      list: inOrder(enrolled.map(({ id }: { id: number }) => id)),
      start: idsIn(dashboard.scoped_learners),
      payers: idsIn(students),
      count: rows.find(({ id }: { id: number }) => id === section).total_count,
      charged: notice.eligible_count,
      collected: notice.collected_total,
    }).toEqual({
      today,
      section,
      list: here,
      start: here,
      payers: here,
      count: here.length,
      charged: here.length,
      collected: paid.get(section),
    });
  }
  for (const section of closed) {
    const notice = categories.find(({ id }: { id: number }) => id === 100 + section);
    // A closed section charges nobody any more, but what was paid before remains.
    expect([notice.eligible_count, notice.collected_total]).toEqual([0, paid.get(section)]);
  }
  const { summary } = await dataOf(asRegistrar('GET', '/tavrel/enrollment'));
  // Compares two pages with each other, as the ledger follows three sections only.
  expect(summary.enrolled).toBe(dashboard.metrics.learners);
}

/** A report card has the days of all classes. */
async function compareCards({ asPrincipal, school, ledger, today }: Walk) {
  // Only learners with three or more stays, as their cards have to gather days from several of
  // them.
  const moved = [...ledger].filter(
    ([, stays]) => stays.length > 2 && stays.some((stay) => isThere(stay, today)),
  );
  for (const [id, stays] of moved.slice(0, 6)) {
    const section = stays.find((stay) => isThere(stay, today))?.section;
    const card = await dataOf(
      asPrincipal('GET', `/tavrel/reports/sf9?section_id=${section}&student_id=${id}`),
    );
    const marked = school.server.db.all<{ date: string; section_id: number }>(
      'SELECT date, section_id FROM attendance_marks WHERE learner_id = ?',
      [id],
    );
    // A mark can fall outside the stays after an exit was dated back: marked on 10 June, but out
    // since 9 June. Such a mark must not count.
    const attended = marked.filter(({ date, section_id }) =>
      stays.some((stay) => stay.section === section_id && isThere(stay, date)),
    );
    // A set, as the same date can turn up in the forms of more than one stay.
    const isClassDay = new Set<string>();
    for (const stay of stays) {
      for (const { month } of card.attendance) {
        const path = `/tavrel/attendance/sf2?section_id=${stay.section}&month=${month}`;
        for (const { date, is_class_day } of (await dataOf(asPrincipal('GET', path))).dates) {
          if (is_class_day && isThere(stay, date)) isClassDay.add(date);
        }
      }
    }
    const present = card.attendance.reduce(
      (sum: number, month: { present: number }) => sum + month.present,
      0,
    );
    expect([id, present]).toEqual([id, attended.filter(({ date }) => isClassDay.has(date)).length]);
  }
}

it.each([1, 2])('all pages agree with the ledger of year %i', async (seed) => {
  const walk = await openWalk(seed);
  const { school, random, ledger } = walk;
  let month = firstDay.slice(0, 7);
  const months = [month];
  // A step is eight days at most: six, and two more from a weekend. The loop last runs on 1 April
  // at the latest, so the walk can't pass 9 April.
  for (let count = 1; addDays(walk.today, 7) < lastDay; count += 1) {
    const names = Object.keys(events);
    for (let turn = 0; turn < 4; turn += 1) {
      // Newcomers are added behind the first ones, so the events stay with few learners, who
      // gather long histories.
      const learner = random.pick([...ledger.keys()].slice(0, 24));
      const name = random.pick(names);
      const stays = await events[name]?.(walk, learner, ledger.get(learner) ?? []);
      // Written at once, as the next turn may pick the same learner on the same day.
      if (stays) ledger.set(learner, stays);
    }
    if (random.chance(0.1)) await changeAdviser(walk);
    if (random.chance(0.2)) await comes(walk, seed * 1_000 + count);
    attend(walk);
    walk.today = addDays(walk.today, 1 + random.below(6));
    // Saturday becomes Monday and Sunday becomes Tuesday, so each stop is a weekday.
    if (weekday(walk.today) > 5) walk.today = addDays(walk.today, 2);
    school.server.clock.set(`${walk.today}T10:00:00+08:00`);
    if (walk.today.startsWith(month)) continue;
    walk.asPrincipal = await school.signIn('principal');
    walk.asRegistrar = await school.signIn('registrar');
    await compareForms(walk, month, '');
    await comparePages(walk);
    month = walk.today.slice(0, 7);
    // Comes after the comparisons, which still take the section as open. No step is long enough to
    // skip a month, so this happens once.
    if (month === '2026-11') await closeSection(walk);
    months.push(month);
  }
  await compareCards(walk);
  // Earlier months are checked again because an exit or a return dated back may have changed them
  // since.
  for (const each of months) await compareForms(walk, each, walk.today);
  school.server.close();
});
