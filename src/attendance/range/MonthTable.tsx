import { type ReactNode, useRef } from 'react';
import { Card } from '@/app/ui/Card';
import { CalendarJpegButton } from '@/forms/CalendarJpegButton';
import { type MonthCell, monthGrid42 } from '../dateRanges';
import { DayButton } from './DayButton';
import './MonthTable.css';

const weekdays = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];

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
  children: (cell: MonthCell) => ReactNode;
};

/** A month as a wall calendar of dates to open, to be saved as an image. */
export function MonthTable(props: Props) {
  const { month, eyebrow, title, note, filename, onSelectDate, isClosed, hintOf, children } = props;
  const panel = useRef<HTMLDivElement>(null);
  const cells = monthGrid42(month);
  const weeks = Array.from({ length: 6 }, (_, week) => cells.slice(week * 7, week * 7 + 7));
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
            {weeks.map((week) => (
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
