import { Download } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import type { CardExports } from './useCardExports';
import type { SchoolForms } from './useSchoolForms';

type Props = { page: SchoolForms; exports: CardExports };

/** One file with the blank report cards of the whole section, whatever the search shows. */
export function SectionCardsButton({ page: { section, learners }, exports }: Props) {
  return (
    <Button
      icon={Download}
      disabled={!section || learners.length === 0 || exports.saving}
      onClick={() => section && void exports.downloadSectionBlankSf9bPdf(section, learners)}
    >
      {exports.saving ? 'Preparing…' : `Download all blank SF9 (${learners.length})`}
    </Button>
  );
}
