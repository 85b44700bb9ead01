/*
 * Loads anecdotal records as the viewer may see them. A single joined query, restricted by
 * isKnown, serves both the yearly list and the record of a path; withLearners then parses the
 * evidence selection and adds the learners and their present advisers. Learners whom the viewer
 * may not know are dropped before that, so two viewers can get different learners and advisers for
 * the same record.
 */
import type {
  AnecdotalStatus,
  EvidenceSelection,
  IncidentLevel,
  InvolvedLearner,
} from '../../../src/support/anecdotal/records.ts';
import type { Database } from '../../core/database.ts';
import { notFound } from '../../core/errors.ts';
import { distinct, groupedBy } from '../../core/lists.ts';
import { type Call, pathId } from '../../core/request.ts';
import { idList, type SectionRow, sectionRows } from '../../directory/reach.ts';
import { isAdvised, isKnown, ownLearners, readerValues } from './access.ts';
import { receivedAs } from './signatories.ts';

type Text = string | null;

/**
 * A row as selectRecords returns it: the record's own columns, then the joined names and the
 * flags, which SQLite gives as 0 or 1.
 */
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
  evidence_subjects: Text;
  status: AnecdotalStatus;
  creator_context: string;
  reported_by: number;
  created_at: string;
  reviewed_at: Text;
  endorsed_to: number | null;
  resolution_summary: Text;
  signatories: Text;
  section_name: string;
  grade_level: number;
  is_advised: number;
  is_current: number;
  /** Now, or before a correction. */
  has_been_major: number;
  /** Somebody else than its reporter has taken a step with it. */
  has_others_steps: number;
  subject_name: Text;
  reporter: string;
  counselor: Text;
  /**
   * Not a sign that there is a counselor: receivedAs falls back to 'guidance_counselor' even when
   * nobody is endorsed. Look at endorsed_to for that.
   */
  counselor_role: Text;
};

type Adviser = { id: number; name: string };

export type StoredRecord = Row & {
  evidence_selection: EvidenceSelection;
  learners: InvolvedLearner[];
  /** Who advises them now, each one once. */
  advisers: Adviser[];
};

/**
 * Subject and counselor are left joins because both may be null, and an inner join would lose
 * those records. A record corrected from major to minor still counts as having been major, since
 * the step of the correction keeps the former level.
 */
const selectRecords = `SELECT r.*, s.section_name, g.level AS grade_level, y.is_current,
    b.name AS subject_name, u.spoken_name AS reporter, c.spoken_name AS counselor,
    ${receivedAs('c')} AS counselor_role, ${isAdvised} AS is_advised, r.incident_level = 'major' OR EXISTS (SELECT 1 FROM anecdotal_steps p
      WHERE p.record_id = r.id AND p.former ->> 'incident_level' = 'major') AS has_been_major,
    EXISTS (SELECT 1 FROM anecdotal_steps o WHERE o.record_id = r.id AND o.user_id <> r.reported_by) AS has_others_steps
  FROM anecdotal_records r JOIN sections s ON s.id = r.section_id JOIN grade_levels g ON g.id = s.grade_level_id
  JOIN school_years y ON y.id = r.school_year_id JOIN users u ON u.id = r.reported_by
  LEFT JOIN subjects b ON b.id = r.subject_id
  LEFT JOIN users c ON c.id = r.endorsed_to`;

/** Of a former year's record, the advisers know no more. */
export const advisersToTell = ({ is_current, advisers }: StoredRecord) =>
  is_current ? advisers.map(({ id }) => id) : [];

export const idsOf = ({ learners }: StoredRecord) => learners.map(({ student_id }) => student_id);

/**
 * The section is a required reference, so a missing one is an internal error and not a reply for
 * the user.
 */
export function sectionOf({ db }: Pick<Call, 'db'>, { section_id }: Pick<Row, 'section_id'>): SectionRow {
  const [section] = sectionRows(db, [section_id]);
  if (!section) throw new Error(`No section ${section_id}.`);
  return section;
}

/** All that the viewer may know of in the chosen year, the newest first. Families have children at any school. */
export function knownRecords(call: Call): StoredRecord[] {
  const { db, viewer } = call;
  // The id breaks ties between records of the same observation date, which keeps the order stable.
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
  // Besides the id only isKnown decides here; the year the viewer has chosen isn't compared,
  // unlike in the list.
  const row = call.db.get<Row & { evidence_selection: string }>(
    `${selectRecords} WHERE r.id = :id AND ${isKnown}`,
    { ...readerValues(call), id },
  );
  const [record] = row ? withLearners(call, [row]) : [];
  // A missing record and one the viewer may not know of get the same reply, so it doesn't reveal
  // that a record exists.
  if (!record) throw notFound('This anecdotal record was not found.');
  // Whoever reads the audit log may not know the learner's story.
  Object.assign(call.event, { subject: 'anecdotal', subject_id: String(id), details: record.report_no });
  return record;
}

function withLearners(call: Call, rows: (Row & { evidence_selection: string })[]): StoredRecord[] {
  const mayKnow = ownLearners(call);
  // Learners of all rows are fetched in one query and grouped by record, so a long list doesn't
  // cost a query for each record.
  const learners = groupedBy(
    learnersOf(
      call.db,
      rows.map(({ id }) => id),
    ).filter(({ student_id }) => mayKnow(student_id)),
    ({ record_id }) => record_id,
  );
  // The parsed selection has to come after the spread, or the JSON text of the row would replace
  // it. The class shown beside a learner is that of the record, also when the learner has since
  // moved to another.
  return rows.map((row) => ({
    ...row,
    advisers: advisersOf(learners.get(row.id) ?? []),
    evidence_selection: JSON.parse(row.evidence_selection) as EvidenceSelection,
    learners: (learners.get(row.id) ?? []).map(({ student_id, name }) => ({
      student_id,
      name,
      grade_section: `Grade ${row.grade_level} ${row.section_name}`,
    })),
  }));
}

type Listed = {
  record_id: number;
  student_id: number;
  name: string;
  adviser_id: number | null;
  adviser: Text;
};

/**
 * Learners with advisers 4, 4 and none give one entry, for 4: duplicates go first, then whoever
 * has no adviser.
 */
const advisersOf = (learners: Listed[]): Adviser[] =>
  distinct(learners, ({ adviser_id }) => adviser_id).flatMap(({ adviser_id: id, adviser: name }) =>
    id && name ? [{ id, name }] : [],
  );

/**
 * The adviser is that of the learner's class in the record's school year and school. The left
 * joins keep a learner who has no such class, with a null adviser.
 */
function learnersOf(db: Database, records: number[]): Listed[] {
  return db.all<Listed>(
    `SELECT a.record_id, l.id AS student_id, l.spoken_name AS name, t.id AS adviser_id, t.spoken_name AS adviser
     FROM json_each(?) chosen JOIN anecdotal_records r ON r.id = chosen.value
     JOIN anecdotal_learners a ON a.record_id = r.id JOIN learners l ON l.id = a.learner_id
     LEFT JOIN class_places e ON e.learner_id = l.id AND e.school_year_id = r.school_year_id
     LEFT JOIN sections s ON s.id = e.section_id AND s.school_id = r.school_id
     LEFT JOIN teachers t ON t.id = s.adviser_id
     ORDER BY l.sort_name, l.id`,
    [idList(records)],
  );
}
