/*
 * Builds two printable papers as React elements, the record of one term and the record of final
 * grades, and returns each with a title and the legal size, without opening a print itself. Both
 * bodies work alike: a table head, a column count and a learnerRow function are made once per
 * record, ClassRecordPages takes a function that returns the table of a group, and LearnerGroup
 * takes learnerRow as its child. Head, column count and row cells are written out separately, so a
 * column added to one has to be added to the others.
 */
import type { CSSProperties, ReactNode } from 'react';
import type { OfficialPaper } from '@/papers/officialPrint';
import { orDash } from '@/papers/orDash';
import { LearnerGroup } from '@/papers/pieces';
import { exitNote } from './exits';
import { gradeBandClass, isFailingGrade } from './gradeBands';
import { periodsOf, weightsIn } from './gradingPeriods';
import { ClassRecordPages } from './recordSheets';
import { broughtScoresNote } from './scores';
import type { ClassRecord, ClassRecordLearner } from './types';

/**
 * Head and rows both walk this list, so its order is the order of the column groups. The code
 * selects the items, the weight and the totals; the color is a class name on the group heading.
 */
const printComponents = [
  { code: 'written_work', heading: 'WRITTEN / ORAL WORKS', color: 'component-blue' },
  { code: 'performance_task', heading: 'PRODUCT / PERFORMANCE TASKS', color: 'component-green' },
  { code: 'quarterly_exam', heading: 'SUMMATIVE TESTS / TERM EXAMINATIONS', color: 'component-gold' },
] as const;

type PrintedRecord = { record: ClassRecord; lacksScores: boolean };

/**
 * What stands below is a finished string, so callers apply orDash and add the percent sign
 * themselves.
 */
type HeadingProps = { children: ReactNode; below: string };

/** An assessment over its highest score, or a component over its weight. */
const Heading = ({ children, below }: HeadingProps) => (
  <th>
    {children}
    <span className="small">{below}</span>
  </th>
);

const GradeHeading = ({ kind }: { kind: string }) => (
  <>
    {kind}
    <br />
    Grade
  </>
);

/**
 * Both cells span the two head rows, so the second row of either paper starts with the first
 * component or term.
 */
const LearnerHeadings = ({ nameWidth }: { nameWidth: string }) => (
  <>
    <th rowSpan={2} style={{ width: '2%' }}>
      #
    </th>
    <th rowSpan={2} style={{ width: nameWidth }}>
      LEARNERS' NAMES
    </th>
  </>
);

type RowProps = {
  learner: ClassRecordLearner;
  number: number;
  /** The grade by which the row counts as failed. */
  grade: ClassRecordLearner['final_grade'];
  /** Below the name, each in a line of its own. */
  notes: string[];
  /**
   * The remaining cells of the row, in the order of the head that the caller has made.
   */
  children: ReactNode;
};

/**
 * Empty notes are dropped, so a caller may list a note that does not apply. The text of a note is
 * also its key, so the notes of one row have to differ from each other.
 */
const LearnerRow = ({ learner, number, grade, notes, children }: RowProps) => (
  <tr className={isFailingGrade(grade) ? 'failed-row' : ''}>
    <td>{number}</td>
    <td className="name">
      {learner.name}
      {notes.filter(Boolean).map((note) => (
        <span key={note} className="small">
          {note}
        </span>
      ))}
    </td>
    {children}
  </tr>
);

/**
 * The column groups depend on the record's items, so the width of the table, and with it the size
 * of the text, varies from record to record.
 */
