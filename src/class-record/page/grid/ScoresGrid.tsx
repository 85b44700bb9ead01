/*
 * Lays out the scores of a record as a grid with two head rows and one row for each listed
 * learner. The items are turned into numbered columns once, and the head, the widths and the
 * learners' cells are all built from that result, which keeps them in line. Three effects then
 * move the view through the grid's handle: to the chosen component, to an item that has just
 * appeared, and into the column of an item the user has added. Typing and refusals pass through
 * untouched to the cells of each row.
 */
import { Trash2 } from 'lucide-react';
import { Fragment, memo, useEffect, useMemo, useRef } from 'react';
import { Grid, type GridColumn, type GridHandle } from '@/app/ui/grid/Grid';
import { GridCell, GridRow } from '@/app/ui/grid/GridRow';
import { IconButton } from '@/app/ui/IconButton';
import { hasLeftSchool } from '../../exits';
import { isFailingGrade } from '../../gradeBands';
import { examPartLabel } from '../../gradeComponents';
import { scoreGuideEvents } from '../../scoreGuide';
import { termGradeOf } from '../../scores';
import type { ClassRecord, ClassRecordLearner, GradeComponentCode, GradeItem } from '../../types';
import { LearnerRows, type ListedLearners } from '../../views/LearnerRows';
import type { NewItem } from '../useRecordWrites';
import { type GridColumns, gridColumns, newColumn } from './gridColumns';
import { LearnerScoreCells, type RowActions } from './LearnerScoreCells';
import './ScoresGrid.css';

/**
 * What the grid does not take out for itself is collected as actions and spread into each row, so
 * a new row action needs no change here beyond its type.
 */
type Props = RowActions & {
  record: ClassRecord;
  learners: ListedLearners;
  term: number;
  /**
   * On a narrow grid this decides which columns exist; otherwise all exist and it only decides
   * which one is brought into view.
   */
  component: GradeComponentCode;
  /** Shows the chosen component alone. */
  narrow: boolean;
  openItem: (item: GradeItem) => void;
  deleteItem: (item: GradeItem) => Promise<void>;
  /**
   * Null when there is nothing to enter; otherwise the added item, or the word waiting.
   */
  newItem: NewItem;
  onNewItemEntered: () => void;
};

/** The scores of one term, as the teacher types them. */
export function ScoresGrid(props: Props) {
  const {
    record,
    learners,
    term,
    component,
    narrow,
    openItem,
    deleteItem,
    newItem,
    onNewItemEntered,
    ...actions
  } = props;
  const { items, periods, weights } = record;
  const canEdit = Boolean(record.can_edit);
  const columns = useMemo(
    () => gridColumns(items, narrow ? component : undefined),
    [items, narrow, component],
  );

  // A wide screen shows all components side by side: the chosen one moves beside the names.
  const grid = useRef<GridHandle>(null);
  // The component's code is passed here and a column number further down; the heads carry both
  // kinds as data-column, codes in the first row and numbers in the second.
  useEffect(() => grid.current?.showColumn(component), [component]);

  // A new item comes into sight, whoever has added it.
  const known = useRef(columns);
  // The ref starts with the first columns, so the first run finds nothing new. It is moved on
  // before the jump, so an item counts as new only once. If a component starts at column 1 with
  // items 4 and 5, and item 9 joins behind them, the view moves to column 3. Several new items at
  // once move nothing.
  useEffect(() => {
    const added = newColumn(known.current, columns);
    known.current = columns;
    if (added) grid.current?.showColumn(String(added));
  }, [columns]);

  // Who adds an item means to fill it in.
  // biome-ignore lint/correctness/useExhaustiveDependencies: its column comes with them
  useEffect(() => {
    // Nothing to enter, so nothing may be reported either.
    if (newItem === null) return;
    // Its column may come late, when they type elsewhere.
    const isElsewhere = document.activeElement?.matches('input, textarea, select');
    // The order counts: with the focus in some field, enterColumn is not called and the typing
    // there goes on undisturbed. When an item's column cannot be entered yet, nothing is reported,
    // and the effect tries again once the columns change.
    if (isElsewhere || grid.current?.enterColumn(String(newItem)) || newItem === 'waiting')
      onNewItemEntered();
  }, [newItem, columns, onNewItemEntered]);

  const rowClass = (learner: ClassRecordLearner) =>
    [
      hasLeftSchool(learner) && 'learner-row--left',
      isFailingGrade(termGradeOf(learner, term, periods)) && 'learner-row--failing',
    ]
      .filter(Boolean)
      .join(' ');

  // The useMemo among the props is a hook as well, so no early return may be put above this one.
  // Only an explicit false marks the grid as pending; a record that does not say counts as
  // complete.
  return (
    <Grid
      ref={grid}
      className={record.component_complete === false ? 'scores-grid scores-grid--pending' : 'scores-grid'}
      label="Scores"
      isEmpty={learners.inOrder.length === 0}
      columns={useMemo(() => widthsOf(columns, narrow), [columns, narrow])}
      {...scoreGuideEvents}
      head={
        <GridHead
          columns={columns}
          weights={weights}
          canEdit={canEdit}
          openItem={openItem}
          deleteItem={deleteItem}
        />
      }
    >
      <LearnerRows learners={learners} rowClass={rowClass}>
        {(learner) => (
          <LearnerScoreCells
            {...actions}
            learner={learner}
            columns={columns}
            term={term}
            periods={periods}
            canEdit={canEdit}
          />
        )}
      </LearnerRows>
    </Grid>
  );
}

