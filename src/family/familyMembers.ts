import type { FamilyBranch, FamilyChild, FamilyParent, FamilyRecord, FamilySibling } from './familyRecord';

/** A learner of the family; `kind` says what they are in it. */
export type FamilyMember = (FamilyChild | FamilySibling) & { kind: string };

/** The learners of the record, then their brothers and sisters, the eldest first; each once. */
export function familyMembers({ children, siblings }: Pick<FamilyRecord, 'children' | 'siblings'>) {
  const known = new Set(children.map(({ id }) => id));
  const byAge = [...siblings].sort(
    (one, other) =>
      (one.ageOrder ?? 999) - (other.ageOrder ?? 999) || one.displayName.localeCompare(other.displayName),
  );
  return [
    ...children.map((child): FamilyMember => ({ ...child, kind: 'Learner' })),
    ...byAge
      .filter(({ id }) => !known.has(id))
      .map((sibling): FamilyMember => ({ ...sibling, kind: sibling.siblingType })),
  ];
}

/** The households that are drawn: one for everybody, unless the record tells several apart. */
export function drawnBranches(record: FamilyRecord): FamilyBranch[] {
  if (record.branches.length > 1) return record.branches;
  const studentIds = familyMembers(record).map(({ id }) => id);
  return [{ key: 'primary', parents: record.parents, studentIds, status: record.unions[0]?.status ?? null }];
}

const labels = ({ relationshipLabels }: FamilyParent) =>
  relationshipLabels.map((label) => label.toLowerCase());

export const isMotherOrFather = (parent: FamilyParent): boolean =>
  labels(parent).some((label) => label === 'mother' || label === 'father');

export const isGuardian = (parent: FamilyParent): boolean =>
  labels(parent).some((label) => label.startsWith('guardian'));

/** Guardians who are neither mother nor father. */
export const designatedGuardians = (parents: FamilyParent[]): FamilyParent[] =>
  parents.filter((parent) => isGuardian(parent) && !isMotherOrFather(parent));

export const classOf = ({ grade, section }: FamilyMember) => `${grade.name} — ${section.name}`;
export const statusWords = (status: string) => status.replaceAll('_', ' ');
