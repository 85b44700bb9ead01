/*
 * Gives a directory person's texts by column and sorts people by one of them. The sort takes its
 * text from personSortColumns, so sort.key is a position in that array, and employmentStatusOf
 * supplies the last text of a teacher.
 */
import { directoryPersonName, type PersonName } from '@/app/personNames';
import type { SortState } from '@/app/ui/table/DirectorySortHeader';

export type DirectoryPerson = PersonName & {
  id?: number | string;
  employment_status?: string | null;
  is_active?: number | string | boolean | null;
  employee_id?: string | null;
  position?: string | null;
  lrn?: string | null;
  section_name?: string | null;
  email?: string | null;
};

/** `active`, `resigned` or `retired`; the server may send others. */
export function employmentStatusOf(person: DirectoryPerson): string {
  if (person.employment_status) return person.employment_status;
  // A missing is_active counts as 0 and so as resigned; true, 1 and "1" give active.
  return Number(person.is_active ?? 0) ? 'active' : 'resigned';
}

export function personSortColumns(person: DirectoryPerson, listType: string): string[] {
  const name = directoryPersonName(person);
  if (listType === 'teachers') {
    return [name, person.employee_id ?? '', person.position || 'Teacher', employmentStatusOf(person)];
  }
  return [name, person.lrn ?? '', person.section_name ?? '', person.email ?? ''];
}

const collator = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

export function sortPeople<T extends DirectoryPerson>(people: T[], listType: string, sort: SortState): T[] {
  const turn = sort.direction === 'desc' ? -1 : 1;
  // The first map makes a new array, so the caller's list keeps its order. Equal texts fall back
  // to the ascending id in both directions, since turn applies to the text comparison alone.
  return people
    .map((person) => ({ person, text: personSortColumns(person, listType)[sort.key] ?? '' }))
    .sort(
      (a, b) =>
        turn * collator.compare(a.text, b.text) || Number(a.person.id ?? 0) - Number(b.person.id ?? 0),
    )
    .map(({ person }) => person);
}
