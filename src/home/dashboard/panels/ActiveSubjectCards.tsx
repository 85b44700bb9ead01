/*
 * Shows the ranked classes as cards, each one a single button that passes its load to onOpen. It
 * takes the same props as the table, so the panel can swap one for the other.
 */
import { grouped } from '@/app/ui/counted';
import type { ActiveSubjectRows } from './activeSubjectRows';
import './ActiveSubjectCards.css';

export function ActiveSubjectCards({ rows, onOpen }: ActiveSubjectRows) {
  return (
    <ul className="active-subject-cards">
      {rows.map(({ rank, load }) => {
        const { subject, section, teacher, activity } = load;
        // Only a null rate reads "No record"; a rate of 0 is shown as "0%".
        const facts = [
          ['Section', section.name],
          ['Entries', grouped(activity.class_record_entries)],
          ['Attendance', activity.attendance_rate === null ? 'No record' : `${activity.attendance_rate}%`],
        ] as const;
        // The key joins id and period, so that rows with the same id but different periods stay
        // apart.
        return (
          <li key={`${load.id} ${load.period}`}>
            <button type="button" onClick={() => onOpen(load)}>
              <span className="active-subject-cards__rank">{rank}</span>
              <span className="active-subject-cards__name">
                <strong>{subject.name}</strong>
                <small>{subject.code || teacher}</small>
              </span>
              {facts.map(([label, value]) => (
                <span key={label} className="active-subject-cards__fact">
                  <span>{label}</span> <strong>{value}</strong>
                </span>
              ))}
            </button>
          </li>
        );
      })}
    </ul>
  );
}
