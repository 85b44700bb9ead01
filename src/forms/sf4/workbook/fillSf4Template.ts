/*
 * Rebuilds the SF4 worksheet so that it has as many body rows as the report has lines. Rows are
 * cloned from numbered pattern rows of the template, filled through writeSheetCell, and swapped in
 * for the old rows in one go. Since the footer moves with the number of lines, the merged ranges
 * and the sheet's dimension are computed afresh from the same offsets. The template's row numbers
 * come from templateRows and must match the .xlsx file.
 */
import { monthTitle } from '@/app/dates/calendarDates';
import { paperSettings } from '@/papers/paperSettings';
import { signatoryName } from '@/papers/signatoryName';
import type { Sf4Report } from '../api';
import { figureColumns, sf4Names } from '../figures';
import { footNotes } from '../footNotes';
import { isBand, type Sf4Line, sf4Lines } from '../sf4Lines';
import { cloneSheetRow, parseRowRange, shiftRowNumbers, writeMerges, writeSheetCell } from './sheetXml';
import { templateRows } from './templateRows';

const yearsOfHighSchool: Record<number, string> = { 7: 'I', 8: 'II', 9: 'III', 10: 'IV' };

export function sf4GradeLabel(grade: number): string {
  // Grade 7 gives "Grade 7 (Year I)"; grade 11 has no entry and gives "Grade 11".
  const year = yearsOfHighSchool[grade];
  return `Grade ${grade}${year ? ` (Year ${year})` : ''}`;
}

const patternOf = (line: Sf4Line) => templateRows[isBand(line) ? 'band' : line.kind];

function fillRow(row: Element, line: Sf4Line): void {
  const [name, section, adviser] = sf4Names.map(({ column }) => column) as [string, string, string];
  if (isBand(line)) {
    writeSheetCell(row, name, line.texts.join(' - '));
    return;
  }
  const { grade, figures } = line;
  writeSheetCell(row, name, grade === undefined ? line.name : sf4GradeLabel(grade));
  if (line.kind === 'section') {
    writeSheetCell(row, section, figures.section);
    writeSheetCell(row, adviser, figures.adviser);
  }
  // A figure that is absent is written as the number 0, not left blank.
  for (const { column, figure, sex } of figureColumns) {
    writeSheetCell(row, column, Number(figure.of(figures)?.[sex] ?? 0));
  }
}

/**
 * Pinned to Manila time, so the printed moment doesn't depend on the time zone of the computer.
 */
const generatedAt = new Intl.DateTimeFormat('en-PH', {
  dateStyle: 'full',
  timeStyle: 'short',
  timeZone: 'Asia/Manila',
});

type Cells = [row: number, column: string, value: string | number | null | undefined][];

function headCells({ school, school_year, month }: Sf4Report): Cells {
  return [
    [3, 'H', school?.school_id && String(school.school_id)],
    [3, 'O', school?.region_name || paperSettings.regionName],
    [3, 'AD', school?.province_name || paperSettings.divisionName],
    [4, 'H', school?.school_name],
    [4, 'AD', school_year?.year_label],
    [4, 'AU', monthTitle(month)],
  ];
}

/**
 * Rows are counted from first, the sheet row at which the footer starts. The labels are written
 * here too because the footer rows are cloned cleared.
 */
function footerCells(report: Sf4Report, first: number): Cells {
  const { mortality, school, generated_at } = report;
  return [
    [first, 'B', 'Mortality (Death)'],
    [first, 'AC', 'Prepared and Submitted by:'],
    [first + 1, 'C', 'Previous Month/s'],
    [first + 1, 'D', mortality?.previous?.total ?? 0],
    [first + 1, 'G', 'For the Month'],
    [first + 1, 'I', mortality?.month?.total ?? 0],
    [first + 1, 'L', 'Cumulative as of End of Month'],
    [first + 1, 'S', mortality?.end?.total ?? 0],
    [first + 1, 'AC', signatoryName(school?.principal ?? school?.principal_name, '')],
    [first + 2, 'AC', '(Signature of School Head over Printed Name)'],
    [first + 2, 'AR', 'Generated through NIMBRA Tavrel'],
    [first + 3, 'A', footNotes(report).join('\n')],
    [first + 4, 'A', `Generated on: ${generated_at ? generatedAt.format(new Date(generated_at)) : ''}`],
  ];
}

