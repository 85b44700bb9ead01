/*
 * Lays out a report as an A3 landscape sheet: letterhead, school details, table, mortality and
 * notes. `sf4Lines` turns the report into one ordered list, from which come the rows, the cell
 * that Tab enters and the lookup behind the hover card. A pointed cell goes back through `cardOf`
 * to its line and column, and `explainSf4Cell` words the card just as it words the cell's label.
 */
import { monthTitle } from '@/app/dates/calendarDates';
import { officialLetterhead } from '@/papers/letterhead';
import { orDash } from '@/papers/orDash';
import { PaperSheet } from '@/papers/PaperSheet';
import { paperSettings } from '@/papers/paperSettings';
import { DocumentTitle, MetaTable, Signature } from '@/papers/pieces';
import { HoverGuide } from '../kit/HoverGuide';
import { moveByKey } from '../kit/moveByKey';
import type { Sf4Report } from './api';
import { CellCard } from './CellCard';
import { explainSf4Cell } from './explainSf4Cell';
import { figureColumns, sf4Names, sf4Title } from './figures';
import { footNotes } from './footNotes';
import { Sf4Row } from './Sf4Row';
import { Sf4TableHead } from './Sf4TableHead';
import { type FigureLine, isBand, type Sf4Line, sf4Lines } from './sf4Lines';
import './Sf4Sheet.css';

export const sf4PaperWidth = 1600;
/** As many as a page holds below the letterhead. */
const linesOfPage = 32;
/**
 * Three name columns and twelve figures of three columns each, 39 in all. A band spans the whole
 * width with it.
 */
const columnCount = sf4Names.length + figureColumns.length;

/** What the guide says of a cell. */
function cardOf(cell: HTMLTableCellElement, lines: readonly Sf4Line[]) {
  // Goes from the page back to the data: the row carries the key of its line and the cell that of
  // its column. The first match wins, so two lines with one key would show the card of the former.
  const line = lines.find(({ key }) => key === cell.closest('tr')?.dataset.line);
  const column = figureColumns.find(({ key }) => key === cell.dataset.figure);
  // A name cell has no `data-figure` and a band's row no `data-line`, so neither gets a card. The
  // check for a band also narrows the type, as a band has no figures to explain.
  if (!line || isBand(line) || !column) return null;
  return <CellCard cell={cell} {...explainSf4Cell(line, column.figure, column.sex)} />;
}

/** The official form, as it is shown, printed and downloaded. */
export function Sf4Sheet({ report }: { report: Sf4Report }) {
  const { school, school_year, month, mortality } = report;
  const lines = sf4Lines(report);
  // There is one even without section rows, as the totals are listed regardless. The rows are
  // compared with it by identity, which works because both come from the same `lines`.
  const first = lines.find((line): line is FigureLine => !isBand(line));
  // Reaches the table head from 33 lines up. Two grades of two sections each, with their
  // summaries, make 14 lines and go without it.
  const whose = `${orDash(school?.school_name)} · SF4 · ${monthTitle(month)}`;
  return (
    <PaperSheet paper="a3" landscape margin={8} width={sf4PaperWidth} className="sf4-sheet">
      {officialLetterhead(school?.school_name ?? undefined)}
      <DocumentTitle title={sf4Title.title} subtitle={sf4Title.replaces} />
      <MetaTable
        rows={[
          [
            ['School ID', orDash(school?.school_id)],
            ['Region', school?.region_name || paperSettings.regionName],
            ['Division', school?.province_name || paperSettings.divisionName],
          ],
          [
            ['School Name', orDash(school?.school_name)],
            ['School Year', orDash(school_year?.year_label)],
            ['Report for the Month of', monthTitle(month)],
          ],
        ]}
      />
      <HoverGuide columns="figure" card={(cell) => cardOf(cell, lines)}>
        <table className="records sf4-table" onKeyDown={moveByKey}>
          <Sf4TableHead whose={lines.length > linesOfPage ? whose : undefined} />
          <tbody>
            {lines.map((line) =>
              isBand(line) ? (
                <tr key={line.key} className={`group sf4-table__${line.kind}`}>
                  <th scope="rowgroup" colSpan={columnCount}>
                    {line.texts.join(' · ')}
                  </th>
                </tr>
              ) : (
                <Sf4Row key={line.key} line={line} isEntry={line === first} />
              ),
            )}
          </tbody>
        </table>
      </HoverGuide>
      <footer className="sf4-footer">
        <div>
          <strong>Mortality (Death)</strong>
          <p>Previous Month/s: {mortality?.previous?.total ?? 0}</p>
          <p>For the Month: {mortality?.month?.total ?? 0}</p>
          <p>Cumulative: {mortality?.end?.total ?? 0}</p>
        </div>
        <div className="sf4-footer__notes">
          {footNotes(report).map((note) => (
            <p key={note}>{note}</p>
          ))}
        </div>
        <Signature
          label="Prepared and Submitted by:"
          name={school?.principal ?? school?.principal_name}
          fallback="School Principal"
          position="School Head"
        />
      </footer>
    </PaperSheet>
  );
}