function TermRecord({ record, lacksScores }: PrintedRecord) {
  const { weights, items } = record;
  // Items keep their given order within a component, and one with another component code gets no
  // column.
  const components = printComponents.map((component) => ({
    ...component,
    items: items.filter((item) => item.component === component.code),
  }));
  // Two leading columns, then each component's items plus Total, PS and WS, then two grades.
  // Thirty written works and nothing else give 2 + (33 + 3 + 3) + 2 = 43.
  const columnCount = 2 + components.reduce((count, component) => count + component.items.length + 3, 0) + 2;
  // A total such as 874.25 has to fit into its share of the sheet.
  const textSize = Math.min(8, Math.floor(2500 / (columnCount - 2)) / 10);
  // React's style type knows no custom properties, hence the added key. The size stays at 8px up
  // to 33 columns, where 2500 / 31 is rounded down to 80; with 43 columns 2500 / 41 is rounded
  // down to 60, which makes 6px.
  const textStyle: CSSProperties & { '--cell-text': string } = { '--cell-text': `${textSize}px` };

  const head = (
    <thead>
      <tr>
        <LearnerHeadings nameWidth="21%" />
        {components.map(({ code, heading, color, items }) => (
          <th key={code} className={color} colSpan={items.length + 3}>
            {`${heading} (${orDash(weights[code])}%)`}
          </th>
        ))}
        <th rowSpan={2}>
          <GradeHeading kind="Initial" />
        </th>
        <th rowSpan={2}>
          <GradeHeading kind="Term" />
        </th>
      </tr>
      <tr>
        {components.map(({ code, items }) => [
          ...items.map(({ id, title, highest_possible_score }) => (
            <Heading key={id} below={orDash(highest_possible_score)}>
              {title}
            </Heading>
          )),
          ...['Total', 'PS', 'WS'].map((sum) => <th key={`${code} ${sum}`}>{sum}</th>),
        ])}
      </tr>
    </thead>
  );

  // Handed to LearnerGroup as a function, so the row carries its own key from the learner's id.
  const learnerRow = (learner: ClassRecordLearner, number: number) => {
    const { summary, scores } = learner;
    return (
      <LearnerRow
        key={learner.id}
        learner={learner}
        number={number}
        grade={summary?.term_grade}
        notes={[broughtScoresNote(learner), exitNote(learner)]}
      >
        {components.map(({ code, items }) => {
          // A learner may lack a summary, or the summary this component; the three sums are then
          // passed to orDash as undefined and their cells remain.
          const total = summary?.components?.[code];
          // Item ids serve as keys beside the sums, whose keys begin with the component code to
          // keep them apart.
          return [
            ...items.map(({ id }) => <td key={id}>{orDash(scores?.[id])}</td>),
            <td key={`${code} total`}>{orDash(total?.score)}</td>,
            <td key={`${code} PS`}>{orDash(total?.percentage_score)}</td>,
            <td key={`${code} WS`}>{orDash(total?.weighted_score)}</td>,
          ];
        })}
        <td className="grade-initial">{orDash(summary?.initial_grade)}</td>
        <td className={`grade-term ${isFailingGrade(summary?.term_grade) ? 'failed' : ''}`.trim()}>
          {orDash(summary?.term_grade)}
        </td>
      </LearnerRow>
    );
  };

  // Only the record's own term is named here, while the final record passes all its periods.
  return (
    <ClassRecordPages
      record={record}
      lacksScores={lacksScores}
      terms={[record.period.number]}
      title="THREE-TERM TAVREL RECORD"
    >
      {(group, learners) => (
        <table className="records" style={textStyle}>
          {head}
          <tbody>
            <LearnerGroup label={group} learners={learners} columnCount={columnCount}>
              {learnerRow}
            </LearnerGroup>
          </tbody>
        </table>
      )}
    </ClassRecordPages>
  );
}

/** The scores and grades of the record's own term. */
export function threeTermPaper(record: ClassRecord, lacksScores = false): OfficialPaper {
  // A subject or label that is missing leaves its place in the title empty, rather than printing
  // the word undefined.
  return {
    title: `TVR - ${record.load.subject?.name ?? ''} - ${record.period.label ?? ''}`,
    body: <TermRecord record={record} lacksScores={lacksScores} />,
    paper: 'legal',
  };
}

