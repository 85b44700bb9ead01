import { useState } from 'react';
import { Link } from 'react-router';
import { Button } from '@/app/ui/Button';
import { Table } from '@/app/ui/Table';
import { gradeBandClass } from '../../gradeBands';
import { gradeComponents } from '../../gradeComponents';
import { scoreValueOf, termGradeOf } from '../../scores';
import type { ClassRecord, ClassRecordLearner, GradeItem } from '../../types';
import { ClassRecordDialog } from '../../views/ClassRecordDialog';
import { ScoreCell } from '../../views/ScoreCell';
import { moveByKey } from '../moveByKey';
import { canEditScore, scoreLockReason } from '../scoreLocks';
import type { ClassRecordPageState } from '../useClassRecord';
import { scorePercentage } from './scorePercentage';
import './recordDialogs.css';

type Props = { page: ClassRecordPageState; record: ClassRecord; opened: ClassRecordLearner };

/** Everything that one learner has in this record. */
export function LearnerRecordDialog({ page, record, opened }: Props) {
  // A save in the meantime has brought new grades.
  const learner = record.students.find(({ id }) => id === opened.id) ?? opened;
  const { summary } = learner;
  return (
    <ClassRecordDialog
      wide
      eyebrow="Individual learner class record"
      title={learner.name}
      onClose={page.closeDialog}
      footer={
        <>
          <Button onClick={page.closeDialog}>Close</Button>
          {record.can_edit && (
            <Button variant="primary" disabled={page.busy} onClick={() => void page.saveScores()}>
              {page.busy ? 'Saving…' : 'Save learner scores'}
            </Button>
          )}
        </>
      }
    >
      <div className="learner-record">
        <p className="learner-record__line">
          {learner.sex} · LRN {learner.lrn} · {record.load.section?.name}
          <Link to={`/students/${learner.id}?tab=other-information`}>Learner other information</Link>
        </p>
        <div className="learner-record__cards">
          {gradeComponents.map(({ code, label }) => {
            const component = summary?.components?.[code];
            const percentage = component?.percentage_score ?? null;
            return (
              <Figure
                key={code}
                label={label}
                value={percentage === null ? '—' : `${percentage}%`}
                caption={`${component?.score ?? 0} of ${component?.highest_possible_score ?? 0} points · weighted ${component?.weighted_score ?? '—'}`}
              />
            );
          })}
          <Figure
            label="Initial grade"
            value={summary?.initial_grade ?? '—'}
            caption={summary?.qualitative_descriptor || 'Pending required evidence'}
          />
          <GradeFigure page={page} record={record} learner={learner} />
        </div>
        <LearnerItems page={page} record={record} learner={learner} />
      </div>
    </ClassRecordDialog>
  );
}

type FigureProps = { label: string; value: string | number; caption: string; band?: string };

function Figure({ label, value, caption, band = '' }: FigureProps) {
  return (
    <div className="learner-record__card">
      <span>{label}</span>
      <strong className={band}>{value}</strong>
      <small>{caption}</small>
    </div>
  );
}

type LearnerProps = { page: ClassRecordPageState; record: ClassRecord; learner: ClassRecordLearner };

function GradeFigure({ page, record, learner }: LearnerProps) {
  const showsFinal = page.view === 'final' || record.viewer_mode === 'adviser';
  const grade = showsFinal ? learner.final_grade : termGradeOf(learner, page.selection.term, record.periods);
  const caption = showsFinal
    ? learner.final_descriptor || 'Awaiting all finalized terms'
    : learner.summary?.qualitative_descriptor || 'Official stored term grade';
  return (
    <Figure
      label={showsFinal ? 'Final grade' : 'Term grade'}
      value={grade ?? '—'}
      caption={caption}
      band={gradeBandClass(grade)}
    />
  );
}

function LearnerItems({ page, record, learner }: LearnerProps) {
  const [activeItem, setActiveItem] = useState(0);
  const canEdit = Boolean(record.can_edit);
  const labelOf = ({ component }: GradeItem) =>
    gradeComponents.find(({ code }) => code === component)?.label ?? component;
  return (
    <Table className="record-table" onKeyDown={moveByKey}>
      <thead>
        <tr>
          <th>Component</th>
          <th>Assessment</th>
          <th>Highest</th>
          <th>Score</th>
          <th>Percentage</th>
        </tr>
      </thead>
      <tbody>
        {record.items.length === 0 && (
          <tr>
            <td colSpan={5}>
              <strong>No assessments have been added for this term.</strong>
              <br />
              Add the required written/oral work, performance task, and examination evidence to compute this
              learner’s grade.
            </td>
          </tr>
        )}
        {record.items.map((item) => {
          const score = scoreValueOf(learner.scores?.[item.id]);
          const editable = canEditScore(canEdit, item, learner.id);
          return (
            <tr key={item.id}>
              <td>{labelOf(item)}</td>
              <td>
                <button type="button" className="record-link" onClick={() => page.openItem(item)}>
                  {item.title}
                </button>
              </td>
              <td>{item.highest_possible_score}</td>
              <td>
                {item.rubric_enabled && editable ? (
                  <button
                    type="button"
                    className="score-cell"
                    title="Open rubric scoring"
                    onClick={() => page.openItem(item, learner.id)}
                  >
                    {score === '' ? '—' : score}
                  </button>
                ) : (
                  <ScoreCell
                    value={score}
                    max={item.highest_possible_score}
                    editable={editable}
                    active={activeItem === item.id}
                    ariaLabel={`${learner.name}, ${item.title}`}
                    lockedTitle={scoreLockReason(canEdit, item, learner.id)}
                    onActivate={() => setActiveItem(item.id)}
                    onDeactivate={() => setActiveItem((active) => (active === item.id ? 0 : active))}
                    onChange={(value) => page.setScore(learner.id, item.id, value)}
                  />
                )}
              </td>
              <td>{scorePercentage(score, item.highest_possible_score)}</td>
            </tr>
          );
        })}
      </tbody>
    </Table>
  );
}
