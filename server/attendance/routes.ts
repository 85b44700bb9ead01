import type { Routes } from '../core/api.ts';
import { manilaDate } from '../core/clock.ts';
import { forbidden, invalid } from '../core/errors.ts';
import { date, id, listOf, oneOf, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import { storeNewest } from '../core/idempotency.ts';
import type { Call } from '../core/request.ts';
import {
  beadleSectionIds,
  learnerIdsOfFamily,
  requireSection,
  type SectionRow,
  sectionsInReach,
} from '../directory/reach.ts';
import { rosterOf } from '../directory/roster.ts';
import { termOn, termsOf } from '../directory/schoolYear.ts';

export const attendanceRoutes: Routes = {
  'GET /tavrel/attendance/options': options,
  'GET /tavrel/attendance/daily': dailyRoster,
  'PUT /tavrel/attendance/daily': saveDailyMarks,
  'GET /tavrel/attendance/sf2': monthReport,
};

const periodFields = ['attendance_schedule_id', 'class_schedule_id', 'jhs_program_row_id'] as const;

function options({ db, viewer, now }: Call) {
  const terms = termsOf(db, viewer.school_year_id);
  const sections = sectionsInReach(db, viewer);
  const isLearner = viewer.viewerMode === 'student';
  return {
    sections: sections.map((section) => ({ ...section, name: section.section_name })),
    terms: terms.map(({ term, start_date, end_date }) => ({
      id: term,
      label: `Term ${term}`,
      start: start_date,
      end: end_date,
    })),
    current_term: termOn(terms, manilaDate(now)),
    reporting_window: {
      min_month: terms.at(0)?.start_date.slice(0, 7) ?? null,
      max_month: terms.at(-1)?.end_date.slice(0, 7) ?? null,
    },
    viewer_mode: isLearner ? 'self' : viewer.viewerMode,
    self_section_id: isLearner ? (sections[0]?.id ?? null) : null,
  };
}

function dailyRoster(call: Call) {
  const { db, viewer, query, now } = call;
  const asked = readFields(query, {
    section_id: id,
    date: optional(date),
    term: optional(wholeNumber(1, 3)),
  });
  const section = requireSection(db, viewer, asked.section_id);
  const day = asked.date ?? manilaDate(now);
  const marks = new Map(
    db
      .all<{ learner_id: number }>(
        `SELECT learner_id, status, time_in, remarks FROM attendance_marks
         WHERE section_id = ? AND date = ? AND period_key = ?`,
        [section.id, day, periodKey(query)],
      )
      .map(({ learner_id, ...mark }) => [learner_id, mark]),
  );
  return {
    section,
    date: day,
    term: asked.term ?? termOn(termsOf(db, viewer.school_year_id), day),
    students: visibleRoster(call, section).map((learner) => ({
      ...learner,
      status: null,
      ...marks.get(learner.id),
    })),
    schedules: [],
    selected_schedule: null,
    can_edit: mayMark(call, section),
    is_class_day: true,
  };
}

function saveDailyMarks(call: Call) {
  const { db, viewer, body, recordedAt } = call;
  const saved = readFields(body, {
    section_id: id,
    date,
    term: optional(wholeNumber(1, 3)),
    records: listOf({
      student_id: id,
      status: optional(oneOf('P', 'L', 'A', 'C')),
      remarks: optional(text(500)),
      time_in: optional(text(20)),
    }),
  });
  const section = requireSection(db, viewer, saved.section_id);
  if (!mayMark(call, section)) throw forbidden('You may not record the attendance of this section.');
  const enrolled = new Set(rosterOf(db, section.id).map((learner) => learner.id));
  if (saved.records.some(({ student_id }) => !enrolled.has(student_id))) {
    throw invalid({ records: ['A learner is not enrolled in this section.'] });
  }
  const term = saved.term ?? termOn(termsOf(db, viewer.school_year_id), saved.date);
  let stored = 0;
  for (const { student_id, ...mark } of saved.records) {
    const key = { learner_id: student_id, date: saved.date, period_key: periodKey(body) };
    const values = { ...mark, section_id: section.id, term, recorded_by: viewer.account.id };
    if (storeNewest(db, 'attendance_marks', key, values, recordedAt)) stored += 1;
  }
  call.event.details = `${section.section_name}, ${saved.date}: ${stored} marks`;
  return { stored };
}

function monthReport(call: Call) {
  const { db, viewer, query } = call;
  const section = requireSection(db, viewer, readFields(query, { section_id: id }).section_id);
  const month = date(`${query.month}-01`);
  if ('problem' in month) throw invalid({ month: ['The month must be given as YYYY-MM.'] });
  const marks = db.all<{ learner_id: number; date: string; status: string }>(
    `SELECT learner_id, date, status FROM attendance_marks
     WHERE section_id = ? AND substr(date, 1, 7) = ? AND status IS NOT NULL ORDER BY date, period_key`,
    [section.id, month.value.slice(0, 7)],
  );
  return {
    month: query.month,
    section,
    dates: [...new Set(marks.map((mark) => mark.date))].map((day) => ({
      date: day,
      number: Number(day.slice(8)),
    })),
    students: visibleRoster(call, section).map((learner) => ({
      ...learner,
      days: Object.fromEntries(
        marks.filter((mark) => mark.learner_id === learner.id).map((mark) => [mark.date, mark.status]),
      ),
    })),
  };
}

function periodKey(fields: Record<string, unknown>): string {
  const field = periodFields.find((name) => fields[name]);
  return field ? `${field.replace(/_id$/, '')}:${Number(fields[field])}` : '';
}

/** Teachers mark their classes, beadles the sections given to them. */
function mayMark({ db, viewer }: Call, section: SectionRow): boolean {
  return viewer.capabilities.has('tavrel.encode') || beadleSectionIds(db, viewer).includes(section.id);
}

/** Learners and families see their own rows; a beadle needs the whole roster of the section. */
function visibleRoster(call: Call, section: SectionRow) {
  const roster = rosterOf(call.db, section.id);
  if (call.viewer.viewerMode === 'staff' || mayMark(call, section)) return roster;
  const own = new Set(learnerIdsOfFamily(call.db, call.viewer));
  return roster.filter((learner) => own.has(learner.id));
}
