/*
 * Checks and saves what the report form sends, and previews the evidence it would attach. New and
 * corrected records both pass through readRecord, so the same rules hold for each; the first then
 * goes to fileRecord, the second is updated here. A correction is laid over the stored record,
 * compared with it, and written, noted as a step and announced if something differs. Who may write
 * is checked before the fields: by class and learners for a new record, by the record's
 * permissions for a stored one.
 */
import { weekdayName } from '../../../src/app/dates/calendarDates.ts';
import type {
  AnecdotalEvidence,
  EvidenceSelection,
  IncidentLevel,
} from '../../../src/support/anecdotal/records.ts';
import { changesOf } from '../../core/changes.ts';
import { manilaDate } from '../../core/clock.ts';
import type { SqlValue } from '../../core/database.ts';
import { forbidden, invalid } from '../../core/errors.ts';
import { type Check, date, id, idsUpTo, oneOf, optional, readFields, text } from '../../core/fields.ts';
import type { Call } from '../../core/request.ts';
import { idList, type SectionRow } from '../../directory/reach.ts';
import { requireInYear, yearSpan } from '../../scheduling/yearLimits.ts';
import { permissionsOf } from './access.ts';
import { collectEvidence, selectionOf } from './evidence.ts';
import { isSameAttendance, readSelection, requireDays } from './evidenceSelection.ts';
import { chosenSubjects } from './evidenceSubjects.ts';
import { fileRecord } from './fileRecord.ts';
import { formerWords } from './formerWords.ts';
import { tell } from './notices.ts';
import { reportableSections } from './options.ts';
import { signatoriesOf } from './signatories.ts';
import { addStep } from './steps.ts';
import { advisersToTell, idsOf, requireRecord, type StoredRecord, sectionOf } from './storedRecords.ts';

/**
 * Seconds are accepted and dropped, so "07:45:30" is kept as "07:45"; "7:45" and "24:00" are
 * refused.
 */
const time: Check<string> = (value) => {
  const [, found] =
    (typeof value === 'string' && /^((?:[01]\d|2[0-3]):[0-5]\d)(?::\d\d)?$/.exec(value)) || [];
  return found ? { value: found } : { problem: 'must be a time as HH:MM' };
};

/** The largest class. */
const group = idsUpTo(100);

/**
 * The keys are column names as well: they go into the INSERT and the UPDATE, and formOf reads the
 * same names from a stored record. A field added here needs its column.
 */
const written = {
  incident_level: oneOf<IncidentLevel>('minor', 'major'),
  offense_category: text(150),
  subject_id: optional(id),
  class_schedule_id: optional(id),
  observation_date: date,
  observation_time: optional(time),
  location_setting: optional(text(150)),
  narrative_description: text(10_000),
  action_taken: text(5_000),
  recommendations_notes: optional(text(5_000)),
};

/**
 * Leaves the narrative and the other written fields unchecked, so it works on a half-filled form.
 * The selection, its days and its subjects are worked out as on saving.
 */
export function evidencePreview(call: Call): AnecdotalEvidence {
  const { db, now, body } = call;
  const { record_id } = readFields(body, { record_id: optional(id) });
  const record = record_id ? requireChangeable(call, record_id) : null;
  // A stored record brings its own class and learners; whatever the body says of them is not read.
  const { section, learners } = record
    ? { section: sectionOf(call, record), learners: idsOf(record) }
    : asked(call);
  const selection = readSelection(body.evidence_selection);
  const day = manilaDate(now);
  requireDays(selection, yearSpan(db, section.school_year_id), day);
  return collectEvidence(call, {
    section,
    learners,
    selection,
    day,
    subjects: chosenSubjects(call, section, selection, record),
    signatories: signatoriesOf(db, section, {
      ...(record ?? newReport(call)),
      evidence_selection: selection,
    }),
  });
}

/**
 * What signatoriesOf has to know of a report that isn't stored yet: written now, by the viewer,
 * and endorsed to nobody.
 */
const newReport = ({ viewer, now }: Call) => ({
  reported_by: viewer.account.id,
  creator_context: viewer.role,
  created_at: now.toISOString(),
  endorsed_to: null,
  status: 'pending' as const,
});

