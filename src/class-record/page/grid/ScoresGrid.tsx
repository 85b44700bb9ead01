import { Trash2 } from 'lucide-react';
import { Fragment, memo, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { IconButton } from '@/app/ui/IconButton';
import { Table } from '@/app/ui/Table';
import { sexGroupHeaderAt } from '@/papers/learnerOrder';
import { SexGroupRow } from '@/papers/SexGroupRow';
import { examPartLabel } from '../../gradeComponents';
import { scoreGuideEvents } from '../../scoreGuide';
import type { ClassRecord, GradeItem } from '../../types';
import { moveByKey } from '../moveByKey';
import type { ClassRecordPageState } from '../useClassRecord';
import { type GridColumns, gridColumns } from './gridColumns';
import { LearnerScoreRow } from './LearnerScoreRow';
import './ScoresGrid.css';

type Field = { learnerId: number; itemId: number };

/** The scores of one term, as the teacher types them. */
export function ScoresGrid({ page, record }: { page: ClassRecordPageState; record: ClassRecord }) {
  const { learners, narrow, component, selection, setScore, openItem, openLearner, openGradePreview } = page;
  const { items, periods } = record;
  const columns = useMemo(
    () => gridColumns(items, narrow ? component : undefined),
    [items, narrow, component],
  );
  const [active, setActive] = useState<Field | null>(null);
  const activate = useCallback((learnerId: number, itemId: number) => setActive({ learnerId, itemId }), []);
  const deactivate = useCallback(
    (learnerId: number, itemId: number) =>
      setActive((field) => (field?.learnerId === learnerId && field.itemId === itemId ? null : field)),
    [],
  );
  const columnCount = columns.termGrade + 1;

  // A wide screen shows all components side by side: the chosen one moves beside the names.
  const table = useRef<HTMLTableElement>(null);
  useEffect(() => {
    const names = table.current?.querySelector<HTMLElement>('thead .student-column');
    const head = table.current?.querySelector<HTMLElement>(`[data-component="${component}"]`);
    if (names && head) head.closest('.table-frame')?.scrollTo({ left: head.offsetLeft - names.offsetWidth });
  }, [component]);

  return (
    <Table
      ref={table}
      className="scores-grid"
      aria-label="Scores"
      {...scoreGuideEvents}
      onKeyDown={moveByKey}
    >
      <GridHead
        columns={columns}
        weights={record.weights}
        canEdit={Boolean(record.can_edit)}
        openItem={openItem}
        deleteItem={page.deleteItem}
      />
      <tbody>
        {learners.length === 0 && (
          <tr>
            <td colSpan={columnCount}>No active learners were found in this section.</td>
          </tr>
        )}
        {learners.map((learner, position) => {
          const group = sexGroupHeaderAt(learners, position);
          return (
            <Fragment key={learner.id}>
              {group && <SexGroupRow label={group} columnCount={columnCount} />}
              <LearnerScoreRow
                learner={learner}
                position={position}
                columns={columns}
                term={selection.term}
                periods={periods}
                canEdit={Boolean(record.can_edit)}
                activeItem={active?.learnerId === learner.id ? active.itemId : null}
                activate={activate}
                deactivate={deactivate}
                setScore={setScore}
                openItem={openItem}
                openLearner={openLearner}
                openGradePreview={openGradePreview}
              />
            </Fragment>
          );
        })}
      </tbody>
    </Table>
  );
}

type HeadProps = {
  columns: GridColumns;
  weights: ClassRecord['weights'];
  canEdit: boolean;
  openItem: (item: GradeItem) => void;
  deleteItem: (item: GradeItem) => Promise<void>;
};

const GridHead = memo(function GridHead({ columns, weights, canEdit, openItem, deleteItem }: HeadProps) {
  return (
    <>
      <colgroup>
        <col className="scores-grid__names" />
        {columns.components.map(({ code, items }) => (
          <Fragment key={code}>
            {items.length > 0 && <col span={items.length} className="scores-grid__item-width" />}
            <col span={3} className="scores-grid__sum-width" />
          </Fragment>
        ))}
        <col className="scores-grid__sum-width" />
        <col className="scores-grid__grade-width" />
      </colgroup>
      <thead>
        <tr>
          <th rowSpan={2} className="student-column">
            Learners’ names
          </th>
          {columns.components.map(({ code, label, color, items }) => (
            <th
              key={code}
              colSpan={items.length + 3}
              data-component={code}
              className={`scores-grid__component scores-grid__component--${color}`}
            >
              <span>
                {label} ({weights?.[code] ?? 0}%)
              </span>
            </th>
          ))}
          <th rowSpan={2} data-column={columns.initialGrade}>
            Initial grade
          </th>
          <th rowSpan={2} data-column={columns.termGrade}>
            Term grade
          </th>
        </tr>
        <tr>
          {columns.components.map(({ code, items, start }) => (
            <Fragment key={code}>
              {items.map((item, index) => (
                <th key={item.id} data-column={start + index} className="scores-grid__item">
                  <button
                    type="button"
                    title="Open activity details and scoring"
                    onClick={() => openItem(item)}
                  >
                    <span className="scores-grid__title">{item.title}</span>
                    {item.exam_type && <small>{examPartLabel(item.exam_type)}</small>}
                    <small>{item.highest_possible_score} pts</small>
                  </button>
                  {canEdit && (
                    <IconButton
                      icon={Trash2}
                      size="sm"
                      label={`Delete ${item.title}`}
                      onClick={() => void deleteItem(item)}
                    />
                  )}
                </th>
              ))}
              {['Total', 'PS', 'WS'].map((sum, index) => (
                <th key={sum} data-column={start + items.length + index}>
                  {sum}
                </th>
              ))}
            </Fragment>
          ))}
        </tr>
      </thead>
    </>
  );
});
