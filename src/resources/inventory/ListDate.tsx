import { formatInventoryDate, formatMediumDate } from './formats';
import './ListDate.css';

/** A day, with its time if it has one. Where there is room, only the time may go to the next line. */
export function ListDate({ of }: { of: string | null | undefined }) {
  const day = formatMediumDate(of);
  const time = formatInventoryDate(of).slice(day.length + 2);
  return (
    <span>
      <span className="list-date">{time ? `${day},` : day}</span> <span className="list-date">{time}</span>
    </span>
  );
}
