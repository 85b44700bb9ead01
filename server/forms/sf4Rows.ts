/*
 * Counts the rows of School Form 4, one for each section, and adds rows up. A query picks the
 * sections of the month, countSections joins each one's roster, daily results, class days and
 * moves into a row, and sectionFigures keeps the outcome under a digest of everything it was
 * given. The row of a single section takes the same path as those of the school. Sums are worked
 * out from rows alone and have the shape of a row's figures.
 */
import type { Sf4Figures, Sf4Section } from '../../src/forms/sf4/api.ts';
import { percentage } from '../attendance/dayResult.ts';
import { attendsOn } from '../attendance/sectionAttendance.ts';
import type { Database } from '../core/database.ts';
import { addDays, earliest } from '../core/dates.ts';
import { groupedBy } from '../core/lists.ts';
import { digest } from '../core/request.ts';
import { adviserOn } from '../directory/advisers.ts';
import { rosterOf } from '../directory/roster.ts';
import type { SchoolYear } from '../directory/stays.ts';
import type { Span } from '../scheduling/yearLimits.ts';
import { classDaysOf } from './classDays.ts';
import { schoolDayResults } from './schoolDayResults.ts';
import { type Movement, movementFigures, movementsOf } from './schoolMovement.ts';
import { attendanceFigures, inHundredths, takenDates } from './sf2Counts.ts';
import { belongsTo } from './sf2Days.ts';

/**
 * The column names and aliases in the query of sectionsOfMonth must match these fields, because
 * the compiler cannot check the SQL against them. The adviser comes from a left join, so a section
 * without one is still listed.
 */
type Section = SchoolYear &
  Required<Pick<Sf4Section, 'grade_level' | 'adviser'>> & {
    id: number;
    grade_name: string;
    section_name: string;
    base_name: string;
  };

/**
 * The sections that have a School Form 2 of the month, from that of their first learner on. One that was closed meanwhile
 * had its learners then, and who came to the school or left it through that section counts to the end of the year.
 */
export function sectionsOfMonth(
  db: Database,
  { school_id, school_year_id }: SchoolYear,
  { start, end }: Span,
): Section[] {
  // Every section needs a learner enrolled by the end of the month, and for an active one that is
  // enough. A closed one also needs, in that same enrollment, a stay not ended before the month, a
  // dropout, or a transfer in or out. If its last learner left on 20 August with another kind of
  // exit, it is listed for August and gone in September. COALESCE lets a stay without an exit date
  // pass.
  return db.all<Section>(
    `SELECT s.id, s.school_id, s.school_year_id, s.section_name, s.base_name, g.level AS grade_level,
       g.name AS grade_name, t.spoken_name AS adviser
     FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id LEFT JOIN teachers t ON t.id = ${adviserOn(':end')}
     WHERE s.school_id = :school AND s.school_year_id = :year AND EXISTS (
       SELECT 1 FROM enrollments e WHERE e.section_id = s.id AND e.enrolled_on <= :end
         AND (s.is_active = 1 OR COALESCE(e.exit_date, :start) >= :start OR e.exit_type IN ('dropped_out', 'transferred_out')
           OR 'transferred_in' IN (e.entry_type, e.enrollment_status)))
     ORDER BY g.level, s.section_name`,
    { school: school_id, year: school_year_id, start, end },
  );
}

/** What each section's School Form 2 adds to the school's School Form 4. */
export function sectionFigures(
  db: Database,
  sections: Section[],
  moves: Movement[],
  span: Span & { yearStart: string },
  today: string,
): Sf4Section[] {
  // Sections, moves, span and day all go into the key, so a change in one of them leads to a new
  // count. The day belongs there because the counts below stop at today or the day before. A new
  // argument that affects the rows has to be added here too.
  const key = digest(JSON.stringify(['SF4 rows', sections, moves, span, today]));
  return db.remembered(key, () => countSections(db, sections, moves, span, today), earliest(span.end, today));
}

