import { finderOf } from '@/app/textSearch';
import type { OfficerCandidate } from '../governanceRecords';
import { titleCaseText } from '../recordRules';

/** A position of a board. */
export type OfficerSlot = {
  key: string;
  /** A code such as `vice_president`. */
  position: string;
  label?: string;
  /** Only candidates of this grade may hold it. */
  grade_level_id?: number | null;
};

export function slotOf(position: OfficerSlot | string): OfficerSlot & { label: string } {
  const slot = typeof position === 'string' ? { key: position, position } : position;
  return { ...slot, label: slot.label || titleCaseText(slot.position) };
}

const most = 60;

/** The first candidates for a position whose details hold every word. */
export function candidatesFor<C extends OfficerCandidate>(
  slot: Pick<OfficerSlot, 'grade_level_id'>,
  candidates: readonly C[],
  search: string,
): C[] {
  const matches = finderOf(search);
  const found: C[] = [];
  for (const candidate of candidates) {
    if (slot.grade_level_id && Number(candidate.grade_level_id) !== Number(slot.grade_level_id)) continue;
    const { lrn, employee_id, name, designation, position, section_name } = candidate;
    if (matches(lrn, employee_id, name, designation, position, section_name)) found.push(candidate);
    if (found.length === most) break;
  }
  return found;
}
