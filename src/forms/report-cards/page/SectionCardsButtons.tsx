/*
 * Offers the PDF downloads for a whole section, built from the full learner list of the page state
 * and run by the shared exports; sf9b alone gets the second button, for blank cards.
 */
import { Download } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import type { CardExports } from './useCardExports';
import type { SchoolForms } from './useSchoolForms';

type Props = { page: SchoolForms; exports: CardExports };

/** One file with the report cards of the whole section, whatever the search shows. */
export function SectionCardsButtons({ page: { form, section, learners }, exports }: Props) {
  // Past this line the form is sf9 or sf9b, the two that downloadSectionPdf takes.
  if (!section || form === 'sf10') return null;
  // One flag for both buttons, as a running export blocks them alike.
  const disabled = learners.length === 0 || exports.saving;
  return (
    <>
      <Button
        icon={Download}
        disabled={disabled}
        onClick={() => void exports.downloadSectionPdf(form, section, learners)}
      >
        {exports.saving ? 'Preparing…' : `Download all SF9 (${learners.length})`}
      </Button>
      {form === 'sf9b' && (
        <Button
          icon={Download}
          disabled={disabled}
          onClick={() => void exports.downloadSectionBlankSf9bPdf(section, learners)}
        >
          {exports.saving ? 'Preparing…' : `Download all blank SF9 (${learners.length})`}
        </Button>
      )}
    </>
  );
}