/** The class and the learners that the form names. */
function asked(call: Call): { section: SectionRow; learners: number[] } {
  const { section_id, student_ids } = readFields(call.body, { section_id: id, student_ids: group });
  return { section: requireReportable(call, section_id, student_ids), learners: student_ids };
}

function requireChangeable(call: Call, record_id?: number): StoredRecord {
  const record = requireRecord(call, record_id);
  // Asked for the preview too, so that evidence for a stored record is shown to those who may
  // change it.
  if (permissionsOf(call, record).can_update) return record;
  throw forbidden('This record can no longer be changed by you.');
}

/** The class, when the viewer may report on these learners of it. */
function requireReportable(call: Call, section_id: number, learners: number[]): SectionRow {
  // A class that doesn't exist and one out of the viewer's reach get the same answer.
  const section = reportableSections(call).find((entry) => entry.id === section_id);
  if (!section) throw forbidden('You may report on the learners of your own classes only.');
  if (learners.length === 0) throw invalid({ student_ids: ['Select at least one learner.'] });
  const listed = call.db.get<{ n: number }>(
    `SELECT COUNT(*) AS n FROM stays_now
     WHERE section_id = ? AND learner_id IN (SELECT value FROM json_each(?))`,
    [section_id, idList(learners)],
  );
  // Duplicates are taken out before comparing: 7, 7 and 9 must match two learners in the class. If
  // 9 has moved away, the count is 1 and the whole report is refused.
  if (listed?.n !== new Set(learners).size) {
    throw invalid({
      student_ids: ['A selected learner is no longer in this class. Choose the learners again.'],
    });
  }
  return section;
}

export function reportRecord(call: Call): { id: number } {
  const { section, learners } = asked(call);
  const values = readRecord(call, section, call.body);
  // The subjects are fixed when the record is filed, so its grades don't depend on who reads it
  // later.
  const { id: record, report_no } = fileRecord(call, section, learners, {
    ...values,
    evidence_subjects: JSON.stringify(chosenSubjects(call, section, JSON.parse(values.evidence_selection))),
  });
  Object.assign(call.event, { subject: 'anecdotal', subject_id: String(record), details: report_no });
  return { id: record };
}

/** The class and the learners of a record stay: about others, a new one is written. */
export function changeRecord(call: Call): { id: number } {
  const { db, now } = call;
  const record = requireChangeable(call);
  // The class and the learners are taken out for the check below, and the year and the subject
  // name are dropped, so none of them counts as a change to the form.
  const { section_id, student_ids, school_year_id: _year, subject_name: _subject, ...body } = call.body;
  requireSamePeople(record, section_id, student_ids);
  const shown = formOf(call, record);
  const section = sectionOf(call, record);
  // The changes are laid over the record as its form shows it and checked as a whole, so fields
  // that stayed the same have to pass again.
  const values = readRecord(call, section, {
    ...shown,
    ...changesOf({ ...call, body }, shown),
  });
  // The form opens without the subject period, so an empty one may just mean it wasn't touched. It
  // is kept while subject, date and time stay the same, and dropped when, say, the date moves.
  // This has to come after readRecord, which would check the old period against the present class
  // program, and before the comparison below, which would otherwise see a change.
  if (!values.class_schedule_id && isSameTime(record, values)) {
    values.class_schedule_id = record.class_schedule_id;
  }
  // The record holds its selection as an object, while readRecord gives JSON text, so it is
  // written out again to be compared as text.
  const stored = { ...record, evidence_selection: JSON.stringify(record.evidence_selection) };
  const isSame = (name: string) => values[name as keyof Written] === stored[name as keyof Written];
  // The reply was lost, or the form closed with its save button: nobody is told of nothing.
  if (Object.keys(values).every(isSame)) return { id: record.id };
  const selection: EvidenceSelection = JSON.parse(values.evidence_selection);
  // The evidence day moves to today when the attendance part of the selection changes. If a record
  // of 5 October has its narrative corrected on 9 October, it keeps 5 October, and so does one
  // with another signatory.
  const columns: Record<string, SqlValue> = {
    ...values,
    evidence_day: isSameAttendance(record.evidence_selection, selection)
      ? record.evidence_day
      : manilaDate(now),
    evidence_subjects: JSON.stringify(chosenSubjects(call, section, selection, record)),
  };
  const changes = Object.keys(columns).map((name) => `${name} = :${name}`);
  db.run(`UPDATE anecdotal_records SET ${changes.join(', ')} WHERE id = :id`, { ...columns, id: record.id });
  // `record` was read before the update and still has the old words. When just the subject or the
  // evidence changed, formerWords gives null, and the step is added all the same.
  addStep(call, record.id, 'changed', { former: formerWords(record, values) });
  // Those without an account id, as when nothing was endorsed, are left out by tell, and so is
  // whoever made the correction.
  tell(
    call,
    {
      learners: idsOf(record),
      advisers: advisersToTell(record),
      users: [record.reported_by, record.endorsed_to],
    },
    { title: 'An anecdotal record was corrected', body: `${record.report_no} has changed.` },
  );
  return { id: record.id };
}

