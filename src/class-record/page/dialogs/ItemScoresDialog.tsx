/*
 * Opens one item with its description, its rubric and the scores of the class. Group work gets
 * GroupScores first, and learners whose score is not shared follow in a grid built by
 * LearnerScores, one ItemScoreCells per row. Both parts work on the same page state, so the single
 * save button in the footer covers them.
 */
import { PencilLine } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { dateLabel } from '@/app/dates/calendarDates';
import { Button } from '@/app/ui/Button';
import { Grid } from '@/app/ui/grid/Grid';
import { GridCell, GridRow } from '@/app/ui/grid/GridRow';
import { focusCell } from '@/app/ui/grid/moveInGrid';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { gradeComponents } from '../../gradeComponents';
import type { ClassRecord, ClassRecordLearner, GradeItem } from '../../types';
import { ClassRecordDialog } from '../../views/ClassRecordDialog';
import { GroupScores } from '../groups/GroupScores';
import { SaveState } from '../SaveState';
import { isGroupWork, isSharedScore } from '../scoreLocks';
import type { ClassRecordPageState } from '../useClassRecord';
import { ItemScoreCells } from './ItemScoreCells';
import './recordDialogs.css';

type Props = {
  page: ClassRecordPageState;
  record: ClassRecord;
  item: GradeItem;
  /** Whose field is open from the start. */
  learnerId?: number;
};

/** What is asked in an item, and everybody's score for it. */
export function ItemScoresDialog({ page, record, item, learnerId }: Props) {
  const inGroups = isGroupWork(item);
  // Learners with a shared score are left out here, so they do not get a second, separate field in
  // the grid. If nobody remains, neither the grid nor its heading is drawn.
  const alone = record.students.filter((learner) => !isSharedScore(item, learner));
  return (
    <ClassRecordDialog
      wide={inGroups || Boolean(item.rubric_enabled)}
      eyebrow={gradeComponents.find(({ code }) => code === item.component)?.label}
      title={`${item.title} class record`}
      onClose={page.closeDialog}
      footer={
        <>
          <SaveState
            saving={page.saving}
            saveButton={record.can_edit ? 'Save item scores' : undefined}
            idle={
              inGroups && record.can_edit
                ? 'Valid scores save automatically after you stop typing.'
                : undefined
            }
          />
          <Button onClick={page.closeDialog}>Close</Button>
          {record.can_edit && (
            <Button variant="primary" disabled={page.busy} onClick={() => void page.saveScores()}>
              {page.busy ? 'Saving…' : 'Save item scores'}
            </Button>
          )}
        </>
      }
    >
      <div className="item-scores">
        <div className="item-scores__line">
          <p>{describeItem(item)}</p>
          {record.can_edit && (
            <Button size="sm" icon={PencilLine} onClick={() => page.editItem(item)}>
              {item.component === 'performance_task' ? 'Edit task & groups' : 'Edit item details'}
            </Button>
          )}
        </div>
        {item.rubric_enabled && <RubricSummary item={item} />}
        {inGroups && <GroupScores page={page} record={record} item={item} />}
        {inGroups && !item.allow_individual_grading && alone.length > 0 && (
          <h3>Learners without a {item.assignment_mode}</h3>
        )}
        {alone.length > 0 && (
          <LearnerScores page={page} record={record} learners={alone} item={item} learnerId={learnerId} />
        )}
      </div>
    </ClassRecordDialog>
  );
}

/**
 * A written description takes the place of the points, so a described item does not name its
 * highest score in this line.
 */
function describeItem(item: GradeItem): string {
  const { description, highest_possible_score, date_given, attendance_end_date } = item;
  // The parts carry their own separators, which is why they are joined with nothing between them.
  // An item of 20 points without dates gives '20 points'; a given date adds ' · ' and its label,
  // and an end date adds ' to ' and its label.
  return [
    description || `${highest_possible_score} points`,
    date_given && ` · ${dateLabel(date_given)}`,
    attendance_end_date && ` to ${dateLabel(attendance_end_date)}`,
  ]
    .filter(Boolean)
    .join('');
}

/**
 * Rendered for items with a rubric, but the criteria themselves may still be missing; then the
 * total stands without a list entry.
 */
function RubricSummary({ item }: { item: GradeItem }) {
  return (
    <section className="item-scores__rubric">
      <p className="eyebrow">Scoring rubric</p>
      <strong>{item.highest_possible_score} total points</strong>
      <ul>
        {item.rubric_criteria?.map(({ id, criterion, points, description }) => (
          <li key={id}>
            <strong>{criterion}</strong> {points} points
            {description && <small>{description}</small>}
          </li>
        ))}
      </ul>
    </section>
  );
}

function LearnerScores({
  page,
  record,
  learners,
  item,
  learnerId,
}: Props & { learners: ClassRecordLearner[] }) {
  const frame = useRef<HTMLDivElement>(null);
  // Runs after the rows are in the DOM and moves to the first field in the learner's row, which
  // for a rubric is a criterion. Without a `learnerId`, or for a learner who is not in this grid,
  // the selector matches nothing and the focus stays put. It depends on the id alone, so rendering
  // after a typed score does not pull the focus back.
  useEffect(() => {
    const score = frame.current?.querySelector<HTMLElement>(`[data-learner="${learnerId}"] [data-field]`);
    if (score) focusCell(score);
  }, [learnerId]);

  const narrow = useMediaQuery('phone');
  // Null means a plain item, while an empty list means a rubric without criteria, which still gets
  // its 'Total' column.
  const criteria = item.rubric_enabled ? (item.rubric_criteria ?? []) : null;
  // Number and order must match the header below and the cells of ItemScoreCells. With three
  // criteria on a wide screen there are seven columns: 16, 8, three of 6.5, 5 and 5.5, or 54 in
  // all. A plain item on a phone has three: 9, 6 and 5.5.
  const columns = [
    { width: narrow ? 9 : 16, grows: true },
    ...(narrow ? [] : [{ width: 8 }]),
    ...(criteria ? [...criteria.map(() => ({ width: 6.5 })), { width: 5 }] : [{ width: 6 }]),
    { width: 5.5 },
  ];
  // The ref limits the focus search to this grid, and `data-learner` on each row is the attribute
  // that search looks for, so the two have to change together.
  return (
    <div ref={frame}>
      <Grid
        label={`Scores of ${item.title}`}
        columns={columns}
        head={
          <GridRow>
            <GridCell kind="head" pin="start">
              Learner
            </GridCell>
            {!narrow && <GridCell kind="head">LRN</GridCell>}
            {criteria?.map(({ id, criterion, points }) => (
              <GridCell key={id} kind="head">
                <span>
                  {criterion} <small>{points} pts</small>
                </span>
              </GridCell>
            ))}
            <GridCell kind="head">{criteria ? 'Total' : 'Score'}</GridCell>
            <GridCell kind="head" pin="end">
              Percentage
            </GridCell>
          </GridRow>
        }
      >
        {learners.map((learner) => (
          <GridRow key={learner.id} data-learner={learner.id}>
            <ItemScoreCells
              learner={learner}
              item={item}
              canEdit={Boolean(record.can_edit)}
              showsLrn={!narrow}
              typed={page.typed}
              setScore={page.setScore}
              setRubricPoints={page.setRubricPoints}
              openLearner={page.openLearner}
            />
          </GridRow>
        ))}
      </Grid>
    </div>
  );
}
