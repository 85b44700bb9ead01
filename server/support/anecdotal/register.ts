/*
 * Turns stored records into what the pages show: a list with its counts, and one record in full.
 * Both start from storedRecords, which settles what the viewer may see, and share observationOf
 * and routeOf, so that the list and the detail tell the same. The detail adds what depends on the
 * viewer: permissions, evidence and a timeline.
 */
import type {
  AnecdotalRecordDetail,
  AnecdotalSummary,
  RegisterRecord,
} from '../../../src/support/anecdotal/records.ts';
import { roleOf } from '../../app/roles.ts';
import type { Call } from '../../core/request.ts';
import { permissionsOf } from './access.ts';
import { evidenceOf } from './evidence.ts';
import { readFormerWords } from './formerWords.ts';
import { type Step, stepLabels } from './steps.ts';
import { knownRecords, requireRecord, type StoredRecord } from './storedRecords.ts';

/** Which records these are follows from the account alone, not from the function that the page names. */
export function register(call: Call): { incidents: RegisterRecord[]; summary: Required<AnecdotalSummary> } {
  const records = knownRecords(call);
  const count = (test: (record: StoredRecord) => boolean) => records.filter(test).length;
  // Pending and reviewed needn't add up to the total, since resolved and closed records are
  // counted there alone. Major is counted across every status: a pending major record is in both
  // counts.
  return {
    incidents: records.map(registerRecord),
    summary: {
      total: records.length,
      pending: count(({ status }) => status === 'pending'),
      reviewed: count(({ status }) => status === 'reviewed'),
      major: count(({ incident_level }) => incident_level === 'major'),
    },
  };
}

function registerRecord(record: StoredRecord): RegisterRecord {
  const { incident_level: level, offense_category: category, section_name, grade_level, learners } = record;
  // Some values go out twice, such as the level as severity and within incident, and the section
  // both nested and flat. Of the evidence selection, the list carries the type alone.
  return {
    id: record.id,
    report_no: record.report_no,
    school_year_id: record.school_year_id,
    learners,
    section: { id: record.section_id, name: section_name, grade_level },
    section_name,
    grade_level,
    subject_name: record.subject_name,
    subject_teacher: record.reporter,
    observation: observationOf(record),
    received_at: record.created_at,
    acknowledged_at: record.reviewed_at,
    status: record.status,
    severity: level,
    incident: { category, level },
    narrative: record.narrative_description,
    action_taken: record.action_taken,
    recommendations: record.recommendations_notes,
    location_setting: record.location_setting,
    creator_context: record.creator_context,
    routed_to: routeOf(record),
    evidence_selection: { type: record.evidence_selection.type },
  };
}

export const incidentOf = (record: StoredRecord): AnecdotalRecordDetail['incident'] => ({
  category: record.offense_category,
  level: record.incident_level,
  location: record.location_setting,
  narrative: record.narrative_description,
  action_taken: record.action_taken,
  recommendations: record.recommendations_notes,
});

export const observationOf = ({
  observation_date,
  observation_time,
  subject_id,
  subject_name,
}: StoredRecord) => ({
  date: observation_date,
  time: observation_time,
  subject: subject_name,
  subject_id,
});

/** Who has the record now. */
function routeOf({ counselor, counselor_role, advisers }: StoredRecord): AnecdotalRecordDetail['routed_to'] {
  // A counselor comes before the advisers, so once there is one the advisers are no longer named
  // here.
  if (counselor) return { name: counselor, role: roleOf(counselor_role ?? '').label };
  // With nobody to name, the answer is null and not an empty name.
  if (advisers.length === 0) return null;
  return { name: advisers.map(({ name }) => name).join(', '), role: 'Class Adviser' };
}

export function recordDetail(call: Call): AnecdotalRecordDetail {
  // This comes first because the permissions, evidence and timeline below are all worked out from
  // the record it returns.
  const record = requireRecord(call);
  const { status, report_no } = record;
  // Review knows two states: a resolved record reads "reviewed" there, while case.status keeps the
  // exact one.
  return {
    id: record.id,
    record_no: report_no,
    permissions: permissionsOf(call, record),
    review: { status: status === 'pending' ? 'pending' : 'reviewed' },
    case: { status, number: report_no, resolution_summary: record.resolution_summary },
    incident: incidentOf(record),
    observation: observationOf(record),
    evidence: evidenceOf(call, record),
    learners: record.learners,
    timeline: timelineOf(call, record.id),
    observer: { name: record.reporter },
    routed_to: routeOf(record),
  };
}

/** Families read a record as it stands: a correction may have taken another child's name out. */
function timelineOf({ db, viewer }: Call, record: number): AnecdotalRecordDetail['timeline'] {
  const isStaff = viewer.viewerMode === 'staff';
  // Steps come in the order they were added, by id. `former` is taken out of the row before the
  // spread, so the stored JSON itself is replaced: staff get labelled texts, and others get an
  // empty list in the same place.
  return db
    .all<{ type: Step; by: string; at: string; former: string | null }>(
      `SELECT e.type, u.spoken_name AS by, e.created_at AS at, e.former FROM anecdotal_steps e JOIN users u ON u.id = e.user_id
       WHERE e.record_id = ? ORDER BY e.id`,
      [record],
    )
    .map(({ former, ...step }) => ({
      ...step,
      label: stepLabels[step.type],
      former: isStaff ? readFormerWords(former) : [],
    }));
}