const lettersOfLine = 250;

/** Merged cells don't grow with their text. */
function fitNotes(row: Element | undefined, notes: string[]): void {
  // Each note starts a line of its own, so they are rounded up one by one: notes of 300 and 100
  // characters take 2 + 1 lines, and the height becomes 12 * 3 + 3 = 39.
  const lines = notes.reduce((sum, { length }) => sum + Math.ceil(length / lettersOfLine), 0);
  if (lines > 0) row?.setAttribute('ht', String(12 * lines + 3));
}

/** Fills the template's worksheet with a report: a row for each of its lines, each looking like its pattern. */
export function fillSf4Template(sheet: Document, report: Sf4Report): void {
  const part = (name: string) => {
    const found = sheet.getElementsByTagName(name)[0];
    if (!found) throw new Error(`The template has no ${name}.`);
    return found;
  };
  // All three parts are looked up before the sheet is changed, so a template lacking one fails
  // here.
  const [data, merges, dimension] = [part('sheetData'), part('mergeCells'), part('dimension')];
  const patterns = new Map([...data.children].map((row) => [Number(row.getAttribute('r')), row]));
  // Works on clones, so one pattern can serve many lines. With clear set to false the texts of the
  // template stay, as the head needs.
  const copy = (pattern: number, number: number, clear = true) => {
    const row = patterns.get(pattern);
    if (!row) throw new Error(`The template has no row ${pattern}.`);
    return cloneSheetRow(row, number, clear);
  };

  const { headEnd, section, footer, end } = templateRows;
  const lines = sf4Lines(report);
  // With 10 lines the body takes rows 8 to 17 and the footer starts at row 18.
  const footerStart = section + lines.length;
  const rows = [
    ...Array.from({ length: headEnd }, (_, index) => copy(index + 1, index + 1, false)),
    ...lines.map((line, index) => {
      const row = copy(patternOf(line), section + index);
      fillRow(row, line);
      return row;
    }),
    ...Array.from({ length: end - footer + 1 }, (_, index) => copy(footer + index, footerStart + index)),
  ];
  // Cell lists use sheet rows counted from 1, while the array counts from 0.
  for (const [row, column, value] of [...headCells(report), ...footerCells(report, footerStart)]) {
    const place = rows[row - 1];
    if (place) writeSheetCell(place, column, value);
  }
  // Index footerStart + 2 is sheet row footerStart + 3, the row that footerCells gives the notes.
  fitNotes(rows[footerStart + 2], footNotes(report));
  data.replaceChildren(...rows);

  const known = [...merges.children].map((merge) => merge.getAttribute('ref') ?? '');
  // Picks the merges that lie wholly within the given template rows and moves them by the offset.
  // A band in row 12 made from pattern row 34 has offset -22, so A34:C34 becomes A12:C12.
  const ofRows = (from: number, to: number, offset = 0) =>
    known
      .filter((reference) => {
        const [first, last] = parseRowRange(reference);
        return first >= from && last <= to;
      })
      .map((reference) => shiftRowNumbers(reference, offset));
  writeMerges(merges, [
    ...ofRows(1, headEnd),
    ...lines.flatMap((line, index) => {
      const pattern = patternOf(line);
      return ofRows(pattern, pattern, section + index - pattern);
    }),
    ...ofRows(footer, end, footerStart - footer),
  ]);
  // The last row is the footer's start plus its length less one: 18 + 44 - 40 = 22 for 10 lines.
  dimension.setAttribute('ref', `A1:BB${footerStart + end - footer}`);
}
