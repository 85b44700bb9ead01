import type { TeacherDesignation } from './governanceRecords';

export type Period = Pick<TeacherDesignation, 'effective_start' | 'effective_end'>;

/** Whether a designation is that of an officer in charge, who signs for the school even while the former head is on record. */
export const isInCharge = (name: string) =>
  /school principal/i.test(name) && /\boic\b|officer.+in.+charge/i.test(name) && !/assistant/i.test(name);

/** Finds what a teacher had by that name before a change. */
export const heldAmong =
  <Held extends TeacherDesignation>(former: readonly Held[]) =>
  ({ name }: Pick<TeacherDesignation, 'name'>): Held | undefined =>
    former.find((entry) => entry.name.toLowerCase() === name.toLowerCase());

/**
 * Tells the days of each designation after a change. The form has one pair of fields for all, which shows the days of the first
 * one. Left as they were, each designation keeps its own. Days that were changed are for the new designations. Without any,
 * they are for the first that ends, and others with the same days: who is officer in charge for two weeks stays department
 * head. If none ends, they are for all.
 */
export function periodsAfter(
  designations: readonly TeacherDesignation[],
  former: readonly TeacherDesignation[],
  period: Period | null,
): (sent: TeacherDesignation) => Period {
  const isUntouched = (field: keyof Period) => period?.[field] === (former[0]?.[field] ?? null);
  const isPeriodUntouched = isUntouched('effective_start') && isUntouched('effective_end');
  const held = heldAmong(former);
  const hasNew = !designations.every(held);
  const limited = designations.map(held).find((entry) => entry?.effective_end);
  const isForPeriod = ({ effective_start, effective_end }: Period) =>
    !hasNew &&
    (!limited || (effective_start === limited.effective_start && effective_end === limited.effective_end));
  return (sent) => {
    const before = held(sent);
    // With another title, the form sends the period that it had.
    if (!before)
      return isPeriodUntouched && (sent.effective_start || sent.effective_end) ? sent : (period ?? {});
    if (!period || isPeriodUntouched || !isForPeriod(before)) return before;
    return {
      effective_start: (isUntouched('effective_start') ? before : period).effective_start,
      effective_end: (isUntouched('effective_end') ? before : period).effective_end,
    };
  };
}
