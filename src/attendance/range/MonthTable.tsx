/*
 * Lays out the weeks of a month as a table with one button per date, and leaves the content of
 * each cell to the caller's child function. Closed days and hints come from optional callbacks;
 * without them each date can be opened. The outer element is handed to the image button as the
 * area to save.
 */
import { type ReactNode, useRef } from 'react';
import { type MonthDay, monthGrid, weekdays } from '@/app/dates/calendarDates';
import { Card } from '@/app/ui/Card';
import { CalendarJpegButton } from '@/forms/CalendarJpegButton';
import { DayButton } from './DayButton';
import './MonthTable.css';

type Props = {
  /** YYYY-MM */
  month: string;
  eyebrow: string;
  title: string;
  note?: string;
  /** The title from which the downloaded image is named. */
  filename: string;
  onSelectDate: (date: string) => void;
  /** The date can't be opened, as no class is held. */
  isClosed?: (date: string) => boolean;
  hintOf?: (date: string) => string | undefined;
  /**
   * Called once for each cell, also for those outside the month, and drawn below the day number.
   */
  children: (cell: MonthDay) => ReactNode;
};

/** A month as a wall calendar of dates to open, to be saved as an image. */
export function MonthTable(props: Props) {
  const { month, eyebrow, title, note, filename, onSelectDate, isClosed, hintOf, children } = props;
  // Wraps the whole card, so the target of the image includes the title and note as well as the
  // table.
  const panel = useRef<HTMLDivElement>(null);
  // Days outside the month are only flagged for styling and still open on a click, unless isClosed
  // says otherwise. The flag is undefined for days of the month, which leaves the attribute out.
  return (
    <div ref={panel} className="month-panel">
      <Card
        eyebrow={eyebrow}
        title={title}
        actions={<CalendarJpegButton targetRef={panel} filename={filename} />}
      >
        {note && (
          <p>
            {note} <strong>{month}</strong>
          </p>
        )}
        <table className="month-table">
          <thead>
            <tr>
              {weekdays.map((name) => (
                <th key={name} scope="col">
                  {name}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {monthGrid(month).map((week) => (
              <tr key={week[0]?.date}>
                {week.map((cell) => (
                  <td key={cell.date} data-outside={!cell.current || undefined}>
                    <DayButton
                      disabled={isClosed?.(cell.date)}
                      title={hintOf?.(cell.date)}
                      onClick={() => onSelectDate(cell.date)}
                    >
                      <span className="month-table__day">{cell.day}</span>
                      {children(cell)}
                    </DayButton>
                  </td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </Card>
    </div>
  );
}
