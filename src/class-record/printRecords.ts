/*
 * Builds two class records as HTML strings, one for a single term and one for all terms with the
 * final grades, and opens each on legal paper. Each function first makes a table head, a column
 * count and a row builder, then gives classRecordPagesBySex a callback that wraps the rows of a
 * group in a table. Names and assessment titles go through escapeHtmlText and cell values through
 * htmlOrDash before they join the markup.
 */
import { escapeHtmlText, htmlOrDash } from '@/papers/escapeHtml';
import { openOfficialPrint } from '@/papers/officialPrint';
import { gradeBandClass, isFailingGrade } from './gradeBands';
import { periodsOf, weightsIn } from './gradingPeriods';
import { classRecordPagesBySex, groupRowsHtml } from './recordSheets';
import type { ClassRecord, ClassRecordLearner } from './types';

/**
 * The order here sets the order of the column groups in the head and in the rows. Each code also
 * picks the items, the weight and the totals of its component.
 */
const printComponents = [
  { code: 'written_work', heading: 'WRITTEN / ORAL WORKS', color: 'component-blue' },
  { code: 'performance_task', heading: 'PRODUCT / PERFORMANCE TASKS', color: 'component-green' },
  { code: 'quarterly_exam', heading: 'SUMMATIVE TESTS / TERM EXAMINATIONS', color: 'component-gold' },
] as const;

/**
 * A missing value still gets its own cell, so the cells after it stay under their headings.
 */
const cells = (values: unknown[]) => values.map((value) => `<td>${htmlOrDash(value)}</td>`).join('');

/**
 * Leaves the row open: the caller appends the other cells and the closing tag. The grade is passed
 * in because one record fails a row by its term grade and the other by its final grade.
 */
const learnerRowStart = (
  learner: ClassRecordLearner,
  number: number,
  grade: ClassRecordLearner['final_grade'],
) =>
  `<tr${isFailingGrade(grade) ? ' class="failed-row"' : ''}><td>${number}</td>` +
  `<td class="name">${escapeHtmlText(learner.name)}</td>`;

/** Prints the scores and grades of the record's own term. */
export function printThreeTermRecord(record: ClassRecord): Window {
  const { load, period, weights, items } = record;
  // An item whose component is none of the three codes gets no column.
  const components = printComponents.map((component) => ({
    ...component,
    items: items.filter((item) => item.component === component.code),
  }));
  // Number and name, then each component's items with Total, PS and WS, then two grades. With a
  // single written work this is 2 + (4 + 3 + 3) + 2 = 14.
  const columnCount = 2 + components.reduce((count, component) => count + component.items.length + 3, 0) + 2;

  // A total such as 874.25 has to fit into its share of the sheet.
  const textSize = Math.min(8, Math.floor(2500 / (columnCount - 2)) / 10);

  // The 3 covers Total, PS and WS, so a component without items still spans three columns.
  const groupHeadings = components.map(
    ({ code, heading, color, items }) =>
      `<th class="${color}" colspan="${items.length + 3}">${heading} (${htmlOrDash(weights[code])}%)</th>`,
  );
  // These cells fill only the component groups of the second head row; the number, the name and
  // the two grades span both rows.
  const itemHeadings = components.map(({ items }) => {
    const titles = items.map(
      ({ title, highest_possible_score }) =>
        `<th>${escapeHtmlText(title)}<span class="small">${htmlOrDash(highest_possible_score)}</span></th>`,
    );
    return `${titles.join('')}<th>Total</th><th>PS</th><th>WS</th>`;
  });
  const head = `<thead><tr><th rowspan="2" style="width:2%">#</th>
<th rowspan="2" style="width:21%">LEARNERS' NAMES</th>${groupHeadings.join('')}
<th rowspan="2">Initial<br>Grade</th><th rowspan="2">Term<br>Grade</th></tr>
<tr>${itemHeadings.join('')}</tr></thead>`;

  const learnerRow = (learner: ClassRecordLearner, number: number) => {
    const { summary, scores } = learner;
    // Same order as the headings: by component, first the items and then the three sums. Scores
    // are found by item id, so a gap in them does not shift the others.
    const marks = components.map(({ code, items }) => {
      const total = summary?.components?.[code];
      return cells([
        ...items.map(({ id }) => scores?.[id]),
        total?.score,
        total?.percentage_score,
        total?.weighted_score,
      ]);
    });
    const failed = isFailingGrade(summary?.term_grade) ? ' failed' : '';
    return `${learnerRowStart(learner, number, summary?.term_grade)}${marks.join('')}
<td class="grade-initial">${htmlOrDash(summary?.initial_grade)}</td>
<td class="grade-term${failed}">${htmlOrDash(summary?.term_grade)}</td></tr>`;
  };

  return openOfficialPrint({
    title: `TVR - ${load.subject?.name ?? ''} - ${period.label ?? ''}`,
    body: classRecordPagesBySex(
      record,
      'THREE-TERM TAVREL RECORD',
      (group, learners) =>
        `<table class="records" style="--cell-text:${textSize}px">${head}<tbody>${groupRowsHtml(group, learners, learnerRow, columnCount)}</tbody></table>`,
    ),
    paper: 'legal',
  });
}

