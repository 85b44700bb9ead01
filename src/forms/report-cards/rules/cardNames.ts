/*
 * Turns a section and its adviser into the wording of the cards, and a free text into a PDF file
 * name.
 */
import { namePartsIn } from '@/app/personNames';
import { type Signatory, signatoryName } from '@/papers/signatoryName';
import type { ReportSection } from '../api';

const romanGrades: Record<number, string> = { 11: 'XI', 12: 'XII' };

export const gradeAndSection = ({ grade_name, section_name }: ReportSection) =>
  [grade_name, section_name].filter(Boolean).join(' — ');

/** XII for Grade 12 */
export function shortGrade({ grade_level, grade_name }: ReportSection): string {
  // Only 11 and 12 have a numeral; another grade keeps its name without the word Grade, so Grade 7
  // gives 7.
  return romanGrades[Number(grade_level)] ?? (grade_name ?? '').replace(/Grade\s*/, '');
}

/** As the `Signature` of a paper takes it. */
export const adviserOf = (section: ReportSection): Signatory =>
  namePartsIn(section, 'adviser') ?? section.adviser_name;

export const adviserSignatureName = (section: ReportSection) =>
  signatoryName(adviserOf(section), 'Class Adviser');

function pdfFileName(text: string, fallback: string): string {
  // Each run of other characters becomes one hyphen: SF9-Año 1 gives sf9-a-o-1. A text such as ?!
  // leaves nothing, hence the second fallback below.
  const stem = (text || fallback)
    .trim()
    .replace(/[^a-zA-Z0-9._-]+/g, '-')
    .replace(/^-+|-+$/g, '')
    .toLowerCase();
  return `${stem || fallback}.pdf`;
}

export const sf9PdfFileName = (text = '') => pdfFileName(text, 'sf9-report-card');
export const sf9bPdfFileName = (text = '') => pdfFileName(text, 'sf9b-report-card');
