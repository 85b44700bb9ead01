/*
 * Lets a teacher read and enter their own height and weight for the present school year. Both
 * routes move the call to that year before anything else, then share requireTeacher for access and
 * measuredDays for the range, so a day that can be saved also shows up when the list is read. The
 * BMI is worked out on reading and isn't stored.
 */
import { adultBmi, heightLimits, weightLimits } from '../../../src/home/my-profile/health/adultBmi.ts';
import type { TeacherHealth } from '../../../src/home/my-profile/health/api.ts';
import { isTeacherHere } from '../../app/ownDetails.ts';
import type { Routes } from '../../core/api.ts';
import { staff } from '../../core/callers.ts';
import { manilaDate } from '../../core/clock.ts';
import { latest } from '../../core/dates.ts';
import { forbidden, invalid } from '../../core/errors.ts';
import { date, number, readFields } from '../../core/fields.ts';
import type { Call } from '../../core/request.ts';
import { inPresentYear } from '../../directory/reach.ts';
import { requireInYear, type Span, yearSpan } from '../../scheduling/yearLimits.ts';

export const ownHealthRoutes: Routes = {
  // Teachers are asked for those of this year, whichever one the page shows.
  'GET /tavrel/profile/health': staff((call) => ownHealth(inPresentYear(call))),
  'POST /tavrel/profile/health': staff((call) => saveMeasurement(inPresentYear(call))),
};

function requireTeacher({ viewer }: Call): number {
  const { teacher_id } = viewer.account;
  // The teacher_id test also narrows the type, so callers get a plain number to store or query by.
  if (!isTeacherHere(viewer) || !teacher_id) throw forbidden('Only teachers keep a health record here.');
  return teacher_id;
}

/** Until the next year begins, also the days after its last one. */
function measuredDays({ db, viewer, now }: Call): Span {
  const { start, end } = yearSpan(db, viewer.school_year_id);
  // With a year that ends on 2027-03-31 and today at 2027-04-20, the span reaches 2027-04-20; on a
  // day within the year it keeps the year's own end.
  return { start, end: latest(end, manilaDate(now)) };
}

function ownHealth(call: Call): TeacherHealth {
  const { db } = call;
  const { start, end } = measuredDays(call);
  // Both ends of BETWEEN count. The dates are text in year-month-day order, so comparing them as
  // text follows the calendar.
  const measured = db.all<Omit<TeacherHealth['history'][number], 'bmi'>>(
    `SELECT id, measurement_date, height_cm, weight_kg FROM teacher_measurements
     WHERE teacher_id = ? AND measurement_date BETWEEN ? AND ? ORDER BY measurement_date DESC`,
    [requireTeacher(call), start, end],
  );
  const history = measured.map((entry) => ({ ...entry, bmi: adultBmi(entry.height_cm, entry.weight_kg) }));
  // Index 0 is the newest because the query sorts by date descending; with no rows, latest is
  // null.
  return { latest: history[0] ?? null, history };
}

function saveMeasurement(call: Call): null {
  const { db, now } = call;
  const teacher_id = requireTeacher(call);
  const values = readFields(call.body, {
    measurement_date: date,
    height_cm: number(heightLimits.min, heightLimits.max),
    weight_kg: number(weightLimits.min, weightLimits.max),
  });
  const day = values.measurement_date;
  // The span check alone wouldn't catch this: during the year the span runs to the year's end, so
  // tomorrow lies within it.
  if (day > manilaDate(now)) throw invalid({ measurement_date: ['This date is still to come.'] });
  requireInYear(measuredDays(call), 'measurement_date', { start: day, end: day });
  // The conflict is the unique pair of teacher and date. The existing row keeps its id and only
  // takes the new height and weight.
  db.run(
    `INSERT INTO teacher_measurements (teacher_id, measurement_date, height_cm, weight_kg)
     VALUES (:teacher_id, :measurement_date, :height_cm, :weight_kg)
     ON CONFLICT DO UPDATE SET height_cm = excluded.height_cm, weight_kg = excluded.weight_kg`,
    { teacher_id, ...values },
  );
  return null;
}
