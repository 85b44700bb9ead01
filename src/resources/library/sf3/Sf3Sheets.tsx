import { PaperPreview } from '@/papers/PaperPreview';
import { useSheetParts } from '@/papers/useSheetParts';
import type { Sf3Report } from '../api';
import { Sf3Sheet, sheetWidth } from './Sf3Sheet';
import { sheetsOf } from './sheets';

/** The whole form, each of its sheets with head and number. */
export function Sf3Sheets({ data }: { data: Sf3Report }) {
  const { sheets: measured, parts } = useSheetParts(data.students);
  const sheets = sheetsOf(data, parts);
  return (
    <div ref={measured}>
      <PaperPreview paperWidth={sheetWidth} fitWidth>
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
