/*
 * Builds School Form 1 workbooks in memory for tests. sheetOfForm lays out one register from a few
 * given fields and fills the other cells with fixed values; workbookOf then packs such sheets into
 * bytes, the form in which readWorkbook takes them.
 */
import * as spreadsheet from '@e965/xlsx';

type Value = string | number | Date | null;
export type FormLearner = {
  lrn: Value;
  name: string;
  sex?: string;
  born?: Value;
  remarks?: string;
};
type Form = {
  school?: Value;
  year?: string;
  grade?: Value;
  section: string;
  track?: string;
  strand?: string;
};

/** A day as a spreadsheet program has it: a number that looks like a date. */
const day = (iso: string) => ({ t: 'n', v: Date.parse(iso) / 86_400_000 + 25_569, z: 'mm/dd/yyyy' });

/**
 * Two rows, as the address and the parents have headings of their own below. The nulls keep each
 * heading over the column that rowOf fills.
 */
const heading = [
  [
    'LRN',
    'NAME\n(Last Name, First Name, Middle Name)',
    null,
    'Sex\n(M/F)',
    'BIRTH DATE\n(mm/dd/yyyy)',
    'AGE as of 1st Friday June',
    'ADDRESS',
    null,
    'PARENTS',
    'GUARDIAN (if not Parent)',
    'REMARKS',
  ],
  [null, null, null, null, null, null, 'House #/ Street', 'Barangay', "Father's Name", 'Name'],
];

/** School Form 1 as a school has it, with boys, girls and totals, and the heading of its other pages. */
export function sheetOfForm(form: Form, learners: FormLearner[]) {
  const { school = 399101, year = '2026 - 2027', grade = 'Grade 7 (Year I)', section, track, strand } = form;
  const rowOf = ({ lrn, name, sex = 'M', born = '2013-08-15', remarks = '' }: FormLearner) => {
    // Only a text that starts like 2013- becomes a date cell. Other texts, numbers and dates go in
    // as given, and so does null, since the default stands in for undefined alone.
    const birthdate = typeof born === 'string' && /^\d{4}-/.test(born) ? day(born) : born;
    return [lrn, name, null, sex, birthdate, 12, 'Purok 2', 'San Isidro', 'Cruz, Pedro', null, remarks];
  };
  // The halves go by place in the list, not by sex: of five learners, the first three come before
  // the male total.
  const half = Math.ceil(learners.length / 2);
  const rows = [
    ['School Form 1 (SF 1) School Register'],
    ['School I.D.:', null, school, 'Region', 'Davrin', 'Division', 'Corvana'],
    [
      'School Name',
      null,
      'Nimbra National High School',
      'School Year',
      year,
      'Grade Level',
      grade,
      'Section',
      section,
    ],
    ['Track', track ?? null, 'Strand', strand ?? null],
    ...heading,
    ...learners.slice(0, half).map(rowOf),
    [half, '<=== TOTAL MALE'],
    ...heading,
    ...learners.slice(half).map(rowOf),
    [learners.length - half, '<=== TOTAL FEMALE'],
    [learners.length, '<=== COMBINED'],
    ...heading,
    ['Transferred Out', 'T/O', 'Name of School, Effectivity Date', 'M', null, 'LE', 'Reason'],
    ['BoSY Date:', 'REYES, MARIA LOURDES', null, 'F', day('2026-06-20')],
  ];
  const sheet = spreadsheet.utils.aoa_to_sheet(rows);
  // Counted from 0, this is B5 to C6, the name heading of the first page. It moves if a row is
  // added above.
  sheet['!merges'] = [{ s: { r: 4, c: 1 }, e: { r: 5, c: 2 } }];
  return sheet;
}

export function workbookOf(
  sheets: Record<string, spreadsheet.WorkSheet>,
  bookType: 'xlsx' | 'biff8' = 'xlsx',
): Uint8Array<ArrayBuffer> {
  const book = spreadsheet.utils.book_new();
  for (const [name, sheet] of Object.entries(sheets)) spreadsheet.utils.book_append_sheet(book, sheet, name);
  return new Uint8Array(spreadsheet.write(book, { type: 'buffer', bookType }));
}
