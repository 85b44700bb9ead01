/*
 * Sorts a flat list of designations into coordinatorships, committee seats and plain functions for
 * editing, and joins them again for storing. A seat is stored as one text, “Brigada Eskwela —
 * Chairman”, so both directions must agree on the dash and the roles.
 */
import type { StaffCatalogItem, TeacherDesignation } from '../governanceRecords';

/** Coordinatorships and committee seats are kept among the designations, under the key `other`. */

export const committeeRoles = ['Chairman', 'Vice Chairman', 'Member'] as const;
export type CommitteeRow = { name: string; role: string };

export type SplitDesignations = {
  coordinatorships: string[];
  committees: CommitteeRow[];
  functions: TeacherDesignation[];
};

/**
 * The first group is greedy, so the last dash divides: “A — B — Member” gives the committee “A —
 * B”.
 */
const seatOf = /^(.+) — (chairman|vice chairman|member)$/i;

const roleNamed = (text: string) =>
  committeeRoles.find((role) => role.toLowerCase() === text.toLowerCase()) ?? text;

export function splitDesignations(
  designations: readonly TeacherDesignation[],
  catalogs: { coordinatorships: readonly StaffCatalogItem[]; committees: readonly StaffCatalogItem[] },
): SplitDesignations {
  const known = new Set(catalogs.coordinatorships.map(({ name }) => name));
  // One that has left the catalogue is known by its name.
  const isCommittee = (text: string) =>
    /committee/i.test(text) || catalogs.committees.some(({ name }) => name === text);
  const split: SplitDesignations = { coordinatorships: [], committees: [], functions: [] };
  for (const entry of designations) {
    // Without a match both parts are empty, and the entry ends among the functions.
    const [, committee = '', role = ''] = (entry.key === 'other' && seatOf.exec(entry.name)) || [];
    // The catalogue of coordinatorships is asked first and needs the exact name.
    if (entry.key === 'other' && known.has(entry.name)) split.coordinatorships.push(entry.name);
    else if (isCommittee(committee)) split.committees.push({ name: committee, role: roleNamed(role) });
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
  // Only the first `other` takes the typed title. With none the index is -1 and no entry changes.
  // Half-filled committee rows are dropped below.
  const titled = functions.findIndex(({ key }) => key === 'other');
  return [
    ...functions.map((entry, index) => (index === titled ? { ...entry, name: otherTitle.trim() } : entry)),
    ...coordinatorships.filter(Boolean).map((name) => ({ key: 'other', name })),
    ...committees
      .filter(({ name, role }) => name && role)
      .map(({ name, role }) => ({ key: 'other', name: `${name} — ${role}` })),
  ];
}
