import { type RiskLearner, riskWeeks } from '../../src/home/dashboard/records.ts';
import { absenceOf, percentage, resultOf } from '../attendance/dayResult.ts';
import { type MarkStatus, periodRecords } from '../attendance/sectionAttendance.ts';
import type { Database } from '../core/database.ts';
import { addDays } from '../core/dates.ts';
import { manyRows } from '../core/manyRows.ts';
import { idList, type SectionRow } from '../directory/reach.ts';
import { classDaysOf } from '../forms/classDays.ts';
import type { ScopedLearner } from './learners.ts';

type DayMark = { schedule_id: number; status: MarkStatus };

const highestRate = 80;

/**
 * Who was there on four fifths of the recorded days of the last weeks or less, by the rules of School Form 2, the
 * lowest rate first. A whole school has half a million marks in that time, so only the days of the few with many
 * marks other than "present" are looked at.
 */
export function learnersAtRisk(
  db: Database,
  sections: SectionRow[],
  learners: ScopedLearner[],
  today: string,
): RiskLearner[] {
  const start = addDays(today, 1 - 7 * riskWeeks);
  const often = oftenMarked(db, sections, start, today);
  const candidates = learners.filter(
    // Whoever came late has fewer days than the class.
    ({ id, enrolled_on }) => often.has(id) || enrolled_on > start,
  );
  if (candidates.length === 0) return [];
  const dates = recordedDates(db, candidates, start, today);
  const days = classDaysOf(db, sections, { start, end: today });
  // On half a day, a mark of the other half counts no more.
  const halfDays = [...days.values()].flatMap((own) =>
    [...own.values()].flatMap(({ date, class_session }) => (class_session === 'full_day' ? [] : date)),
  );
  const unusual = unusualDays(db, candidates, new Set(halfDays), start, today);
  return candidates
    .flatMap((learner): RiskLearner[] => {
      let recorded_days = 0;
      let absences = 0;
      for (const date of dates.get(learner.id) ?? []) {
        const marks = unusual.get(`${learner.id} ${date}`);
        const day = days.get(learner.section_id)?.get(date);
        // Whoever was there before classes were suspended doesn't get the day counted either.
        if (!day) continue;
        const result = marks ? resultOf(periodRecords(day, [], marks)) : 'present';
        if (!result) continue;
        recorded_days += 1;
        absences += absenceOf(result);
      }
      const attendance_rate = percentage(recorded_days - absences, recorded_days);
      if (recorded_days === 0 || attendance_rate > highestRate) return [];
      const severity = attendance_rate <= 75 ? 'high' : 'moderate';
      return [{ ...learner.listed, recorded_days, attendance_rate, severity }];
    })
    .sort((one, other) => one.attendance_rate - other.attendance_rate || one.name.localeCompare(other.name));
}

/** Not simply present on a fifth of the days on which anyone of the class was not. */
function oftenMarked(db: Database, sections: SectionRow[], start: string, today: string): Set<number> {
  const marked = `FROM attendance_marks WHERE status IS NOT 'present'
    AND section_id IN (SELECT value FROM json_each(:sections)) AND date BETWEEN :start AND :today`;
  const rows = db.all<{ learner_id: number }>(
    `SELECT l.learner_id FROM
       (SELECT section_id, learner_id, COUNT(DISTINCT date) AS days ${marked} GROUP BY section_id, learner_id) l
     JOIN (SELECT section_id, COUNT(DISTINCT date) AS days ${marked} GROUP BY section_id) s
       ON s.section_id = l.section_id AND l.days * 5 >= s.days`,
    { sections: idList(sections.map(({ id }) => id)), start, today },
  );
  return new Set(rows.map(({ learner_id }) => learner_id));
}

const places = (learners: ScopedLearner[]) =>
  JSON.stringify(learners.map(({ id, section_id, enrolled_on }) => [id, section_id, enrolled_on]));

/** The dates since the learner came to the section on which anything is recorded. */
function recordedDates(db: Database, learners: ScopedLearner[], start: string, today: string) {
  const rows = manyRows<{ learner_id: number; dates: string }>(
    db,
    ['learner_id', 'dates'],
    `SELECT m.learner_id, group_concat(DISTINCT m.date) AS dates
     FROM json_each(:places) l
     CROSS JOIN attendance_marks m ON m.learner_id = l.value ->> 0
       AND m.date BETWEEN MAX(:start, l.value ->> 2) AND :today
     GROUP BY m.learner_id`,
    { places: places(learners), start, today },
  );
  return new Map(rows.map(({ learner_id, dates }) => [learner_id, dates.split(',')]));
}

/**
 * All marks of half days, of those on which a learner wasn't simply present, and of those that another class has marked,
 * by learner and date.
 */
function unusualDays(
  db: Database,
  learners: ScopedLearner[],
  halfDays: Set<string>,
  start: string,
  today: string,
) {
  const rows = manyRows<{ learner_id: number; date: string; schedule_id: number; status: MarkStatus }>(
    db,
    ['learner_id', 'date', 'schedule_id', 'status'],
    `SELECT m.learner_id, m.date, m.schedule_id, iif(m.section_id = d.section_id, m.status, NULL) AS status FROM (
       SELECT DISTINCT x.learner_id, x.date, x.section_id FROM json_each(:places) l
       CROSS JOIN attendance_marks x ON x.section_id = l.value ->> 1 AND x.learner_id = l.value ->> 0
         AND x.status IS NOT 'present' AND x.date BETWEEN :start AND :today
       UNION SELECT l.value ->> 0, h.value, l.value ->> 1 FROM json_each(:places) l CROSS JOIN json_each(:halfDays) h
       UNION SELECT x.learner_id, x.date, l.value ->> 1 FROM json_each(:places) l
       CROSS JOIN (SELECT learner_id FROM enrollments WHERE exit_date >= date(:start, '-1 day')
         UNION SELECT learner_id FROM withdrawn_stays) e ON e.learner_id = l.value ->> 0
       CROSS JOIN attendance_marks x ON x.learner_id = e.learner_id AND x.section_id <> l.value ->> 1
         AND x.date BETWEEN MAX(:start, l.value ->> 2) AND :today
     ) d CROSS JOIN attendance_marks m ON m.learner_id = d.learner_id AND m.date = d.date`,
    { places: places(learners), halfDays: JSON.stringify([...halfDays]), start, today },
  );
  const days = new Map<string, DayMark[]>();
  for (const { learner_id, date, schedule_id, status } of rows) {
    const key = `${learner_id} ${date}`;
    const marks = days.get(key) ?? [];
    days.set(key, marks);
    // A day on which every mark was cleared, or is another class's, stays here without any, and so doesn't count.
    if (status) marks.push({ schedule_id, status });
  }
  return days;
}
