/*
 * Turns a server reply about anecdotal records into one fixed shape, by trying several field names
 * for a fact and keeping the first that has a value. The list function finds the array and the
 * summary in the reply, then hands each entry to the record function. That one reads plain facts
 * through dotted paths, while people's names and the time of the observation have helpers of their
 * own, since they may have to be put together from several fields. The untouched record travels
 * along in `raw`.
 */
import { joinPersonName } from '@/app/personNames';
import type { AnecdotalDashboard, AnecdotalRecordView } from './records';

/** Reads the register, whichever names the server has for its facts. Nothing behind this file knows of them. */

type Wire = Record<string, unknown>;

const isRecord = (value: unknown): value is Wire => typeof value === 'object' && value !== null;

/** 0 and false count as present. */
export function firstPresent(...candidates: unknown[]): unknown {
  // Gives undefined when no candidate has a value, so callers can add their own default with `??`.
  return candidates.find((value) => value !== undefined && value !== null && value !== '');
}

/** The value at a path such as `incident.level`. */
function valueAt(record: unknown, path: string): unknown {
  // A step that is missing or isn't an object yields undefined instead of throwing: with `{
  // incident: null }`, `incident.level` is simply absent.
  return path.split('.').reduce((value, name) => (isRecord(value) ? value[name] : undefined), record);
}

export function personNameOf(value: unknown): string {
  if (!isRecord(value)) return String(value ?? '');
  const { first_name, middle_name, last_name } = value as Record<string, string | undefined>;
  const joined = joinPersonName({ firstname: first_name, middlename: middle_name, lastname: last_name });
  const { full_name, name, student_name, teacher_name } = value;
  // A ready-made `full_name` or `name` wins over the name joined from its parts. Without any of
  // them the result is an empty text, which `learnerNamesOf` drops.
  return String(firstPresent(full_name, name, joined, student_name, teacher_name) ?? '');
}

export function learnerNamesOf(record: Wire): string[] {
  const { learners, students, learner_names, learner, student, learner_name, student_name } = record;
  const listed = firstPresent(learners, students, learner_names);
  // A list counts even when it is empty. The fields for a single learner are read only if the
  // value found above isn't an array.
  const people = Array.isArray(listed)
    ? listed
    : [firstPresent(learner, student, learner_name, student_name)];
  // A missing learner has become an empty name by now and drops out, so a record that names nobody
  // gives an empty list.
  return people.map(personNameOf).filter(Boolean);
}

export function occurredAtOf(observation: unknown): string | undefined {
  if (!isRecord(observation)) return undefined;
  const { datetime, occurred_at, date, time } = observation as Record<string, string | undefined>;
  // The date 2026-09-10 with the time 08:30 gives `2026-09-10T08:30`, without a zone; a date
  // without a time stays a bare day. `||` passes over empty texts too.
  return datetime || occurred_at || (date && time ? `${date}T${time}` : date) || undefined;
}

export function normalizeAnecdotalRecord(raw: AnecdotalRecordView['raw'] = {}): AnecdotalRecordView {
  const record = raw as Wire;
  /** The first of the fields that has something to show; a whole nested record has no text. */
  function first<Value = string>(...paths: string[]): Value | undefined {
    // Lets a field be either text or an object: when `section` holds an object it is skipped, and
    // `section.name` supplies the text. Arrays are dropped as well.
    const values = paths.map((path) => valueAt(record, path)).filter((value) => !isRecord(value));
    return firstPresent(...values) as Value | undefined;
  }

  // Read ahead of the result because the status depends on it: a record without a status of its
  // own is `reviewed` if it has this time, else `pending`.
  const acknowledgedAt = first(
    'review.reviewed_at',
    'adviser_reviewed_at',
    'acknowledged_at',
    'adviser_acknowledged_at',
  );
  const status = first('workflow_status', 'status', 'review.status', 'adviser_status', 'state');
  const severity = first('incident.level', 'severity', 'incident_level', 'classification');
  const { subject_teacher, teacher, observer, created_by_name, observer_name } = record;
  return {
    raw,
    id: first<number>('id', 'anecdotal_id', 'record_id'),
    reference: first('report_no', 'reference_no', 'reference', 'record_number', 'case_number'),
    learners: learnerNamesOf(record),
    section: first('section_name', 'section.name', 'section', 'class_section'),
    grade: first<number | string>('grade_level', 'section.grade_level', 'grade.name', 'grade'),
    subject: first('observation.subject', 'subject_name', 'subject.name', 'subject', 'course_name'),
    teacher: personNameOf(firstPresent(subject_teacher, teacher, observer, created_by_name, observer_name)),
    occurredAt:
      occurredAtOf(record.observation) ??
      first('occurred_at', 'incident_at', 'observed_at', 'event_at', 'created_at'),
    receivedAt: first('received_at', 'routed_at', 'submitted_at'),
    acknowledgedAt,
    status: String(status ?? (acknowledgedAt ? 'reviewed' : 'pending')).toLowerCase(),
    severity: String(severity ?? 'minor').toLowerCase(),
    category: first('incident.category', 'offense_name', 'incident_type', 'category', 'reason', 'offense'),
    narrative: first(
      'observation.narrative',
      'observation.description',
      'narrative',
      'observation',
      'description',
      'details',
      'incident_description',
    ),
    action: first('action_taken', 'immediate_intervention', 'intervention'),
    recommendation: first('recommendation', 'recommendations'),
  };
}

const listNames = ['incidents', 'reports', 'records', 'items', 'results', 'data'];

export function normalizeAnecdotalList(reply: { data?: unknown }): AnecdotalDashboard {
  // The content may sit under a further `data` or directly in the reply. Without either, the empty
  // object leads to no reports and an empty summary.
  const payload = valueAt(reply.data, 'data') ?? reply.data ?? {};
  const lists = [...listNames.map((name) => valueAt(payload, name)), payload];
  // The first array wins in the order of `listNames`, even an empty one. The payload itself comes
  // last, for a reply that is a bare list; such a list has no summary fields, so the summary is
  // then empty.
  const records = (lists.find(Array.isArray) ?? []) as AnecdotalRecordView['raw'][];
  const { summary, counts, statistics } = payload as Record<string, AnecdotalDashboard['summary']>;
  return {
    reports: records.map((record) => normalizeAnecdotalRecord(record)),
    summary: summary ?? counts ?? statistics ?? {},
  };
}