/**
 * One width for each column, in the order gridColumns numbers them: name, then each component's
 * items and three sums, then initial and term grade. A single component with 5 items gives 1 + 5 +
 * 3 + 2 = 11 widths, for columns 0 to 10. A column added there needs its width here.
 */
function widthsOf({ components }: GridColumns, narrow: boolean): GridColumn[] {
  const score = { width: narrow ? 4.25 : 5.75 };
  const sum = { width: 3.75 };
  return [
    { width: narrow ? 9.5 : 18, grows: true },
    ...components.flatMap(({ items }) => [...items.map(() => score), sum, sum, sum]),
    { width: 4 },
    { width: narrow ? 4 : 9.5 },
  ];
}

type HeadProps = {
  columns: GridColumns;
  /**
   * A component without a weight is shown with 0%.
   */
  weights: ClassRecord['weights'];
  canEdit: boolean;
  openItem: (item: GradeItem) => void;
  deleteItem: (item: GradeItem) => Promise<void>;
};

/**
 * The first row stretches each component over its items and three sums; the second has one cell
 * for each column. With 4 items starting at column 1, the component spans 7, the items are
 * numbered 1 to 4 and the sums 5 to 7. The memo helps only while openItem and deleteItem stay the
 * same functions between renders.
 */
const GridHead = memo(function GridHead({ columns, weights, canEdit, openItem, deleteItem }: HeadProps) {
  return (
    <>
      <GridRow className="scores-grid__components">
        <GridCell kind="head" pin="start" />
        {columns.components.map(({ code, label, color, items }) => (
          <GridCell
            key={code}
            kind="head"
            aria-colspan={items.length + 3}
            style={{ gridColumn: `span ${items.length + 3}` }}
            data-column={code}
            className={`scores-grid__component scores-grid__component--${color}`}
          >
            <span>
              {label} ({weights?.[code] ?? 0}%)
            </span>
          </GridCell>
        ))}
        <GridCell kind="head" />
        <GridCell kind="head" pin="end" />
      </GridRow>
      <GridRow className="scores-grid__items">
        <GridCell kind="head" pin="start">
          Learners’ names
        </GridCell>
        {columns.components.map(({ code, items, start }) => (
          <Fragment key={code}>
            {items.map((item, index) => (
              <GridCell key={item.id} kind="head" data-column={start + index} className="scores-grid__item">
                <button
                  type="button"
                  className="scores-grid__open"
                  data-cell={item.id}
                  tabIndex={-1}
                  title="Open activity details and scoring"
                  onClick={() => openItem(item)}
                >
                  <span className="scores-grid__title">{item.title}</span>
                  {item.exam_type && examPartLabel(item.exam_type) !== item.title && (
                    <small>{examPartLabel(item.exam_type)}</small>
                  )}
                  <small>{item.highest_possible_score} pts</small>
                </button>
                {canEdit && (
                  <IconButton
                    icon={Trash2}
                    size="sm"
                    label={`Delete ${item.title}`}
                    data-print="hide"
                    data-cell={`delete ${item.id}`}
                    tabIndex={-1}
                    onClick={() => void deleteItem(item)}
                  />
                )}
              </GridCell>
            ))}
            {['Total', 'PS', 'WS'].map((sum, index) => (
              <GridCell key={sum} kind="head" data-column={start + items.length + index}>
                {sum}
              </GridCell>
            ))}
          </Fragment>
        ))}
        <GridCell kind="head" data-column={columns.initialGrade}>
          Initial grade
        </GridCell>
        <GridCell kind="head" pin="end" data-column={columns.termGrade}>
          Term grade
        </GridCell>
      </GridRow>
    </>
  );
});
