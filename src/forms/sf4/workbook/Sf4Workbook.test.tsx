/*
 * Fills the real template with the test report, unzips the result and reads the sheet's XML as a
 * document. `sheetOf` gives access to cells by their place, and `expectSound` checks the structure
 * that any filled sheet must have. The tests look at the rows and single values, at the notes with
 * their row height, and at a template from which some cells were taken out.
 */
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { beforeAll, expect, test } from 'vitest';
import templateUrl from '../../../../public/templates/sf4-template.xlsx?url';
import { testSf4Report } from '../testReport';
import { sf4FileName, sf4WorkbookOf } from './Sf4Workbook';
import { columnNumber, columnOf, parseRowRange } from './sheetXml';

/**
 * The path within the zipped workbook, used both to read the sheet and to put a changed one back.
 */
const sheetPath = 'xl/worksheets/sheet1.xml';
let template: Uint8Array;
beforeAll(async () => {
  template = new Uint8Array(await (await fetch(templateUrl)).arrayBuffer());
});

/**
 * An absent sheet yields an empty document rather than an error, so it shows up as failed
 * expectations.
 */
async function sheetOf(file: Blob) {
  const files = unzipSync(new Uint8Array(await file.arrayBuffer()));
  const xml = strFromU8(files[sheetPath] ?? new Uint8Array());
  const sheet = new DOMParser().parseFromString(xml, 'application/xml');
  const cells = new Map([...sheet.querySelectorAll('c')].map((cell) => [cell.getAttribute('r'), cell]));
  return { sheet, text: (place: string) => cells.get(place)?.textContent };
}

/**
 * Checks rows, cells and merges together, because rows that are added or moved must take all three
 * along.
 */
function expectSound(sheet: Document) {
  const rows = [...sheet.querySelectorAll('row')];
  // Row numbers must run from 1 without a gap or a repetition.
  expect(rows.map((row) => Number(row.getAttribute('r')))).toEqual(rows.map((_, index) => index + 1));
  for (const row of rows) {
    const places = [...row.children].map((cell) => cell.getAttribute('r') ?? '');
    const columns = places.map((place) => columnNumber(columnOf(place)));
    // Columns are compared as numbers, since AA comes after Z but before B as text. The set drops
    // repetitions, so two cells in one place fail as well as a wrong order.
    expect(columns).toEqual([...new Set(columns)].sort((one, other) => one - other));
    expect(places.every((place) => parseRowRange(place)[0] === Number(row.getAttribute('r')))).toBe(true);
  }
  // Holds each place covered by a merge, as "row column". A second merge that reaches the same
  // place fails, with its range as the message.
  const taken = new Set<string>();
  const merges = [...sheet.querySelectorAll('mergeCell')].map((merge) => merge.getAttribute('ref') ?? '');
  for (const merge of merges) {
    // A range without a colon has one column, so `to` falls back to `from`.
    const [from = 0, to = from] = merge.split(':').map((place) => columnNumber(columnOf(place)));
    const [first, last] = parseRowRange(merge);
    for (let row = first; row <= last; row++) {
      for (let column = from; column <= to; column++) {
        expect(taken.has(`${row} ${column}`), merge).toBe(false);
        taken.add(`${row} ${column}`);
      }
    }
  }
  expect(sheet.querySelector('mergeCells')?.getAttribute('count')).toBe(String(merges.length));
}

test('the workbook has the rows of the form in order, with no two merged cells in one place', async () => {
  const { sheet, text } = await sheetOf(await sf4WorkbookOf(testSf4Report, template));
  expectSound(sheet);
  // The 14 lines of the report, from A8 down to A21.
  const names = Array.from({ length: 14 }, (_, index) => text(`A${index + 8}`));
  expect(names).toEqual([
    'GRADE 7 - JUNIOR HIGH SCHOOL',
    'Grade 7 (Year I)',
    'Grade 7 (Year I)',
    'GRADE 8 - JUNIOR HIGH SCHOOL',
    'Grade 8 (Year II)',
    'Grade 8 (Year II)',
    'SUMMARY BY LEVEL',
    'JUNIOR HIGH SCHOOL',
    'Grade 7 (Year I)',
    'Grade 8 (Year II)',
    'JHS TOTAL',
    'SENIOR HIGH SCHOOL',
    'SHS TOTAL',
    'OVERALL TOTAL',
  ]);
  // Samples the parts of the sheet: the school's details, the first sections, then J20 as the
  // senior high school's 0 boys and M21 as all 156 learners.
  expect(['H3', 'AD3', 'AU4', 'C10', 'N9', 'R9', 'AY9', 'J20', 'M21', 'S23', 'AC23'].map(text)).toEqual([
    ...['300412', 'Corvana Esterin', 'October 2026', 'Mabini & Luna', '19.5', '95.5', '1', '0', '156', '1'],
    'MARIA CLARA S. REYES',
  ]);
  expect(sheet.querySelector('dimension')?.getAttribute('ref')).toBe('A1:BB26');
  expect(sf4FileName(testSf4Report)).toBe('SF4_2026-10_Hill-View-High-School-Annex-.xlsx');
});

test('the workbook says what the paper says of its figures, in a row that has room for it', async () => {
  // Gives the sections 1 to 4 days, so that the note must list them one by one. The last, Mabini &
  // Luna of Grade 7, ends it with "(4)".
  const rows = testSf4Report.rows.map((row, at) => ({ ...row, days_left_out: at + 1 }));
  const report = { ...testSf4Report, rows, generated_at: '2026-10-12T09:05:00+08:00' };
  const { sheet, text } = await sheetOf(await sf4WorkbookOf(report, template));
  // The report was made on October 12, within its month, so the date comes first and the days
  // follow on a new line of the same cell.
  expect(text('A25')).toMatch(/^Figures up to October 12, 2026\.\nClass days without .* Luna \(4\)\.$/);
  expect(Number(sheet.querySelector('row[r="25"]')?.getAttribute('ht'))).toBeGreaterThan(24);
});

test('a cell that the template lacks gets its place among the others', async () => {
  const files = unzipSync(template);
  const xml = strFromU8(files[sheetPath] ?? new Uint8Array());
  // Takes out just empty cells, those written as a single closed tag. Filling the sheet must then
  // put new ones in the right order of columns.
  const missing = xml.replace(/<c r="(K8|AC41|H3)"[^>]*\/>/g, '');
  const file = await sf4WorkbookOf(testSf4Report, zipSync({ ...files, [sheetPath]: strToU8(missing) }));
  expectSound((await sheetOf(file)).sheet);
});
