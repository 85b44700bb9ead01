/*
 * Defines the form's figures as data, together with the texts that explain them. An entry of
 * `sf4Figures` knows how to pick its numbers from a section, a grade or a total and how to word
 * their origin; `movement` makes three such entries for each kind of movement. `figureColumns`
 * spreads the entries over the sexes, and table head, rows and hover card all go by it. The
 * numbers are taken from the report as they are, and no sum or percentage is computed here.
 */
import type { SexTriple } from '../api';
import type { Sf4Figures } from './api';

/**
 * `figureColumns` pairs each entry with the workbook column at the same index, so this order and
 * that of every `columns` must change together.
 */
export const sexes = [
  { sex: 'male', letter: 'M', name: 'Male' },
  { sex: 'female', letter: 'F', name: 'Female' },
  { sex: 'total', letter: 'T', name: 'Total' },
] as const;

export type Sex = (typeof sexes)[number]['sex'];

/** A figure of School Form 4, which stands in three columns: for the boys, the girls and all learners. */
export type Sf4Figure = {
  /**
   * Where the figure stands within `Sf4Figures`. It is also the first half of each column's key,
   * so no two figures may share it.
   */
  path: string;
  /** The heading above the figure and its neighbours. */
  group: string;
  heading: string;
  label: string;
  unit?: '%';
  /** For numbers such as 1,451.81. */
  isWide?: boolean;
  /** Its columns in the workbook, in the order of `sexes`. */
  columns: readonly [string, string, string];
  /**
   * Gives undefined when the report lacks the figure, which is then shown as 0.
   */
  of: (row: Sf4Figures) => SexTriple | undefined;
  /** How it was reached; `isSum` for a row that sums up sections. */
  reason: (row: Sf4Figures, sex: Sex, isSum: boolean) => string;
};

const format = new Intl.NumberFormat('en-PH', { maximumFractionDigits: 2 });

/**
 * A missing number becomes 0, so a cell is not left blank. At most two decimals remain: 19.25
 * stays, 1451.806 becomes 1,451.81 and 20 gets no decimals.
 */
export const figureText = (value: number | undefined) => format.format(value || 0);

const textOf = (figures: SexTriple | undefined, sex: Sex) => figureText(figures?.[sex]);

/**
 * Just the total is split into its parts; one sex alone gets an empty text. The leading space lets
 * callers append it straight to a sentence, as in "SF2. Male 20 + female 0."
 */
function bothSexes(figures: SexTriple | undefined, sex: Sex): string {
  return sex === 'total' ? ` Male ${textOf(figures, 'male')} + female ${textOf(figures, 'female')}.` : '';
}

const attendance: Sf4Figure[] = [
  {
    path: 'registered',
    group: 'Registered Learners',
    heading: '(As of End of Month)',
    label: 'Registered learners',
    columns: ['J', 'K', 'M'],
    of: (row) => row.registered,
    reason: ({ registered }, sex, isSum) =>
      (isSum
        ? 'Sum of learners registered at month end across the included sections.'
        : 'Learners registered at the end of the selected month in this section’s SF2.') +
      bothSexes(registered, sex),
  },
  {
    path: 'attendance.daily_average',
    group: 'Attendance',
    heading: 'Daily Average',
    label: 'Attendance · daily average',
    isWide: true,
    columns: ['N', 'P', 'Q'],
    of: (row) => row.attendance?.daily_average,
    reason: (row, sex, isSum) =>
      (isSum
        ? 'Sum of the sections’ SF2 average daily attendance.'
        : 'Average daily attendance from the official SF2 sex summary.') +
      bothSexes(row.attendance?.daily_average, sex),
  },
  {
    path: 'attendance.percentage',
    group: 'Attendance',
    heading: 'Percentage for the Month',
    label: 'Attendance · percentage for the month',
    unit: '%',
    columns: ['R', 'S', 'T'],
    of: (row) => row.attendance?.percentage,
    // Spells out the division behind the reported percentage without doing it again: 19.25 ÷ 20 ×
    // 100 is 96.25, where the report may say 96.3. Without registered learners the 0% gets a
    // sentence of its own, as nothing can be divided by 0.
    reason: (row, sex) =>
      `Average daily attendance ${textOf(row.attendance?.daily_average, sex)} ÷ month-end registered learners ${textOf(row.registered, sex)} × 100` +
      (row.registered?.[sex] ? '' : '. No registered learners; reported as 0%.'),
  },
];

