import { manilaDate } from '../../../core/clock.ts';
import type { SqlValue } from '../../../core/database.ts';
import { addDays, earliest } from '../../../core/dates.ts';
import type { Call } from '../../../core/request.ts';
import { ownSections } from '../../../directory/ownSections.ts';
import { hasOffice, idList, presentAdvisory } from '../../../directory/reach.ts';
import { isPresentYear } from '../../../directory/schoolYear.ts';
import { healthSections } from '../../../health/access.ts';
import { type Span, yearSpan } from '../../../scheduling/yearLimits.ts';
import { readerValues } from '../../anecdotal/access.ts';
import { recentDays } from './rules.ts';

/** Whose records are looked at, and what the reader may know of them. It is all that the evidence follows from. */
export type SupportScope = {
  year: number;
  /** Lists of ids, for SQL. The sections are all in which the learners have been this year. */
  learners: string;
  sections: string;
  /** Whose health records the reader may know. */
  healthSections: string;
  today: string;
  recent: Span;
  /** The teacher whose subjects are all that the reader knows the grades of; null for whoever knows them all. */
  gradesOf: number | null;
  /** Who reads, for the anecdotal records, which are known one by one. */
  reader: Record<string, SqlValue>;
  opens: { grades: boolean; incidents: boolean; families: boolean };
};

/** The learners for whom a member of staff answers, or one of them. */
export function supportScope(call: Call, only: number | null = null): SupportScope {
  const { db, viewer, now } = call;
  const { flags, capabilities, school_year_id: year } = viewer;
  const idsOf = (sql: string, values: Record<string, SqlValue>) =>
    idList(db.all<{ id: number }>(sql, values).map(({ id }) => id));
  const learners = idsOf(
    `SELECT learner_id AS id FROM stays_now
     WHERE section_id IN (SELECT value FROM json_each(:own)) AND (:only IS NULL OR learner_id = :only)`,
    { own: idList(ownSections(call).map(({ id }) => id)), only },
  );
  const today = manilaDate(now);
  const end = earliest(addDays(today, -1), yearSpan(db, year).end);
  // Who only teaches a class doesn't know its families, and of its grades those in the own subjects alone.
  const answers = hasOffice(viewer) || presentAdvisory(db, viewer).length > 0;
  return {
    year,
    learners,
    sections: idsOf(
      `SELECT DISTINCT section_id AS id FROM enrollments
       WHERE school_year_id = :year AND learner_id IN (SELECT value FROM json_each(:learners))`,
      { year, learners },
    ),
    healthSections: idList(flags.has('view_health') ? healthSections(call).map(({ id }) => id) : []),
    today,
    recent: { start: addDays(end, 1 - recentDays), end },
    gradesOf: answers ? null : viewer.account.teacher_id,
    reader: readerValues(call),
    opens: {
      grades: flags.has('view_tavrel_record'),
      incidents: capabilities.has('anecdotal.create') || capabilities.has('anecdotal.manage'),
      families: flags.has('view_family_links') && answers,
    },
  };
}

/** The school's heads, the counselors and the adviser, as long as the year lasts. */
export function decides({ db, viewer }: Call): boolean {
  const { capabilities, school_year_id } = viewer;
  return (
    isPresentYear(db, school_year_id) &&
    (capabilities.has('governance.manage') ||
      capabilities.has('anecdotal.manage') ||
      presentAdvisory(db, viewer).length > 0)
  );
}
