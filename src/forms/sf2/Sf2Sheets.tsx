import { useEffect, useRef, useState } from 'react';
import { PaperPreview } from '@/papers/PaperPreview';
import { PaperSheet } from '@/papers/PaperSheet';
import type { Sf2Report } from '../api';
import { measureSheet } from '../kit/measureSheet';
import { pageCuts } from '../kit/pageCuts';
import { GridSheet } from './GridSheet';
import { SummarySheet } from './SummarySheet';
import type { SheetProps } from './sheetActions';
import './Sf2Sheets.css';

const width = 1120;
/** Of a long bond page within its margins. */
const pageHeight = Math.floor((width * 205.9) / 320.2);

/** A copy outside of the preview looks as it does on paper, where the rows are lower than those to press on. */
function measureOnPaper(sheet: HTMLElement) {
  const copy = sheet.cloneNode(true) as HTMLElement;
  copy.classList.add('sf2-measured');
  document.body.append(copy);
  const measured = measureSheet(copy, 1);
  copy.remove();
  return measured;
}

/** On how many pages the sheets are printed: a large class runs on to a further one. */
function usePageCount() {
  const sheets = useRef<HTMLDivElement>(null);
  const [pages, setPages] = useState(2);
  useEffect(() => {
    const grid = sheets.current?.querySelector<HTMLElement>('.sf2-sheet');
    if (!grid) return;
    const observer = new ResizeObserver(() => {
      const { height, rowBottoms, tables } = measureOnPaper(grid);
      // A sheet that just fills its page may measure a pixel more.
      setPages(pageCuts(height - 2, pageHeight, rowBottoms, tables).length + 1);
    });
    observer.observe(grid);
    return () => observer.disconnect();
  }, []);
  return { sheets, pages };
}

type Props = SheetProps & {
  report: Sf2Report;
  /** The sheet is too small to be worked on: it only shows how it will be printed. */
  isPicture: boolean;
};

/** The official form, as it is shown, printed and downloaded. */
export function Sf2Sheets({ report, isPicture, ...actions }: Props) {
  const { sheets, pages } = usePageCount();
  return (
    <div className="sf2-sheets" ref={sheets} inert={isPicture}>
      <PaperPreview className="sf2-document" paperWidth={width} fitWidth>
        <PaperSheet paper="legal" landscape width={width} className="sf2-sheet">
          <GridSheet report={report} pages={pages} {...actions} />
        </PaperSheet>
        <PaperSheet paper="legal" landscape width={width} className="sf2-sheet">
          <SummarySheet report={report} pages={pages} />
        </PaperSheet>
      </PaperPreview>
    </div>
  );
}
