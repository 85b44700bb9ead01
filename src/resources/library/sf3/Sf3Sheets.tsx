import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { PaperPreview } from '@/papers/PaperPreview';
import { useSheetParts } from '@/papers/useSheetParts';
import type { Sf3Report } from '../api';
import { Sf3Sheet, sheetWidth } from './Sf3Sheet';
import { sheetsOf } from './sheets';

/** The whole form, each of its sheets with head and number. */
export function Sf3Sheets({ data }: { data: Sf3Report }) {
  const { sheets: measured, parts } = useSheetParts(data.students);
  const sheets = sheetsOf(data, parts);
  const isPhone = useMediaQuery('phone');
  return (
    <div ref={measured}>
      {/* A whole sheet on a phone is a stamp. */}
      <PaperPreview paperWidth={sheetWidth} fitWidth zoomable={isPhone} startZoom={2.5}>
        {sheets.map((sheet, index) => (
          <Sf3Sheet
            key={`${sheet.firstTitle} ${sheet.learners[0]?.id}`}
            data={data}
            sheet={sheet}
            page={index + 1}
            pages={sheets.length}
          />
        ))}
      </PaperPreview>
    </div>
  );
}
