/*
 * Offers the export of all class programs on the page as PDF or images; both buttons pass their
 * format to `page.exportPrograms` and are disabled together while an export runs.
 */
import { FileDown, ImageDown } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import type { ClassProgramState } from './useClassProgram';

/** For several class programs at once; a single one has its buttons on its sheet. */
export function ExportAllButtons({ page, what }: { page: ClassProgramState; what: string }) {
  if (page.view !== 'class' || page.sheets.length < 2) return null;
  // `as const` keeps the formats as the literal types 'pdf' and 'image'; otherwise they would
  // widen to plain strings.
  const buttons = [
    { format: 'pdf', icon: FileDown, text: 'All PDF', title: `Download ${what} as A1 PDF` },
    { format: 'image', icon: ImageDown, text: 'All images', title: `Download ${what} as A1 images` },
  ] as const;
  return buttons.map(({ format, icon, text, title }) => (
    <Button
      key={format}
      icon={icon}
      aria-label={title}
      title={title}
      disabled={page.exporting}
      onClick={() => page.exportPrograms(format)}
    >
      {text}
    </Button>
  ));
}
