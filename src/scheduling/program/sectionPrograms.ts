/*
 * Loads the programs of several sections and merges them into the one that the class view shows.
 * Loading stamps each entry with its section and sorts the programs by section name. The merge
 * relies on that order, because the first program supplies the id and all fields that aren't
 * combined. The figures are counted anew from the merged entries.
 */
import { getSectionProgram, type ProgramStats, type SectionProgram } from '../programApi';
import { clockMinutes } from '../programClock';
import { entrySubject, entryTeacherId, type ScheduleEntry } from '../programEntries';
import { wholeClasses } from '../wholeClasses';
import { toldApart } from './teacherChoices';

/** The programs that are shown, as one. */
export type ClassProgram = SectionProgram & {
  section: { subsections: { id: number; name: string }[] };
  stats: ProgramStats;
};

/**
 * Case and accents don't count. Digits compare as characters, so "Rizal 10" comes before "Rizal
 * 2".
 */
const collator = new Intl.Collator(undefined, { sensitivity: 'base' });
export const compareSectionNames = (a: { section_name: string }, b: { section_name: string }) =>
  collator.compare(a.section_name, b.section_name);

export async function loadSectionPrograms(
  sectionIds: readonly number[],
  term: number,
  signal: AbortSignal,
): Promise<SectionProgram[]> {
  // The requests run at once and share the signal; if one fails, the whole load fails.
  const programs = await Promise.all(sectionIds.map((id) => getSectionProgram(id, term, signal)));
  return programs.map(withSectionFields).sort((a, b) => compareSectionNames(a.section, b.section));
}

function withSectionFields(program: SectionProgram): SectionProgram {
  const { id, section_name, grade } = program.section;
  const fields = { section_id: id, section_name, grade_level: grade?.level };
  // The section's fields come last and so replace those of the entry. Once merged, this is how an
  // entry still tells its section.
  return { ...program, entries: program.entries.map((entry) => ({ ...entry, ...fields })) };
}

/** Several subsections of one section go by the section's name. */
export function mergeSectionPrograms(
  programs: readonly SectionProgram[],
  baseName: string,
): ClassProgram | null {
  const [first] = programs;
  if (!first) return null;
  const entries = programs.flatMap((program) => program.entries);
  // A single program keeps its full section name, and so do several when no base name is chosen.
  const section_name = programs.length > 1 && baseName ? baseName : first.section.section_name;
  return {
    ...first,
    section: {
      ...first.section,
      section_name,
      subsections: programs.map(({ section }) => ({ id: section.id, name: section.section_name })),
    },
    entries,
    days: [...new Set(programs.flatMap(({ days }) => days))],
    references: {
      subjects: uniqueById(programs.flatMap(({ references }) => references.subjects)),
      teachers: toldApart(uniqueById(programs.flatMap(({ references }) => references.teachers))),
      rooms: uniqueById(programs.flatMap(({ references }) => references.rooms)),
    },
    can_manage: programs.every(({ can_manage }) => can_manage),
    stats: statsOf(wholeClasses(entries)),
  };
}

function uniqueById<Row extends { id: number }>(rows: Row[]): Row[] {
  // For a repeated id, the map keeps the place of the first row but the content of the last.
  return [...new Map(rows.map((row) => [row.id, row])).values()];
}

function statsOf(entries: ScheduleEntry[]): ProgramStats {
  // Empty values aren't counted: a class without a room or teacher adds none.
  const distinct = (values: unknown[]) => new Set(values.filter(Boolean)).size;
  return {
    schedule_entries: entries.length,
    subjects: distinct(entries.map((entry) => entrySubject(entry).id)),
    teachers: distinct(entries.map(entryTeacherId)),
    rooms: distinct(entries.map(({ room }) => room)),
    weekly_minutes: entries.reduce((sum, entry) => sum + minutesOf(entry), 0),
  };
}

function minutesOf({ duration_minutes, time_start, time_end }: ScheduleEntry): number {
  // A given duration wins, even 0. Otherwise 08:00 to 09:00 gives 60, and an end before the start
  // gives 0 instead of lowering the sum.
  return duration_minutes ?? Math.max(0, (clockMinutes(time_end) ?? 0) - (clockMinutes(time_start) ?? 0));
}