function countSections(
  db: Database,
  sections: Section[],
  moves: Movement[],
  { start, end, yearStart }: Span & { yearStart: string },
  today: string,
): Sf4Section[] {
  // Rosters are read from the start of the school year, not of the month, and belongsTo then picks
  // the learners who count for the month.
  const classes = sections.map((section) => ({
    section,
    learners: rosterOf(db, section.id, { start: yearStart, end }).filter(belongsTo({ start, end })),
  }));
  const resultsOf = schoolDayResults(db, classes, { start, end }, today);
  // A section without moves has no entry here. It gets an empty list below, so its row still
  // carries movement figures.
  const movesIn = groupedBy(moves, ({ section_id }) => section_id);
  // Days left out are looked for only up to yesterday, since today's attendance may still be
  // taken. On 12 June the class days run to 11 June, while the attendance figures below run to the
  // 12th.
  const classDays = classDaysOf(db, sections, { start, end: earliest(end, addDays(today, -1)) });
  return classes.map(({ section, learners }) => {
    const attendees = learners.map((learner) => ({ ...learner, days: resultsOf(section.id, learner.id) }));
    const taken = takenDates(attendees);
    // A class day is left out when the section has no attendance taken for it although at least
    // one of its learners attends on that date. Days on which nobody was due are not held against
    // the section.
    const leftOut = [...(classDays.get(section.id)?.keys() ?? [])].filter(
      (date) => !taken.has(date) && learners.some((learner) => attendsOn(learner, date)),
    );
    return {
      grade_level: section.grade_level,
      grade_name: section.grade_name,
      section: section.section_name,
      source_section: section.base_name,
      adviser: section.adviser,
      days_left_out: leftOut.length,
      ...attendanceFigures(attendees, earliest(end, today)).contribution,
      ...movementFigures(movesIn.get(section.id) ?? [], { start, end }),
    };
  });
}

/** The row of a single section. */
export function sectionRow(
  db: Database,
  { id, school_id, school_year_id }: SchoolYear & { id: number },
  span: Span & { yearStart: string },
  today: string,
): Sf4Section | undefined {
  // The section passes through the query of the month as well, so one that has no place in that
  // month leaves an empty list and the result is undefined.
  const own = sectionsOfMonth(db, { school_id, school_year_id }, span).filter((section) => section.id === id);
  return sectionFigures(db, own, movementsOf(db, [id]), span, today)[0];
}

type Triple = Required<NonNullable<Sf4Figures['registered']>>;
type Choice = (figures: Sf4Figures) => Sf4Figures['registered'];

/** The figures of several rows in one. */
export function sumOfFigures(rows: Sf4Figures[]): Sf4Figures {
  // A figure that a row lacks counts as 0, so partial rows can be added and an empty list gives
  // zeros.
  const sum = (pick: Choice): Triple => {
    const of = (sex: keyof Triple) =>
      inHundredths(rows.reduce((total, row) => total + (pick(row)?.[sex] ?? 0), 0));
    return { male: of('male'), female: of('female'), total: of('total') };
  };
  const movement = (kind: 'nlpa' | 'transferred_out' | 'transferred_in') => ({
    previous: sum((row) => row[kind]?.previous),
    month: sum((row) => row[kind]?.month),
    end: sum((row) => row[kind]?.end),
  });
  const registered = sum((row) => row.registered);
  const average = sum((row) => row.attendance?.daily_average);
  // Percentages are taken from the summed figures, never averaged over the rows. An average of 10
  // among 10 registered and one of 15 among 30 make 25 of 40, which is 62.5 percent, where the
  // mean of 100 and 50 would say 75.
  const share = (sex: keyof Triple) => percentage(average[sex], registered[sex]);
  return {
    registered,
    attendance: {
      daily_average: average,
      percentage: { male: share('male'), female: share('female'), total: share('total') },
    },
    nlpa: movement('nlpa'),
    transferred_out: movement('transferred_out'),
    transferred_in: movement('transferred_in'),
  };
}
