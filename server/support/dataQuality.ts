/*
 * Answers the data quality route with how many of the required details the learners' records hold.
 * A single query counts them by section and sex, and the whole scope, the groups of sections and
 * the single sections are all summed from those rows, so the totals agree with each other. Only
 * the reader's own sections enter the query.
 */
import type { DataQualityReport, SectionQuality, SubsectionQuality } from '../../src/support/api.ts';
import { percentage } from '../attendance/dayResult.ts';
import type { Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import type { Database } from '../core/database.ts';
import { id, optional, readFields } from '../core/fields.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { hasGuardian } from '../directory/learnerDetails.ts';
import { ownSections } from '../directory/ownSections.ts';
import { idList, reachesSchool, type SectionRow } from '../directory/reach.ts';
import { hasPhoto } from '../directory/roster.ts';
import { attendanceFindings } from './attendanceFindings.ts';

export const dataQualityRoutes: Routes = {
  'GET /tavrel/data-quality': holders('view_statistics')(dataQuality),
};

/** What every learner's record must hold, as conditions on a learner `l`. */
const required = [
  "l.lrn <> ''",
  "l.sex IN ('Male', 'Female')",
  "l.birthdate <> ''",
  "COALESCE(l.middlename, '') <> ''",
  hasGuardian,
  hasPhoto(),
];

/**
 * One row for a section and sex. The number in `present` counts details held, not learners, so it
 * can be up to six times `learners`.
 */
type Count = { section_id: number; sex: string; learners: number; present: number };

/** How complete the learners' records are in the sections that the reader answers for. */
function dataQuality(call: Call): DataQualityReport {
  const { db } = call;
  const sections = ownSections(call);
  // Without a learner the answer has no `issues` key at all, since spreading an empty value adds
  // nothing.
  const { student_id } = readFields(call.query, { student_id: optional(id) });
  const counts = groupedBy(completeness(db, sections), ({ section_id }) => section_id);
  // A section without learners has no rows in the counts, and adds an empty list here.
  const countsOf = (group: SectionRow[]) => group.flatMap(({ id }) => counts.get(id) ?? []);
  const { expected, present } = sumOf(countsOf(sections));
  return {
    summary: {
      score: scoreOf({ expected, present }),
      issues: expected - present,
      status: statusOf({ expected, present }),
    },
    scope: { label: scopeLabel(call, sections), section_count: sections.length },
    checks: [{ key: 'learner_records', expected, present }],
    ...(student_id && { issues: attendanceFindings(call, sections, student_id) }),
    section_quality: byBaseSection(sections).map((group): SectionQuality => {
      // The sections of a group share their grade and base name, so the first speaks for all of
      // them.
      const [{ base_name: name, grade_level }] = group;
      const sum = sumOf(countsOf(group));
      return {
        name,
        grade_level,
        status: statusOf(sum),
        score: scoreOf(sum),
        ...sum,
        subsections: group.map((section) => subsectionQuality(section, countsOf([section]))),
      };
    }),
  };
}

function completeness(db: Database, sections: SectionRow[]): Count[] {
  // SQLite gives 1 or 0 for a condition, so the added conditions tell how many details a learner
  // has. A condition must not yield NULL: that would turn the learner's whole sum into NULL, and
  // SUM would skip it. An empty middle name goes through COALESCE for this reason.
  return db.all<Count>(
    `SELECT e.section_id, l.sex, COUNT(*) AS learners, SUM(${required.map((rule) => `(${rule})`).join(' + ')}) AS present
     FROM stays_now e JOIN learners l ON l.id = e.learner_id
     WHERE e.section_id IN (SELECT value FROM json_each(?))
     GROUP BY e.section_id, l.sex`,
    [idList(sections.map(({ id }) => id))],
  );
}

type Sum = { expected: number; present: number };

/**
 * With 12 boys and 13 girls, 25 learners times 6 conditions make 150 expected details.
 */
function sumOf(counts: Count[]): Sum {
  return {
    expected: counts.reduce((sum, { learners }) => sum + learners * required.length, 0),
    present: counts.reduce((sum, { present }) => sum + present, 0),
  };
}

/** Where nothing is expected, nothing is missing. */
const scoreOf = ({ expected, present }: Sum) => (expected > 0 ? percentage(present, expected) : 100);

/**
 * An empty section is verified too, because 0 is not less than 0.
 */
const statusOf = ({ expected, present }: Sum) => (present < expected ? 'incomplete' : 'verified');

function subsectionQuality(section: SectionRow, counts: Count[]): SubsectionQuality {
  // A sex that nobody in the section has scores 100, as nothing is expected of it.
  const ofSex = (sex: string) => scoreOf(sumOf(counts.filter((count) => count.sex === sex)));
  return {
    section_id: section.id,
    name: section.section_name,
    grade_level: section.grade_level,
    score: scoreOf(sumOf(counts)),
    gender: [
      { key: 'male', score: ofSex('Male') },
      { key: 'female', score: ofSex('Female') },
    ],
  };
}

/**
 * The grade is part of the key, so sections of the same name in two grades stay apart.
 */
const byBaseSection = (sections: SectionRow[]) => [
  ...groupedBy(sections, ({ grade_level, base_name }) => `${grade_level}:${base_name}`).values(),
];

function scopeLabel({ db, viewer }: Call, sections: SectionRow[]): string {
  if (reachesSchool(viewer)) {
    const school = db.get<{ name: string }>('SELECT name FROM schools WHERE id = ?', [viewer.school_id]);
    return school?.name ?? 'No school';
  }
  const [only] = sections;
  // Both a reader with no section and one with several get the general label.
  return only && sections.length === 1 ? `${only.grade_name} ${only.section_name}` : 'Your classes';
}
