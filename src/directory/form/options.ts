/*
 * Turns the lists a form has loaded into pairs of value and label for its dropdowns. choicesFor
 * tries the lists built from the options and the staff catalogs first, then the fixed lists of
 * entityFields. Null, when neither knows the type, tells RecordField to show a text field.
 */
import { directoryPersonName } from '@/app/personNames';
import type { Choice } from '@/app/ui/ChoiceField';
import { directoryOptionLists, type FieldType } from '../entityFields';
import type { StaffCatalogs } from '../governanceRecords';
import type { DirectoryOptions, GradeLevel, Room, Section, Teacher } from '../records';

/** What the fields of a record offer to choose from. */
export type DirectoryFormOptions = Pick<
  DirectoryOptions,
  'tracks' | 'strands' | 'specializations' | 'sshs_specializations'
> & {
  grades: GradeLevel[];
  sections: Section[];
  rooms: Room[];
  teachers: Teacher[];
  schoolYear?: { id?: number; label?: string; is_current?: boolean | number } | null;
  schoolId?: number;
};

/**
 * Every list is present but empty, so code that maps over them works before anything has loaded.
 */
export const noFormOptions: DirectoryFormOptions = {
  grades: [],
  tracks: [],
  strands: [],
  specializations: [],
  sshs_specializations: [],
  sections: [],
  rooms: [],
  teachers: [],
};

/** The sections into which a learner of this grade may go; all of them until it is known. */
export const sectionsOfGrade = (sections: Section[], grade: string): Section[] =>
  sections.filter(({ grade_level }) => !grade || !grade_level || String(grade_level) === grade);

/** The choices of a field, or null when it is no choice. */
export function choicesFor(
  type: FieldType,
  options: DirectoryFormOptions,
  catalogs: StaffCatalogs | null,
): Choice[] | null {
  // A missing or empty catalog gives null, not an empty list, so the search goes on to the fixed
  // lists. The name serves as the value too: these fields hold the name, not an id.
  const named = (items: { name: string }[] | undefined) =>
    items?.length ? items.map(({ name }) => ({ value: name, label: name })) : null;
  // Functions, so that only the list asked for is built. Ids become strings because RecordField
  // compares them with the text of the draft.
  const ownLists: Partial<Record<FieldType, () => Choice[] | null>> = {
    grades: () => options.grades.map(({ id, name }) => ({ value: String(id), label: name })),
    teachers: () =>
      options.teachers.map((teacher) => ({
        value: String(teacher.id),
        label: directoryPersonName(teacher),
      })),
    rooms: () => options.rooms.map(({ id, room_name }) => ({ value: String(id), label: room_name })),
    sections: () =>
      options.sections.map(({ id, grade_name, grade_level, section_name }) => ({
        value: String(id),
        label: `${grade_name || `Grade ${grade_level}`} - ${section_name}`,
      })),
    position: () => named(catalogs?.positions),
    subject_area: () => named(catalogs?.subject_areas),
  };
  const own = ownLists[type]?.();
  // An empty array is truthy, so grades that haven't loaded end the search here with no choices;
  // only null or a type without an entry moves on.
  if (own) return own;
  const fixed =
    type in directoryOptionLists && directoryOptionLists[type as keyof typeof directoryOptionLists];
  return fixed ? fixed.map(([value, label]) => ({ value, label })) : null;
}
