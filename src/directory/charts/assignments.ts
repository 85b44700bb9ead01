/*
 * Converts between the officers of a chart and the board's map from position to person id, in both
 * directions.
 */
import type { ChartPosition, OrganizationChart } from '../chartRecords';
import type { Assignments } from '../officers/choices';

export function assignmentsOf({ officers = [] }: Pick<OrganizationChart, 'officers'>): Assignments {
  return Object.fromEntries(
    officers.flatMap(({ position_key, position, id }) => {
      const key = position_key || position;
      // An officer lacking a position or an id is skipped; of two with the same key, the later one
      // stays.
      return key && id ? [[key, String(id)]] : [];
    }),
  );
}

export type AssignedOfficer = { position: string; grade_level_id?: number | null; personId: number };

/** The positions that have a holder, in the order of the board. */
export function assignedOfficers(
  positions: readonly ChartPosition[],
  assignments: Assignments,
): AssignedOfficer[] {
  return positions.flatMap(({ key, position, grade_level_id }) => {
    // Vacant positions give NaN or 0, both dropped below.
    const personId = Number(assignments[key]);
    return personId ? [{ position, grade_level_id, personId }] : [];
  });
}