const periods = [
  {
    period: 'previous',
    heading: '(A) Cumulative as of Previous Month',
    label: 'through previous month',
    dates: 'from the school-year start through the previous month',
  },
  {
    period: 'month',
    heading: '(B) For the Month',
    label: 'this month',
    dates: 'dated within the selected month',
  },
  { period: 'end', heading: '(A+B) Cumulative as of End of Month', label: 'through end of month', dates: '' },
] as const;

type Columns = Sf4Figure['columns'];

function movement(
  kind: 'nlpa' | 'transferred_out' | 'transferred_in',
  group: string,
  label: string,
  words: string,
  columns: readonly [Columns, Columns, Columns],
): Sf4Figure[] {
  // The index ties a period to its three workbook columns, so `columns` must follow the order of
  // `periods`: the month of `nlpa` gets Z, AA and AB.
  return periods.map(({ period, dates, ...texts }, index) => ({
    path: `${kind}.${period}`,
    group,
    heading: texts.heading,
    label: `${label} · ${texts.label}`,
    columns: columns[index] as Columns,
    of: (row) => row[kind]?.[period],
    // The end of the month is told as the sum of the two other periods, with a missing one as 0:
    // previous 1 and no month give "1 + this month 0". The cell's own value is still the report's
    // `end`.
    reason: ({ [kind]: figures }, sex) =>
      period === 'end'
        ? `${words} through previous month ${textOf(figures?.previous, sex)} + this month ${textOf(figures?.month, sex)}.`
        : `${words} learner enrollment records ${dates}.${bothSexes(figures?.[period], sex)}`,
  }));
}

/** The figures in the order of their columns. The sheet, the explanations and the workbook are made from this list. */
export const sf4Figures: readonly Sf4Figure[] = [
  ...attendance,
  ...movement('nlpa', 'NLPA', 'NLPA', 'no longer participating', [
    ['U', 'W', 'Y'],
    ['Z', 'AA', 'AB'],
    ['AD', 'AE', 'AF'],
  ]),
  ...movement('transferred_out', 'Transferred Out', 'Transferred out', 'transferred out', [
    ['AG', 'AH', 'AI'],
    ['AK', 'AL', 'AM'],
    ['AN', 'AO', 'AQ'],
  ]),
  ...movement('transferred_in', 'Transferred In', 'Transferred in', 'transferred in', [
    ['AS', 'AT', 'AU'],
    ['AV', 'AW', 'AX'],
    ['AY', 'AZ', 'BA'],
  ]),
];

/** The columns before the figures: whose they are. */
export const sf4Names = [
  { heading: 'Grade / Year Level', column: 'A', width: 72 },
  { heading: 'Section', column: 'C', width: 86 },
  { heading: 'Name of Adviser', column: 'F', width: 130 },
] as const;

export const sf4Title = {
  title: "School Form 4 (SF4) Monthly Learner's Movement and Attendance",
  replaces: '(This replaces Form 3 & STS Form 4-Absenteeism and Dropout Profile)',
};

/** Every column of figures, from "Registered Learners, M" to "Transferred In, T". */
export const figureColumns = sf4Figures.flatMap((figure) =>
  sexes.map(({ sex, letter }, index) => ({
    key: `${figure.path} ${sex}`,
    figure,
    sex,
    letter,
    column: figure.columns[index] ?? '',
  })),
);
