import { PencilLine } from 'lucide-react';
import { useCallback, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Table } from '@/app/ui/Table';
import { gradeComponents } from '../../gradeComponents';
import type { ClassRecord, GradeItem } from '../../types';
import { ClassRecordDialog } from '../../views/ClassRecordDialog';
import { moveByKey } from '../moveByKey';
import { SaveState } from '../SaveState';
import type { ClassRecordPageState } from '../useClassRecord';
import { ItemScoreRow, scoreField } from './ItemScoreRow';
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
  return (
    <ClassRecordDialog
      wide
      eyebrow={gradeComponents.find(({ code }) => code === item.component)?.label}
      title={`${item.title} class record`}
      onClose={page.closeDialog}
      footer={
        <>
          <SaveState saving={page.saving} saveButton="Save item scores" />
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
              Edit item details
            </Button>
          )}
        </div>
        {item.rubric_enabled && <RubricSummary item={item} />}
        <LearnerScores page={page} record={record} item={item} learnerId={learnerId} />
      </div>
    </ClassRecordDialog>
  );
}

function describeItem(item: GradeItem): string {
  const { description, highest_possible_score, date_given, attendance_end_date } = item;
  return [
    description || `${highest_possible_score} points`,
    date_given && ` · ${date_given}`,
    attendance_end_date && ` to ${attendance_end_date}`,
  ]
    .filter(Boolean)
    .join('');
}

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

function LearnerScores({ page, record, item, learnerId }: Props) {
  const firstField = item.rubric_enabled ? item.rubric_criteria?.[0]?.id : scoreField;
  const [active, setActive] = useState(
    learnerId && firstField ? { learner: learnerId, field: firstField } : null,
  );
  const activate = useCallback((learner: number, field: string) => setActive({ learner, field }), []);
  const deactivate = useCallback(
    (learner: number, field: string) =>
      setActive((open) => (open?.learner === learner && open.field === field ? null : open)),
    [],
  );
  return (
    <Table className="record-table" onKeyDown={moveByKey}>
      <thead>
        <tr>
          <th>#</th>
          <th>Learner</th>
          <th className="item-scores__lrn">LRN</th>
          {item.rubric_enabled ? (
            <>
              {item.rubric_criteria?.map(({ id, criterion, points }) => (
                <th key={id}>
                  {criterion} <small>{points} pts</small>
                </th>
              ))}
              <th>Total</th>
            </>
          ) : (
            <th>Score</th>
          )}
          <th>Percentage</th>
        </tr>
      </thead>
      <tbody>
        {record.students.map((learner, position) => (
          <ItemScoreRow
            key={learner.id}
            learner={learner}
            position={position}
            item={item}
            canEdit={Boolean(record.can_edit)}
            activeField={active?.learner === learner.id ? active.field : null}
            activate={activate}
            deactivate={deactivate}
            setScore={page.setScore}
            setRubricPoints={page.setRubricPoints}
            openLearner={page.openLearner}
          />
        ))}
      </tbody>
    </Table>
  );
}
