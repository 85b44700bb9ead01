import { formatInventoryDate, formatMediumDate } from './formats';
import './ListDate.css';

/** A day, with its time if it has one. Where there is room, only the time may go to the next line. */
export function ListDate({ of }: { of: string | null | undefined }) {
  const day = formatMediumDate(of);
  return (
    <span>
      <span className="list-date">{day}</span>
      {formatInventoryDate(of).slice(day.length)}
    </span>
  );
}
