import { gradeComponents } from '../../gradeComponents';
import type { GradeComponentCode, GradeItem } from '../../types';

type ComponentColumns = (typeof gradeComponents)[number] & {
  items: GradeItem[];
  /** The number of its first column; the learner's name is column 0. */
  start: number;
};

export type GridColumns = { components: ComponentColumns[]; initialGrade: number; termGrade: number };

/** Behind the items of a component stand its total, percentage score and weighted score. */
const sums = 3;

/** The column of an item that has just joined the others; none when several have, as with another record. */
export function newColumn(before: GridColumns, now: GridColumns): number | null {
  const known = new Set(before.components.flatMap(({ items }) => items.map(({ id }) => id)));
  const added = now.components.flatMap(({ items, start }) =>
    items.flatMap(({ id }, index) => (known.has(id) ? [] : [start + index])),
  );
  return known.size > 0 && added.length === 1 ? (added[0] ?? null) : null;
}

/** The columns of the scores grid: all components, or the one given. */
export function gridColumns(items: readonly GradeItem[], only?: GradeComponentCode): GridColumns {
  let next = 1;
  const components = gradeComponents
    .filter(({ code }) => !only || code === only)
    .map((component) => {
      const own = items.filter((item) => item.component === component.code);
      const start = next;
      next += own.length + sums;
      return { ...component, items: own, start };
    });
  return { components, initialGrade: next, termGrade: next + 1 };
}
