/*
 * Offers PDF downloads for the record in view, depending on the form and the reader. The sf9b form
 * has a single blank-grades button; a senior sf9 card has a filled and a blank one; anything else
 * has none.
 */
import { Download } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { gradesLocked } from '../rules/cardGrades';
import { isSeniorCard } from '../rules/cardKind';
import { isReportCard } from './formDefinitions';
import type { CardExports } from './useCardExports';
import type { SchoolForms } from './useSchoolForms';

type Props = { page: SchoolForms; exports: CardExports };

/** The files that the shown report card can be had as. */
export function CardPdfButtons({ page: { form, isStudent, report }, exports }: Props) {
  const { saving } = exports;
  // Stays null while nothing is loaded and for a permanent record, which keeps the buttons below
  // from exporting the wrong kind of data.
  const data = report.data && isReportCard(report.data) ? report.data : null;
  if (form === 'sf9b') {
    const label = isStudent ? 'Download blank-grades PDF' : 'Blank grades PDF';
    const savingLabel = isStudent ? 'Preparing PDF…' : 'Preparing…';
    return (
      <Button
        icon={Download}
        disabled={!data || saving}
        onClick={() => data && void exports.downloadBlankSf9bPdf(data)}
      >
        {saving ? savingLabel : label}
      </Button>
    );
  }
  // The filled file is withheld just from a student whose grades are locked; staff get both
  // buttons even then.
  if (form !== 'sf9' || !data || !isSeniorCard(data)) return null;
  return (
    <>
      {!(isStudent && gradesLocked(data.grade_access)) && (
        <Button icon={Download} disabled={saving} onClick={() => void exports.downloadFilledSf9Pdf(data)}>
          {saving ? 'Preparing…' : 'Filled PDF'}
        </Button>
      )}
      <Button icon={Download} disabled={saving} onClick={() => void exports.downloadBlankSf9Pdf(data)}>
        Blank grades PDF
      </Button>
    </>
  );
}
