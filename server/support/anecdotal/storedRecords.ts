import type {
  AnecdotalStatus,
  EvidenceSelection,
  IncidentLevel,
  InvolvedLearner,
} from '../../../src/support/anecdotal/records.ts';
import type { Database } from '../../core/database.ts';
import { notFound } from '../../core/errors.ts';
import { groupedBy } from '../../core/lists.ts';
import { type Call, pathId } from '../../core/request.ts';
import { idList, type SectionRow, sectionRows } from '../../directory/reach.ts';
import { isKnown, ownLearners, readerValues } from './access.ts';

type Text = string | null;

type Row = {
  id: number;
  school_id: number;
  school_year_id: number;
  section_id: number;
  report_no: string;
  incident_level: IncidentLevel;
  offense_category: string;
  subject_id: number | null;
  class_schedule_id: number | null;
  observation_date: string;
  observation_time: Text;
  location_setting: Text;
  narrative_description: string;
  action_taken: string;
  recommendations_notes: Text;
  evidence_day: string;
  status: AnecdotalStatus;
  creator_context: string;
  reported_by: number;
  created_at: string;
  reviewed_at: Text;
  endorsed_to: number | null;
  resolution_summary: Text;
  section_name: string;
  grade_level: number;
  adviser_id: number | null;
  is_current: number;
  /** Now, or before a correction. */
  has_been_major: number;
  subject_name: Text;
  reporter: string;
  adviser: Text;
  counselor: Text;
  counselor_role: Text;
};

export type StoredRecord = Row & { evidence_selection: EvidenceSelection; learners: InvolvedLearner[] };

const selectRecords = `SELECT r.*, s.section_name, s.adviser_id, g.level AS grade_level, y.is_current,
    b.name AS subject_name, u.spoken_name AS reporter, t.spoken_name AS adviser, c.spoken_name AS counselor,
    c.role AS counselor_role, r.incident_level = 'major' OR EXISTS (SELECT 1 FROM anecdotal_steps p
      WHERE p.record_id = r.id AND p.former ->> 'incident_level' = 'major') AS has_been_major
  FROM anecdotal_records r JOIN sections s ON s.id = r.section_id JOIN grade_levels g ON g.id = s.grade_level_id
  JOIN school_years y ON y.id = r.school_year_id JOIN users u ON u.id = r.reported_by
  LEFT JOIN subjects b ON b.id = r.subject_id LEFT JOIN teachers t ON t.id = s.adviser_id
  LEFT JOIN users c ON c.id = r.endorsed_to`;

export const idsOf = ({ learners }: StoredRecord) => learners.map(({ student_id }) => student_id);

export function sectionOf({ db }: Call, { section_id }: StoredRecord): SectionRow {
  const [section] = sectionRows(db, [section_id]);
  if (!section) throw new Error(`No section ${section_id}.`);
  return section;
}

/** All that the viewer may know of in the chosen year, the newest first. Families have children at any school. */
export function knownRecords(call: Call): StoredRecord[] {
  const { db, viewer } = call;
  const rows = db.all<Row & { evidence_selection: string }>(
    `${selectRecords} WHERE r.school_year_id = :year AND (:anySchool OR r.school_id = :school) AND ${isKnown}
     ORDER BY r.observation_date DESC, r.id DESC`,
    {
      ...readerValues(call),
      year: viewer.school_year_id,
      school: viewer.school_id,
      anySchool: viewer.viewerMode !== 'staff',
    },
  );
  return withLearners(call, rows);
}

/** The record of the path; not found for whoever may not know of it. */
export function requireRecord(call: Call, id = pathId(call)): StoredRecord {
  const row = call.db.get<Row & { evidence_selection: string }>(
    `${selectRecords} WHERE r.id = :id AND ${isKnown}`,
    { ...readerValues(call), id },
  );
  const [record] = row ? withLearners(call, [row]) : [];
  if (!record) throw notFound('This anecdotal record was not found.');
  // Whoever reads the audit log may not know the learner's story.
  Object.assign(call.event, { subject: 'anecdotal', subject_id: String(id), details: record.report_no });
  return record;
}

function withLearners(call: Call, rows: (Row & { evidence_selection: string })[]): StoredRecord[] {
  const mayKnow = ownLearners(call);
  const learners = groupedBy(
    learnersOf(
      call.db,
      rows.map(({ id }) => id),
    ).filter(({ student_id }) => mayKnow(student_id)),
    ({ record_id }) => record_id,
  );
  return rows.map((row) => ({
    ...row,
    evidence_selection: JSON.parse(row.evidence_selection) as EvidenceSelection,
    learners: (learners.get(row.id) ?? []).map(({ student_id, name }) => ({
      student_id,
      name,
      grade_section: `Grade ${row.grade_level} ${row.section_name}`,
    })),
  }));
}

function learnersOf(db: Database, records: number[]) {
  return db.all<{ record_id: number; student_id: number; name: string }>(
    `SELECT a.record_id, l.id AS student_id, l.spoken_name AS name
     FROM json_each(?) r JOIN anecdotal_learners a ON a.record_id = r.value JOIN learners l ON l.id = a.learner_id
     ORDER BY l.lastname, l.firstname, l.id`,
    [idList(records)],
  );
}
