import { type ReactNode, type SyntheticEvent, useState } from 'react';
import { longDateLabel } from '@/app/dates/calendarDates';
import './HoverGuide.css';

type Guide = {
  date: string;
  left: number;
  top: number;
  width: number;
  height: number;
  /** Where the head of the column begins. */
  headTop: number;
};

function guideAt(target: EventTarget): Guide | null {
  const cell = target instanceof Element ? target.closest<HTMLTableCellElement>('td[data-date]') : null;
  const date = cell?.dataset.date;
  const head = cell?.closest('table')?.querySelector<HTMLElement>(`th[data-date="${date}"]`);
  if (!cell || !date || !head) return null;
  const { offsetLeft: left, offsetTop: top, offsetWidth: width, offsetHeight: height } = cell;
  return { date, left, top, width, height, headTop: head.offsetTop };
}

/**
 * Leads the eye from a day of the grid to its learner and its date. The marks lie over the table, which isn't drawn
 * anew when the pointer moves.
 */
export function HoverGuide({ children }: { children: ReactNode }) {
  const [guide, setGuide] = useState<Guide | null>(null);
  const follow = ({ target }: SyntheticEvent) => setGuide(guideAt(target));
  const end = () => setGuide(null);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only shows what the cells inside are told
    <div className="hover-guide" onPointerOver={follow} onPointerLeave={end} onFocus={follow} onBlur={end}>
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
          <span
            className="hover-guide__label"
            role="tooltip"
            style={{ left: guide.left + guide.width / 2, top: guide.top - 7 }}
          >
            {longDateLabel(guide.date)}
          </span>
        </div>
      )}
    </div>
  );
}
