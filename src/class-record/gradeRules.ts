/** A grade as the server sends it or a field holds it. */
export type GradeValue = number | string | null | undefined;

export const passingGrade = 75;

const bands = [
  { above: 98, name: 'grade-band-99-100', label: '99–100' },
  { above: 94, name: 'grade-band-95-98', label: '95–98' },
  { above: 89, name: 'grade-band-90-94', label: '90–94' },
  { above: -Infinity, name: 'grade-band-75-89', label: `${passingGrade}–89` },
];
const failing = { name: 'grade-band-failing', label: `Below ${passingGrade} · Failing` };

const descriptors = [
  { from: 90, text: 'Advancing (Namumukod-tangi)' },
  { from: 80, text: 'Benchmarking (Napamamalas)' },
  { from: passingGrade, text: 'Connecting (Natutungo)' },
  { from: 65, text: 'Developing (Napauunlad)' },
  { from: -Infinity, text: 'Emerging (Nagsisimula)' },
];

/** The number in a grade or score, if there is one. */
export function numberIn(value: GradeValue): number | undefined {
  const number = String(value ?? '').trim() ? Number(value) : Number.NaN;
  return Number.isFinite(number) ? number : undefined;
}

/** False also while there is no grade. */
export function isFailingGrade(value: GradeValue): boolean {
  const grade = numberIn(value);
  return grade !== undefined && grade < passingGrade;
}

function bandOf(value: GradeValue) {
  const grade = numberIn(value);
  if (grade === undefined) return undefined;
  return isFailingGrade(grade) ? failing : bands.find((band) => grade > band.above);
}

/** The class that colours a grade, on the screen and in print. */
export function gradeBandClass(grade: GradeValue): string {
  return bandOf(grade)?.name ?? '';
}

export function gradeBandLabel(grade: GradeValue): string {
  return bandOf(grade)?.label ?? '';
}

export function gradeDescriptor(value: GradeValue): string {
  const grade = numberIn(value);
  return grade === undefined ? '' : (descriptors.find(({ from }) => grade >= from)?.text ?? '');
}
