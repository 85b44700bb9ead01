import { PaperPreview } from '@/papers/PaperPreview';
import { PaperSheet } from '@/papers/PaperSheet';
import { splitRows } from '@/papers/rowsPerSheet';
import { useSheetParts } from '@/papers/useSheetParts';
import type { Sf2Report } from '../api';
import { GridSheet } from './GridSheet';
import { learnerGroups } from './learnerGroups';
import { SummarySheet } from './SummarySheet';
import type { SheetProps } from './sheetActions';
import './Sf2Sheets.css';

const width = 1120;
type Props = SheetProps & {
  report: Sf2Report;
  /** The sheet is too small to be worked on: it only shows how it will be printed. */
  isPicture: boolean;
};

/** The official form, as it is shown, printed and downloaded: the class on as many sheets as it needs, then the summary. */
export function Sf2Sheets({ report, isPicture, ...actions }: Props) {
  const { students } = report;
  const { sheets, parts } = useSheetParts(students);
  const ordered = learnerGroups(students).flatMap(({ learners }) => learners);
  const lists = splitRows(ordered, parts);
  const pages = lists.length + 1;
  return (
    <div className="sf2-sheets" ref={sheets} inert={isPicture}>
      <PaperPreview className="sf2-document" paperWidth={width} fitWidth>
        {lists.map((listed, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a sheet is its place
          <PaperSheet key={index} paper="legal" landscape width={width} className="sf2-sheet">
            <GridSheet report={report} listed={listed} page={index + 1} pages={pages} {...actions} />
          </PaperSheet>
        ))}
        <PaperSheet paper="legal" landscape width={width} className="sf2-sheet">
          <SummarySheet report={report} terms={actions.terms} pages={pages} />
        </PaperSheet>
      </PaperPreview>
    </div>
  );
}
