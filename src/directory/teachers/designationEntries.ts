import type { StaffCatalogItem, TeacherDesignation } from '../governanceRecords';

/** Coordinatorships and committee seats are kept among the designations, under the key `other`. */

export const committeeRoles = ['Chairman', 'Vice Chairman', 'Member'] as const;
export type CommitteeRow = { name: string; role: string };

export type SplitDesignations = {
  coordinatorships: string[];
  committees: CommitteeRow[];
  functions: TeacherDesignation[];
};

const committeeSeat = /^(.*committee.*) — (chairman|vice chairman|member)$/i;

const roleNamed = (text: string) =>
  committeeRoles.find((role) => role.toLowerCase() === text.toLowerCase()) ?? text;

export function splitDesignations(
  designations: readonly TeacherDesignation[],
  coordinatorships: readonly StaffCatalogItem[],
): SplitDesignations {
  const known = new Set(coordinatorships.map(({ name }) => name));
  const split: SplitDesignations = { coordinatorships: [], committees: [], functions: [] };
  for (const entry of designations) {
    const seat = entry.key === 'other' ? committeeSeat.exec(entry.name) : null;
    if (entry.key === 'other' && known.has(entry.name)) split.coordinatorships.push(entry.name);
    else if (seat) split.committees.push({ name: seat[1] ?? '', role: roleNamed(seat[2] ?? '') });
    else split.functions.push(entry);
  }
  return split;
}

export function mergeOtherEntries(
  functions: readonly TeacherDesignation[],
  otherTitle: string,
  coordinatorships: readonly string[],
  committees: readonly CommitteeRow[],
): TeacherDesignation[] {
  const titled = functions.findIndex(({ key }) => key === 'other');
  return [
    ...functions.map((entry, index) => (index === titled ? { ...entry, name: otherTitle.trim() } : entry)),
    ...coordinatorships.filter(Boolean).map((name) => ({ key: 'other', name })),
    ...committees
      .filter(({ name, role }) => name && role)
      .map(({ name, role }) => ({ key: 'other', name: `${name} — ${role}` })),
  ];
}
