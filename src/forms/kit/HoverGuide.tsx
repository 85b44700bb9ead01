import { type CSSProperties, type KeyboardEvent, type ReactNode, type SyntheticEvent, useState } from 'react';
import './HoverGuide.css';

type Guide = {
  cell: HTMLTableCellElement;
  column: string;
  left: number;
  top: number;
  width: number;
  height: number;
  /** Where the head of the column begins. */
  headTop: number;
};

type Props = {
  /** The data attribute by which the cells and the heads of the columns are known. */
  columns: 'date' | 'figure';
  /** Stands above the cell, in the size of the paper. */
  label?: (column: string) => string;
  /** Says more of the cell, wherever there is room for it. */
  card?: (cell: HTMLTableCellElement) => ReactNode;
  /** Of the frame around the table. */
  style?: CSSProperties;
  children: ReactNode;
};

/**
 * Leads the eye from a cell of a large table to its row and the head of its column. The marks lie over the table, which
 * isn't drawn anew when the pointer moves.
 */
export function HoverGuide({ columns, label, card, style, children }: Props) {
  const [guide, setGuide] = useState<Guide | null>(null);

  function guideAt(target: EventTarget | null): Guide | null {
    const cell =
      target instanceof Element ? target.closest<HTMLTableCellElement>(`td[data-${columns}]`) : null;
    const column = cell?.dataset[columns];
    const head = cell?.closest('table')?.querySelector<HTMLElement>(`th[data-${columns}="${column}"]`);
    if (!cell || !column || !head) return null;
    const { offsetLeft: left, offsetTop: top, offsetWidth: width, offsetHeight: height } = cell;
    return { cell, column, left, top, width, height, headTop: head.offsetTop };
  }
  const follow = ({ target }: SyntheticEvent) => setGuide(guideAt(target));
  const end = () => setGuide(null);
  /** Whoever goes through the cells by keyboard may put the mouse aside. */
  const returnToFocus = ({ currentTarget }: SyntheticEvent) =>
    setGuide(guideAt(currentTarget.querySelector(':focus-visible')));
  const endByKey = ({ key }: KeyboardEvent) => {
    if (key === 'Escape') end();
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only shows what the cells inside are told
    <div
      className="hover-guide"
      style={style}
      onPointerOver={follow}
      onPointerLeave={returnToFocus}
      onFocus={follow}
      onBlur={end}
      onKeyDown={endByKey}
    >
      {children}
      {guide && (
        <div className="hover-guide__marks" data-print="hide">
          <span
            className="hover-guide__band"
            style={{ left: 0, top: guide.top, width: guide.left + guide.width, height: guide.height }}
          />
          <span
            className="hover-guide__band"
            style={{
              left: guide.left,
              top: guide.headTop,
              width: guide.width,
              height: guide.top + guide.height - guide.headTop,
            }}
          />
          <span
            className="hover-guide__cell"
            style={{ left: guide.left, top: guide.top, width: guide.width, height: guide.height }}
          />
          {label && (
            <span
              className="hover-guide__label"
              role="tooltip"
              style={{ left: guide.left + guide.width / 2, top: guide.top - 7 }}
            >
              {label(guide.column)}
            </span>
          )}
          {card?.(guide.cell)}
        </div>
      )}
    </div>
  );
}