/**
 * Unlike the term record, this one shows no single assessments, so its width depends only on the
 * number of terms.
 */
function FinalRecord({ record, lacksScores }: PrintedRecord) {
  const periods = periodsOf(record);
  // Four columns for each term, with number and name before them and final grade and remarks
  // after. Two terms give 2 + 8 + 2 = 12.
  const columnCount = 2 + 4 * periods.length + 2;

  const head = (
    <thead>
      <tr>
        <LearnerHeadings nameWidth="18%" />
        {periods.map((period) => (
          <th key={period} colSpan={4}>{`T${period}`}</th>
        ))}
        <th rowSpan={2} className="component-gold">
          FINAL
          <br />
          GRADE
        </th>
        <th rowSpan={2} style={{ width: '13%' }}>
          REMARKS
        </th>
      </tr>
      <tr>
        {periods.map((period) => {
          // Looked up for each term, since a term can have weights of its own.
          const weights = weightsIn(record, period);
          return [
            <Heading key={`${period} WW`} below={`${orDash(weights.written_work)}%`}>
              WW
            </Heading>,
            <Heading key={`${period} PT`} below={`${orDash(weights.performance_task)}%`}>
              PT
            </Heading>,
            <Heading key={`${period} ST`} below={`${orDash(weights.quarterly_exam)}%`}>
              ST/TE
            </Heading>,
            <th key={`${period} initial`}>
              <GradeHeading kind="Initial" />
            </th>,
          ];
        })}
      </tr>
    </thead>
  );

  // Here the row fails by the final grade, not by the grade of a term, and only the exit note is
  // shown below the name.
  const learnerRow = (learner: ClassRecordLearner, number: number) => {
    // The || further down lets the descriptor stand in for a remark that is missing or an empty
    // string.
    const { final_grade, final_remarks, final_descriptor } = learner;
    return (
      <LearnerRow
        key={learner.id}
        learner={learner}
        number={number}
        grade={final_grade}
        notes={[exitNote(learner)]}
      >
        {periods.map((period) => {
          // Terms without a summary keep their four cells, so the scores of later terms do not
          // slide to the left.
          const summary = learner.period_summaries?.[period];
          return [
            <td key={`${period} WW`}>{orDash(summary?.written_work_ws)}</td>,
            <td key={`${period} PT`}>{orDash(summary?.performance_task_ws)}</td>,
            <td key={`${period} ST`}>{orDash(summary?.quarterly_exam_ws)}</td>,
            <td key={`${period} initial`} className="grade-initial">
              {orDash(summary?.initial_grade)}
            </td>,
          ];
        })}
        <td className={`grade-final ${gradeBandClass(final_grade)}`.trim()}>{orDash(final_grade)}</td>
        <td>{orDash(final_remarks || final_descriptor)}</td>
      </LearnerRow>
    );
  };

  // The extra class name sets the pages of this paper apart from those of the term record for
  // styling.
  return (
    <ClassRecordPages
      record={record}
      lacksScores={lacksScores}
      terms={periods}
      title="THREE-TERM TAVREL RECORD · FINAL GRADE"
      className="print-page-final"
    >
      {(group, learners) => (
        <table className="records">
          {head}
          <tbody>
            <LearnerGroup label={group} learners={learners} columnCount={columnCount}>
              {learnerRow}
            </LearnerGroup>
          </tbody>
        </table>
      )}
    </ClassRecordPages>
  );
}

/** The weighted scores of every term and the final grades. */
export function finalGradePaper(record: ClassRecord, lacksScores = false): OfficialPaper {
  // The body is only an element at this point; its tables are worked out when it is rendered.
  return {
    title: `Final TVR - ${record.load.subject?.name ?? ''}`,
    body: <FinalRecord record={record} lacksScores={lacksScores} />,
    paper: 'legal',
  };
}
