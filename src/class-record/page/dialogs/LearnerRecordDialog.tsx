/*
 * Shows what one learner has in the open record: cards with the component results and grades, then
 * a grid of assessments. The learner is looked up again in the record on each render, with the
 * opened one as fallback, so the cards follow a save made while the dialog is open. Typed but
 * unsaved scores enter in LearnerItems alone, so the cards keep to the record's own figures.
 * Scores brought from other sections follow the record's items in the same grid.
 */
import { Fragment } from 'react';
import { Link } from 'react-router';
import { groupedBy } from '@/app/groupedBy';
import { Button } from '@/app/ui/Button';
import { Grid } from '@/app/ui/grid/Grid';
import { GridCell, GridGroup, GridRow } from '@/app/ui/grid/GridRow';
import { Notice } from '@/app/ui/Notice';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { exitNote } from '../../exits';
import { gradeBandClass } from '../../gradeBands';
import { gradeComponents } from '../../gradeComponents';
import { scoreValueOf, termGradeOf } from '../../scores';
import type { ClassRecord, ClassRecordLearner, GradeItem } from '../../types';
import { ClassRecordDialog } from '../../views/ClassRecordDialog';
import { ScoreCell } from '../../views/ScoreCell';
import { showsScores } from '../../views/shownGrades';
import { SaveState } from '../SaveState';
import { scoreLock } from '../scoreLocks';
import { useTypedLearner } from '../typedScores';
import type { ClassRecordPageState } from '../useClassRecord';
import { highestScoreFor, scorePercentage } from './scorePercentage';
import './recordDialogs.css';

type Props = { page: ClassRecordPageState; record: ClassRecord; opened: ClassRecordLearner };

