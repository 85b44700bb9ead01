import { groupedBy } from '@/app/groupedBy';
import type { ChartPerson, OrganizationChart } from '../chartRecords';

/** The columns of a grid of people: few rows, and no last row with only a few people in it. */
export function balancedColumnCount(count: number, max = 12): number {
  if (count <= max) return Math.max(1, count);
  const widest = Math.min(10, max);
  const options = Array.from({ length: max - widest + 1 }, (_, index) => max - index).map((columns) => ({
    columns,
    rows: Math.ceil(count / columns),
    last: (count % columns) / columns,
  }));
  const balanced = options.filter(({ last }) => last === 0 || last > 0.5);
  if (balanced.length === 0) {
    return options.reduce((best, option) => (option.last >= best.last ? option : best)).columns;
  }
  const fewest = Math.min(...balanced.map(({ rows }) => rows));
  const short = balanced.filter(({ rows }) => rows === fewest);
  return (short.find(({ last }) => last === 0) ?? short[0])?.columns ?? max;
}

/** The officers who hold one of the positions, or those who hold none of them. */
export function splitOfficers(officers: readonly ChartPerson[] = [], ...positions: string[]) {
  const holds = (person: ChartPerson) => positions.includes(person.position ?? '');
  return {
    president: officers.find(({ position }) => position === 'president'),
    vicePresident: officers.find(({ position }) => position === 'vice_president'),
    others: officers.filter((person) => !holds(person)),
  };
}

export function membersWithoutOffice({ members = [], officers = [] }: OrganizationChart): ChartPerson[] {
  const withOffice = new Set(officers.flatMap(({ id }) => (id ? [Number(id)] : [])));
  return members.filter(({ id }) => !withOffice.has(Number(id)));
}

/** By grade, highest first; those without one come last. */
export function gradeGroups(people: readonly ChartPerson[] = []): { grade: string; people: ChartPerson[] }[] {
  const groups = groupedBy(people, ({ grade_level }) => String(grade_level ?? '') || 'Other');
  const rank = (grade: string) => (grade === 'Other' ? Number.NEGATIVE_INFINITY : Number(grade));
  return [...groups]
    .sort(([a], [b]) => (rank(a) === rank(b) ? 0 : rank(b) - rank(a)))
    .map(([grade, group]) => ({ grade, people: group }));
}

const includesId = (ids: readonly (number | string)[] | undefined, id: unknown) =>
  Boolean(id) && (ids ?? []).some((known) => Number(known) === Number(id));

/** Whether the reader may see a parent's family. A reply that doesn't say so means no. */
export function mayOpenFamily({ detail_access }: OrganizationChart, { parent_id }: ChartPerson): boolean {
  return Boolean(detail_access?.unrestricted) || includesId(detail_access?.parent_ids, parent_id);
}

/** Whether the reader may open a person's details. A reply that doesn't say so means no. */
export function mayOpenDetails(chart: OrganizationChart, person: ChartPerson): boolean {
  const { student_ids, teacher_ids } = chart.detail_access ?? {};
  if (person.public_detail || mayOpenFamily(chart, person)) return true;
  if (person.person_type === 'student') return includesId(student_ids, person.id);
  const isStaff = person.person_type === 'teacher' || person.person_type === 'staff';
  return isStaff && includesId(teacher_ids, person.id);
}