/**
 * A class or list that wasn't sent counts as unchanged. Ids may come as text and in another order:
 * "9" and "7" match a stored 7 and 9, but 7 and 7 don't, since 9 is missing.
 */
function requireSamePeople(record: StoredRecord, section: unknown, learners: unknown): void {
  const stored = idsOf(record);
  const sent = Array.isArray(learners) ? learners.map(Number) : stored;
  const isSame = sent.length === stored.length && stored.every((learner) => sent.includes(learner));
  if ((section && Number(section) !== record.section_id) || !isSame) {
    throw invalid({ student_ids: ['The class and the learners of a saved record cannot be changed.'] });
  }
}

/** A stored record in the words of its form, which opens without a subject period. */
function formOf(call: Call, record: StoredRecord): Record<string, unknown> {
  const fields = Object.fromEntries(
    Object.keys(written).map((name) => [name, record[name as keyof typeof written]]),
  );
  return {
    ...fields,
    class_schedule_id: null,
    evidence_selection: selectionOf(call, record),
  };
}

type Written = ReturnType<typeof readRecord>;

const isSameTime = (record: StoredRecord, values: Written) =>
  (['subject_id', 'observation_date', 'observation_time'] as const).every(
    (name) => record[name] === values[name],
  );

function readRecord(call: Call, section: SectionRow, body: Record<string, unknown>) {
  const { db, now } = call;
  const values = { ...readFields(body, written) };
  if (values.narrative_description.length < 10) {
    throw invalid({ narrative_description: ['Describe in at least 10 characters what happened.'] });
  }
  const day = values.observation_date;
  // Dates as YYYY-MM-DD sort as text in the order of the calendar, so a plain comparison will do.
  // Today itself is allowed.
  if (day > manilaDate(now)) throw invalid({ observation_date: ['This date is still to come.'] });
  const year = yearSpan(db, section.school_year_id);
  requireInYear(year, 'observation_date', { start: day, end: day });
  // Without a subject the query finds nothing, which is no error: the check below asks first
  // whether one was given. The subject period is handled in the same way.
  const subject = db.get('SELECT 1 FROM subjects WHERE id = ? AND school_id = ?', [
    values.subject_id,
    section.school_id,
  ]);
  if (values.subject_id && !subject) throw invalid({ subject_id: ['This subject was not found.'] });
  const period = db.get<{ day: string }>('SELECT day FROM schedule_entries WHERE id = ? AND section_id = ?', [
    values.class_schedule_id,
    section.id,
  ]);
  if (values.class_schedule_id && !period) {
    throw invalid({ class_schedule_id: ['This subject period was not found in the class program.'] });
  }
  // 2026-09-16 is a Wednesday, so a period on Monday is refused for it. Without a period, any
  // weekday will do.
  if (period && period.day !== weekdayName(day)) {
    throw invalid({
      class_schedule_id: [`This subject period is on ${period.day}, but the date is a ${weekdayName(day)}.`],
    });
  }
  const selection: EvidenceSelection = readSelection(body.evidence_selection);
  requireDays(selection, year, manilaDate(now));
  // The selection leaves as JSON text, ready for its column and for changeRecord's comparison;
  // callers that need its fields parse it again.
  return { ...values, evidence_selection: JSON.stringify(selection) };
}