/** Everything that one learner has in this record. */
export function LearnerRecordDialog({ page, record, opened }: Props) {
  // A save in the meantime has brought new grades.
  const learner = record.students.find(({ id }) => id === opened.id) ?? opened;
  // May be missing, so the cards below read it with fallbacks: a dash for a value and a sentence
  // for a caption.
  const { summary } = learner;
  // Gates the component cards, the initial grade and the list of assessments. GradeFigure is drawn
  // either way, and a notice takes the place of the list when scores are not shown.
  const isOpen = showsScores(record);
  return (
    <ClassRecordDialog
      wide
      eyebrow="Individual learner class record"
      title={learner.name}
      onClose={page.closeDialog}
      footer={
        <>
          <SaveState saving={page.saving} saveButton={record.can_edit ? 'Save learner scores' : undefined} />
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
          {[learner.sex, `LRN ${learner.lrn}`, record.load.section?.name, exitNote(learner)]
            .filter(Boolean)
            .join(' · ')}
          {record.can_view_other_information && (
            <Link to={`/students/${learner.id}?tab=other-information`}>Learner other information</Link>
          )}
        </p>
        <div className="learner-record__cards">
          {isOpen &&
            gradeComponents.map(({ code, label }) => {
              const component = summary?.components?.[code];
              // Folds a missing component and a missing percentage into null, so one check covers
              // both. A percentage of 0 reads '0%', while a component that is absent reads '—'
              // with the caption '0 of 0 points · weighted —'.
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
          {isOpen && (
            <Figure
              label="Initial grade"
              value={summary?.initial_grade ?? '—'}
              caption={summary?.qualitative_descriptor || 'Pending required evidence'}
            />
          )}
          <GradeFigure page={page} record={record} learner={learner} />
        </div>
        {isOpen ? (
          <LearnerItems page={page} record={record} learner={learner} />
        ) : (
          <Notice title={`The scores of ${record.period.label} are not released yet.`} />
        )}
      </div>
    </ClassRecordDialog>
  );
}

type FigureProps = { label: string; value: string | number; caption: string; band?: string };

/**
 * `band` is the class for the value's colouring by grade; figures that are not grades leave it out
 * and get an empty class.
 */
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
  // An adviser's record shows the final grade here whatever view the page is in; for other viewers
  // the page's view decides.
  const showsFinal = page.view === 'final' || record.viewer_mode === 'adviser';
  const grade = showsFinal ? learner.final_grade : termGradeOf(learner, page.selection.term, record.periods);
  // The captions fall back with `||`, so an empty descriptor also yields the waiting text. The
  // grade below uses `??`, so a dash appears for null or undefined and not for 0.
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

function LearnerItems({ page, record, learner: saved }: LearnerProps) {
  // Scores and notes in the grid come from this learner, while `saved` is the record's version.
  // Both hooks must stay above the early return below, since React needs the same hooks on each
  // render.
  const { learner, notes } = useTypedLearner(page.typed, saved);
  const narrow = useMediaQuery('phone');
  const canEdit = Boolean(record.can_edit);
  // One group per section name, empty when nothing was brought. These rows are plain cells without
  // a score field, so brought scores can be read here but not changed.
  const broughtBySection = groupedBy(learner.brought_scores ?? [], ({ section_name }) => section_name);
  // Takes just the component, so it serves record items and brought scores alike. A code that
  // `gradeComponents` does not list is shown as it is.
  const labelOf = ({ component }: Pick<GradeItem, 'component'>) =>
    gradeComponents.find(({ code }) => code === component)?.label ?? component;
  // Both sources must be empty. A learner with brought scores in a record without items still gets
  // the grid.
  if (record.items.length === 0 && broughtBySection.size === 0) {
    return (
      <Notice title="No assessments have been added for this term.">
        {canEdit &&
          'Add the required written/oral work, performance task, and examination evidence to compute this learner’s grade.'}
      </Notice>
    );
  }
  // The widths, the header and both kinds of rows leave out Component and Highest on a phone. That
  // makes five columns on a wide screen (14, 14, 5, 6 and 5.5) and three on a phone (9, 4.25 and
  // 5.5); a column added to one place is needed in all of them.
  return (
    <Grid
      label="Assessments"
      columns={[
        { width: narrow ? 9 : 14, grows: true },
        ...(narrow ? [] : [{ width: 14 }, { width: 5 }]),
        { width: narrow ? 4.25 : 6 },
        { width: 5.5 },
      ]}
      head={
        <GridRow>
          <GridCell kind="head" pin="start">
            Assessment
          </GridCell>
          {!narrow && <GridCell kind="head">Component</GridCell>}
          {!narrow && <GridCell kind="head">Highest</GridCell>}
          <GridCell kind="head">Score</GridCell>
          <GridCell kind="head" pin="end">
            Percentage
          </GridCell>
        </GridRow>
      }
    >
      {record.items.map((item) => {
        const score = scoreValueOf(learner.scores?.[item.id]);
        // Taken for this learner and used for the shown maximum, the limit of the field and the
        // percentage, so all three rest on the same number.
        const highest = highestScoreFor(learner, item);
        const lock = scoreLock(canEdit, item, learner);
        // A rubric item's score is a button here, not a field: its points are given per criterion,
        // so it leads to the rubric scoring for this learner. Other items are typed in place,
        // subject to the lock.
        return (
          <GridRow key={item.id}>
            <GridCell kind="name">
              <button
                type="button"
                className="record-link"
                data-cell="name"
                tabIndex={-1}
                onClick={() => page.openItem(item)}
              >
                {item.title}
              </button>
            </GridCell>
            {!narrow && <GridCell>{labelOf(item)}</GridCell>}
            {!narrow && <GridCell>{highest}</GridCell>}
            {item.rubric_enabled ? (
              <GridCell>
                <button
                  type="button"
                  className="record-link"
                  title="Open rubric scoring"
                  data-cell="score"
                  tabIndex={-1}
                  onClick={() => page.openRubricScoring(item, learner.id)}
                >
                  {score === '' ? '—' : score}
                </button>
              </GridCell>
            ) : (
              <ScoreCell
                column="score"
                value={score}
                max={highest}
                label={`${learner.name}, ${item.title}`}
                lock={lock}
                note={notes.get(String(item.id))}
                onChange={(_, counted, typing) => page.setScore(learner.id, item.id, counted, typing)}
              />
            )}
            <GridCell pin="end">{scorePercentage(score, highest)}</GridCell>
          </GridRow>
        );
      })}
      {[...broughtBySection].map(([section, scores]) => (
        <Fragment key={section}>
          <GridGroup label={`From ${section}`} />
          {scores.map(({ id, title, component, highest_possible_score, score }) => (
            <GridRow key={id}>
              <GridCell kind="name">{title}</GridCell>
              {!narrow && <GridCell>{labelOf({ component })}</GridCell>}
              {!narrow && <GridCell>{highest_possible_score}</GridCell>}
              <GridCell>{score}</GridCell>
              <GridCell pin="end">{scorePercentage(score, highest_possible_score)}</GridCell>
            </GridRow>
          ))}
        </Fragment>
      ))}
    </Grid>
  );
}
