import type { TeacherDesignation } from './governanceRecords';

export type Period = Pick<TeacherDesignation, 'effective_start' | 'effective_end'>;

/** Finds what a teacher had by that name before a change. */
export const heldAmong =
  <Held extends TeacherDesignation>(former: readonly Held[]) =>
  ({ name }: Pick<TeacherDesignation, 'name'>): Held | undefined =>
    former.find((entry) => entry.name.toLowerCase() === name.toLowerCase());

/**
 * Tells the days of each designation after a change. One that stays keeps its own, unless others are sent than the form has
 * shown: those of the first one. They are for what is new, or else for the first that has an end: who is officer in charge for
 * two weeks stays department head.
 */
export function periodsAfter(
  designations: readonly TeacherDesignation[],
  former: readonly TeacherDesignation[],
  period: Period | null,
): (sent: TeacherDesignation) => Period {
  const isLeft = (field: keyof Period) => period?.[field] === (former[0]?.[field] ?? null);
  const isShown = isLeft('effective_start') && isLeft('effective_end');
  const held = heldAmong(former);
  const hasNew = !designations.every(held);
  const limited = designations.map(held).find((entry) => entry?.effective_end);
  const isMeant = ({ effective_start, effective_end }: Period) =>
    !hasNew &&
    (!limited || (effective_start === limited.effective_start && effective_end === limited.effective_end));
  return (sent) => {
    const before = held(sent);
    // With another title, the form sends the period that it had.
    if (!before) return isShown && (sent.effective_start || sent.effective_end) ? sent : (period ?? {});
    if (!period || isShown || !isMeant(before)) return before;
    return {
      effective_start: (isLeft('effective_start') ? before : period).effective_start,
      effective_end: (isLeft('effective_end') ? before : period).effective_end,
    };
  };
}
