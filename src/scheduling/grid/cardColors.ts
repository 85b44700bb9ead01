/*
 * Chooses a card's colours: by section in a teacher's program, otherwise by subject and teacher.
 */
import { type ProgramColors, programColors, sectionProgramColors } from '../programColors';
import { entryTeacherId, type ScheduleEntry } from '../programEntries';
import type { MergedScheduleEntry, ProgramGroup } from '../programGrid';
import { isSplitBySubject } from './stackLayout';

/** A teacher's program tells its sections apart; the name is the key of the colour. */
function sectionColorKey(entry: ScheduleEntry & { section_names?: string[] }): string {
  return entry.section_name || entry.section_names?.[0] || 'Section';
}

export function sectionColorKeys(entries: readonly ScheduleEntry[]): string[] {
  const inOrder = new Intl.Collator(undefined, { numeric: true });
  // The position in this list picks a section's colour in cardColors, so the order must be stable.
  // Numeric comparison puts "Section 2" before "Section 10".
  return [...new Set(entries.map(sectionColorKey))].sort(inOrder.compare);
}

/**
 * The empty subject leaves the teacher alone to decide the colour; the id serves where the entry
 * has no teacher object.
 */
export function teacherColors(entry: ScheduleEntry): ProgramColors {
  return programColors({}, entry.teacher ?? entryTeacherId(entry));
}

/** `sections` is given in a teacher's program only. */
export function cardColors(
  entry: MergedScheduleEntry,
  group: ProgramGroup,
  sections: readonly string[] | null,
): ProgramColors {
  if (sections) return sectionProgramColors(sections.indexOf(sectionColorKey(entry)));
  const colors = programColors(entry.subject, entry.teacher ?? entryTeacherId(entry));
  // In a group split by subject the teacher's colours take over, but `specialized` and `family`
  // still describe the subject.
  if (!isSplitBySubject(group)) return colors;
  const { specialized, family } = colors;
  return { ...teacherColors(entry), specialized, family };
}
