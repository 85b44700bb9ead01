import { Fragment, type ReactNode } from 'react';
import { GridGroup, GridRow } from '@/app/ui/grid/GridRow';
import { sexGroupHeaderAt, sexGroupOf } from '@/papers/learnerOrder';
import type { ClassRecordLearner } from '../types';

/** The learners of a class, boys first, and which of them the search has found. */
export type ListedLearners = { inOrder: readonly ClassRecordLearner[]; found: ReadonlySet<number> };

type Props = {
  learners: ListedLearners;
  rowClass: (learner: ClassRecordLearner) => string;
  /** The cells of a learner's row. */
  children: (learner: ClassRecordLearner) => ReactNode;
};

/** A row for each learner, under the headings of the two groups. A search hides rows and builds none anew. */
export function LearnerRows({ learners: { inOrder, found }, rowClass, children }: Props) {
  return inOrder.map((learner, position) => {
    const group = sexGroupHeaderAt(inOrder, position);
    const groupFound = group && inOrder.some((one) => found.has(one.id) && sexGroupOf(one) === group);
    return (
      <Fragment key={learner.id}>
        {group && <GridGroup label={group} hidden={!groupFound} />}
        <GridRow data-learner={learner.id} className={rowClass(learner)} hidden={!found.has(learner.id)}>
          {children(learner)}
        </GridRow>
      </Fragment>
    );
  });
}