/** Prints the weighted scores of every term and the final grades. */
export function printFinalGradeRecord(record: ClassRecord): Window {
  const periods = periodsOf(record);
  // Each term takes four columns, three weighted scores and the initial grade. Three terms give 2
  // + 12 + 2 = 16.
  const columnCount = 2 + 4 * periods.length + 2;

  const weightHeadings = periods.map((period) => {
    // Weights are asked for by term, as they may differ from one term to the next.
    const weights = weightsIn(record, period);
    const heading = (label: string, weight: unknown) =>
      `<th>${label}<span class="small">${htmlOrDash(weight)}%</span></th>`;
    return (
      heading('WW', weights.written_work) +
      heading('PT', weights.performance_task) +
      heading('ST/TE', weights.quarterly_exam) +
      '<th>Initial<br>Grade</th>'
    );
  });
  const head = `<thead><tr><th rowspan="2" style="width:2%">#</th>
<th rowspan="2" style="width:18%">LEARNERS' NAMES</th>
${periods.map((period) => `<th colspan="4">T${period}</th>`).join('')}
<th rowspan="2" class="component-gold">FINAL<br>GRADE</th><th rowspan="2">REMARKS</th></tr>
<tr>${weightHeadings.join('')}</tr></thead>`;

  const learnerRow = (learner: ClassRecordLearner, number: number) => {
    // An empty remark gives way to the descriptor just as a missing one does, because of the ||
    // below.
    const { final_grade, final_remarks, final_descriptor } = learner;
    const terms = periods.map((period) => {
      // A term without a summary still yields its four cells, which keeps the later terms in their
      // columns.
      const summary = learner.period_summaries?.[period];
      const scores = cells([
        summary?.written_work_ws,
        summary?.performance_task_ws,
        summary?.quarterly_exam_ws,
      ]);
      return `${scores}<td class="grade-initial">${htmlOrDash(summary?.initial_grade)}</td>`;
    });
    return `${learnerRowStart(learner, number, final_grade)}${terms.join('')}
<td class="grade-final ${gradeBandClass(final_grade)}">${htmlOrDash(final_grade)}</td>
<td>${htmlOrDash(final_remarks || final_descriptor)}</td></tr>`;
  };

  return openOfficialPrint({
    title: `Final TVR - ${record.load.subject?.name ?? ''}`,
    body: classRecordPagesBySex(
      record,
      'THREE-TERM TAVREL RECORD · FINAL GRADE',
      (group, learners) =>
        `<table class="records">${head}<tbody>${groupRowsHtml(group, learners, learnerRow, columnCount)}</tbody></table>`,
      'print-page-final',
    ),
    paper: 'legal',
  });
}
