import { plainText } from '../../../src/app/textSearch.ts';
import { readDate, readLrn, readName, readSex, textOf } from './learnerRow.ts';
import type { Cell, Sheet } from './workbook.ts';

/** School Form 1, the register of a class. Years and regions differ in where things stand, so their labels are looked for. */
export type Register = {
  sheet: string;
  schoolId: string;
  /** Its two numbers: 2026-2027. */
  schoolYear: string;
  grade: number | null;
  section: string;
  trackAndStrand: string;
  rows: RegisterRow[];
};

export type RegisterRow = {
  /** As the spreadsheet counts. */
  row: number;
  isHidden: boolean;
  /** Below the totals stand a legend and who signs, and at times learners that someone has added or listed once more. */
  isBelowTotals: boolean;
  /** As the form has it. */
  name: string;
  lrn: Cell;
  nameCells: Cell[];
  sex: Cell;
  birthdate: Cell;
  remarks: Cell;
};

const headLabels = [
  ...['schoolid', 'region', 'division', 'district', 'schoolname', 'schoolyear', 'gradelevel', 'section'],
  ...['semester', 'track', 'strand', 'trackandstrand', 'course', 'specialization'],
];
/** "School I.D." is "School ID". */
const labelOf = (text: string) => plainText(text).replaceAll(' ', '');

/** The columns of the table by the words with which their headings begin. */
const columns = {
  lrn: ['lrn', 'learner reference number'],
  name: ['name', 'learner s name', 'learners name'],
  sex: ['sex'],
  birthdate: ['birth date', 'birthdate', 'date of birth'],
  remarks: ['remarks', 'remark'],
};
type Column = keyof typeof columns;
/** `afterName` is the next column with a heading: some forms have a column for each part of the name. */
type Columns = Record<Column, number> & { afterName: number };

const begins = (text: string, words: string) => text === words || text.startsWith(`${words} `);

function columnsIn(row: readonly Cell[]): Columns | null {
  const headings = row.map((cell) => plainText(textOf(cell)));
  const placeOf = (column: Column) =>
    headings.findIndex((heading) => columns[column].some((words) => begins(heading, words)));
  const [lrn, name, sex, birthdate, remarks] = (['lrn', 'name', 'sex', 'birthdate', 'remarks'] as const).map(
    placeOf,
  ) as [number, number, number, number, number];
  if (lrn < 0 || name < 0 || sex < 0 || birthdate < 0) return null;
  const next = headings.findIndex((heading, at) => at > name && heading !== '');
  return { lrn, name, sex, birthdate, remarks, afterName: next < 0 ? name + 1 : next };
}

/** What stands beside a label, or in one cell with it, as in "School ID: 399101". */
function besideLabel(rows: readonly Cell[][], label: string): string {
  for (const row of rows) {
    for (const [at, cell] of row.entries()) {
      const [own = '', ...rest] = textOf(cell).split(':');
      if (labelOf(own) !== label) continue;
      const within = rest.join(':').trim();
      if (within) return within;
      const next =
        row
          .slice(at + 1)
          .map(textOf)
          .find(Boolean) ?? '';
      if (next && !headLabels.includes(labelOf(next))) return next;
    }
  }
  return '';
}

/** "2026 - 2027" and "SY 2026-27" are one year. */
export function yearNumbers(text: string): string {
  const [, first = '', second = ''] = /(\d{4})\D+(\d{2,4})/.exec(text) ?? [];
  return first && `${first}-${first.slice(0, 4 - second.length)}${second}`;
}

/** "GRADE 7 - SAMPAGUITA" is Sampaguita. */
export const withoutGrade = (section: string) => section.replace(/^(grade\s*)?\d+[^\p{L}\p{N}]+(?=.)/iu, '');

/** The registers in a workbook; its other sheets have no such table. */
export const registersIn = (sheets: readonly Sheet[]): Register[] =>
  sheets.flatMap((sheet) => {
    const start = sheet.rows.findIndex(columnsIn);
    if (start < 0) return [];
    const head = sheet.rows.slice(0, start);
    const beside = (label: string) => besideLabel(head, label);
    const grade = /\d+/.exec(beside('gradelevel'))?.[0];
    return {
      sheet: sheet.name,
      schoolId: beside('schoolid'),
      schoolYear: yearNumbers(beside('schoolyear')),
      grade: grade ? Number(grade) : null,
      section: withoutGrade(beside('section')),
      trackAndStrand: ['trackandstrand', 'track', 'strand'].map(beside).filter(Boolean).join(' '),
      rows: rowsOf(sheet),
    };
  });

const lastRowWith = (rows: readonly Cell[][], has: (cell: Cell) => boolean) =>
  rows.findLastIndex((row) => row.some(has));
const isTotalOfAll = (cell: Cell) => /^\W*(total )?combined\b/i.test(textOf(cell));
const isTotal = (cell: Cell) => /^[\W\d]*(grand )?total\b/i.test(textOf(cell));
const isLrn = (cell: Cell) => /^\d{12}$/.test(readLrn(cell));

/** Headings are repeated on each page, and totals may be. */
function rowsOf({ rows, hidden }: Sheet): RegisterRow[] {
  const found: RegisterRow[] = [];
  const listed = new Set<string>();
  let places: Columns | null = null;
  const totalOfAll = lastRowWith(rows, isTotalOfAll);
  const end = totalOfAll < 0 ? Math.max(lastRowWith(rows, isTotal), lastRowWith(rows, isLrn)) : totalOfAll;
  for (const [at, row] of rows.entries()) {
    const heading = columnsIn(row);
    if (heading) places = heading;
    if (heading || !places) continue;
    const { lrn, name, sex, birthdate, remarks, afterName } = places;
    const nameCells = row.slice(name, afterName);
    const learner: RegisterRow = {
      row: at + 1,
      isHidden: hidden.includes(at),
      isBelowTotals: totalOfAll >= 0 && at > totalOfAll,
      name: nameCells.map(textOf).filter(Boolean).join(', '),
      lrn: row[lrn] ?? null,
      nameCells,
      sex: row[sex] ?? null,
      birthdate: row[birthdate] ?? null,
      remarks: row[remarks] ?? null,
    };
    const isListed = learner.isBelowTotals
      ? isLrn(learner.lrn) && !listed.has(readLrn(learner.lrn))
      : isLearner(learner, at < end && !isOfPageHead(row));
    if (!isListed) continue;
    found.push(learner);
    listed.add(readLrn(learner.lrn));
  }
  return found;
}

/**
 * A total has a number and a text at most. Within the table, whoever has only a name yet is a learner too, and "LATE
 * ENROLLEES" isn't a name.
 */
function isLearner({ name, nameCells, lrn, sex, birthdate }: RegisterRow, isWithinTable: boolean): boolean {
  if (/\b(total|(sur)?names?)\b/i.test(name)) return false;
  const number = readLrn(lrn);
  if (/^\d{11,}$/.test(number)) return true;
  const told = [readName(nameCells), readSex(sex), readDate(birthdate)].filter(Boolean);
  const isBegun = isWithinTable && (told.length > 0 || /\d{5}/.test(number));
  return /\p{L}/u.test(name) && (told.length >= 2 || isBegun);
}

/** Forms 137 and 138 are papers that a learner may still have to bring. */
const isOfPageHead = (row: readonly Cell[]) =>
  row.some((cell) => {
    const text = textOf(cell);
    return /\bform \d\b/i.test(text) || headLabels.includes(labelOf(text.split(':')[0] ?? ''));
  });
