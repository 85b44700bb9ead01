import { dateLabel, isCalendarDate } from '@/app/dates/calendarDates';
import { formatClockTime } from '@/app/dates/clockText';
import { offeredIn } from '@/app/http/useAddressFilters';
import { finderOf } from '@/app/textSearch';
import { grouped } from '@/app/ui/counted';
import { codeWords } from '@/directory/recordRules';
import { pesoText } from '@/payments/money';
import type { CommunitySection } from './records';

export type CommunityFilters = { grade: string; section: string; search: string };
type Scoped = { section_id?: number | null };

/** What the filters in the address can be set to. */
export const sectionValues = (sections: readonly CommunitySection[] | undefined) => ({
  grade: offeredIn(sections, ({ grade_level }) => grade_level),
  section: offeredIn(sections, ({ id }) => id),
});

/** What concerns the whole school passes every grade and section. */
export function matchingRecords<Item extends Scoped>(
  records: readonly Item[],
  sections: readonly CommunitySection[],
  { grade, section, search }: CommunityFilters,
): Item[] {
  const finds = finderOf(search);
  const ofGrade = new Set(
    sections.filter(({ grade_level }) => String(grade_level) === grade).map(({ id }) => id),
  );
  return records.filter(({ section_id, ...record }) => {
    const isInScope =
      !section_id || ((!section || String(section_id) === section) && (!grade || ofGrade.has(section_id)));
    return isInScope && finds(Object.values(record).join(' '));
  });
}

/** The heading, the buttons and the attendance below say these. */
const unlisted = [
  ...['id', 'student_id', 'section_id', 'title'],
  ...['can_edit', 'attendance_open', 'has_agenda_attachment', 'agenda_attachment_name'],
];

/** The other fields of a record, as far as they have something to say. */
export const recordFacts = (record: object): [string, string][] =>
  Object.entries(record)
    .filter(([name, value]) => !unlisted.includes(name) && value !== null && typeof value !== 'object')
    .map(([name, value]) => [codeWords(name), valueText(name, String(value))]);

function valueText(name: string, value: string): string {
  if (name === 'type') return value.toUpperCase();
  if (name === 'time') return formatClockTime(value);
  return isCalendarDate(value) ? dateLabel(value) : value;
}

export const statText = (name: string, value: number | undefined): string =>
  name.includes('cash') ? pesoText(value) : grouped(Number(value ?? 0));
