/*
 * Draws one figure line as a table row, with the text and spoken label of each figure cell taken
 * from `explainSf4Cell`, and marks row and cells with the keys by which the sheet finds their line
 * and column again.
 */
import { explainSf4Cell } from './explainSf4Cell';
import { figureColumns } from './figures';
import type { FigureLine } from './sf4Lines';

type Props = {
  line: FigureLine;
  /** Tab leads to its first figure, and from there the arrows to the others. */
  isEntry: boolean;
};

export function Sf4Row({ line, isEntry }: Props) {
  const { kind, name, figures } = line;
  return (
    <tr data-line={line.key} className={kind === 'section' ? undefined : 'sf4-table__sum'}>
      <th scope="row">{name}</th>
      <td className="sf4-table__name">{figures.section}</td>
      <td className="sf4-table__name">{figures.adviser}</td>
      {figureColumns.map(({ key, figure, sex }, index) => {
        const { title, value, reason } = explainSf4Cell(line, figure, sex);
        // The label keeps the percent sign that the visible text drops: 95.5% stands as 95.5 in
        // the cell.
        return (
          <td
            key={key}
            data-figure={key}
            data-cell={key}
            tabIndex={isEntry && index === 0 ? 0 : -1}
            aria-label={`${title}: ${value}. ${reason}`}
          >
            {value.replace('%', '')}
          </td>
        );
      })}
    </tr>
  );
}
