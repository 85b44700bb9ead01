import { groupsProblem, memberLimit } from '../../assignmentGroups';
import { hasLeftSchool } from '../../exits';
import type {
  AssignmentGroup,
  AssignmentMode,
  ClassRecord,
  GradeItem,
  GroupTemplate,
  RosterLearner,
} from '../../types';

/** How the learners do a performance task, while it is being arranged. */
export type Arrangement = {
  mode: AssignmentMode;
  /** The most learners that a group may have, as typed. */
  groupLimit: string;
  groups: AssignmentGroup[];
  /** The learners ticked in the list, in the order picked. */
  selected: number[];
  /** The item of the earlier activity whose groups can be copied. */
  template: string;
  individualGrading: boolean;
};

export const noArrangement: Arrangement = {
  mode: 'individual',
  groupLimit: '8',
  groups: [],
  selected: [],
  template: '',
  individualGrading: false,
};

export function arrangementOf(item: GradeItem): Arrangement {
  return {
    ...noArrangement,
    mode: item.assignment_mode ?? 'individual',
    groupLimit: String((item.assignment_mode === 'group' && item.group_size_limit) || 8),
    groups: item.assignment_groups ?? [],
    individualGrading: item.allow_individual_grading ?? false,
  };
}

/** Whom a task can be arranged over: a shared one also brings together learners of several subsections. */
export function rosterFor(record: ClassRecord, scope: GradeItem['item_scope']): RosterLearner[] {
  const roster = scope === 'subsection' ? [] : (record.section_roster ?? []);
  return roster.length > 0 ? roster : record.students;
}

export const limitOf = ({ mode, groupLimit }: Arrangement) => memberLimit(mode, Number(groupLimit));

export function groupedLearners({ groups }: Pick<Arrangement, 'groups'>): Set<number> {
  return new Set(groups.flatMap(({ student_ids }) => student_ids.map(Number)));
}

export function withMode(now: Arrangement, mode: AssignmentMode): Arrangement {
  const { groupLimit, individualGrading } = now;
  return {
    ...noArrangement,
    mode,
    groupLimit,
    individualGrading: mode !== 'individual' && individualGrading,
  };
}

/** Another roster has other learners. */
export const withoutGroups = (now: Arrangement): Arrangement => ({
  ...now,
  groups: [],
  selected: [],
  template: '',
});

export function withSelection(now: Arrangement, learnerId: number): Arrangement {
  const others = now.selected.filter((id) => id !== learnerId);
  return { ...now, selected: others.length < now.selected.length ? others : [...others, learnerId] };
}

/** Makes a pair or group of the selected learners, or answers why it can't be one. */
export function withNewGroup(now: Arrangement): Arrangement | string {
  const { mode, groups, selected } = now;
  const limit = limitOf(now);
  if (mode === 'pair' && selected.length !== 2) return 'Select exactly two learners for each pair.';
  if (selected.length < 2 || selected.length > limit) return `Select 2 to ${limit} learners for each group.`;
  const name = `${mode === 'pair' ? 'Pair' : 'Group'} ${groups.length + 1}`;
  return { ...now, groups: [...groups, { name, student_ids: selected }], selected: [] };
}

function withGroup(
  now: Arrangement,
  position: number,
  change: (group: AssignmentGroup) => AssignmentGroup,
): Arrangement {
  return { ...now, groups: now.groups.map((group, place) => (place === position ? change(group) : group)) };
}

/** Adds the selected learners to a pair or group, or answers why they can't join it. */
export function withMembers(now: Arrangement, position: number): Arrangement | string {
  const taken = groupedLearners(now);
  const joining = now.selected.filter((id) => !taken.has(id));
  if (joining.length === 0) return 'Select one or more unassigned learners to add.';
  const group = now.groups[position];
  const limit = limitOf(now);
  if ((group?.student_ids.length ?? 0) + joining.length > limit) {
    return `${group?.name || 'This group'} can have at most ${limit} learners.`;
  }
  const joined = withGroup(now, position, ({ name, student_ids }) => ({
    name,
    student_ids: [...student_ids, ...joining],
  }));
  return { ...joined, selected: [] };
}

export const withoutMember = (now: Arrangement, position: number, learnerId: number) =>
  withGroup(now, position, ({ name, student_ids }) => ({
    name,
    student_ids: student_ids.filter((id) => Number(id) !== learnerId),
  }));

export const withName = (now: Arrangement, position: number, name: string) =>
  withGroup(now, position, (group) => ({ ...group, name }));

export const withoutGroup = (now: Arrangement, position: number): Arrangement => ({
  ...now,
  groups: now.groups.filter((_, place) => place !== position),
});

/** Takes over the groups of an earlier activity as far as their learners are still here, or answers why not. */
export function withGroupsOf(
  now: Arrangement,
  template: GroupTemplate | undefined,
  roster: readonly RosterLearner[],
): Arrangement | string {
  if (!template) return 'Choose a previous performance activity first.';
  const free = new Set(roster.filter((one) => !hasLeftSchool(one)).map(({ id }) => id));
  const groups = template.assignment_groups
    .map(({ name, student_ids }) => ({
      name,
      student_ids: student_ids.map(Number).filter((id) => free.delete(id)),
    }))
    .filter(({ student_ids }) => student_ids.length > 0);
  if (groups.length === 0) return 'None of the learners in those groups are in this class roster.';
  const largest = Math.max(2, template.group_size_limit ?? 8, ...groups.map((one) => one.student_ids.length));
  const isPair = template.assignment_mode === 'pair';
  return {
    ...now,
    mode: isPair ? 'pair' : 'group',
    groupLimit: isPair ? now.groupLimit : String(Math.min(50, largest)),
    groups,
    selected: [],
    individualGrading: false,
  };
}

/** As the item is sent, or the text that says what it still lacks. */
export function arrangementFields({ mode, groupLimit, groups, selected, individualGrading }: Arrangement) {
  const inGroups = mode !== 'individual';
  const isLeftOver = inGroups && selected.length > 0;
  return (
    groupsProblem(mode, Number(groupLimit), groups) ||
    (isLeftOver && 'Some learners are ticked, but in no group. Put them in one, or untick them.') || {
      assignment_mode: mode,
      group_size_limit: inGroups ? memberLimit(mode, Number(groupLimit)) : null,
      assignment_groups: inGroups ? groups : [],
      allow_individual_grading: inGroups && individualGrading,
    }
  );
}

type Arranged = Pick<GradeItem, 'assignment_mode' | 'assignment_groups'>;

/** Whether learners work together otherwise than before. Their order within a group doesn't matter. */
export function isRearranged(before: Arranged, after: Arranged): boolean {
  const gist = ({ assignment_mode, assignment_groups }: Arranged) =>
    JSON.stringify([
      assignment_mode ?? 'individual',
      (assignment_groups ?? []).map(({ name, student_ids }) => [
        name.trim(),
        student_ids.map(Number).sort((one, other) => one - other),
      ]),
    ]);
  return gist(before) !== gist(after);
}
