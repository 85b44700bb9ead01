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
