/*
 * Lists schedule entries in a fold-out, with their count in the summary, and hands the chosen one
 * to onManage. Whether an entry has an id settles its treatment: with one it is marked as
 * published and can be managed, without one it is a workbook preview that can only be read.
 */
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { clockText } from '../programClock';
import { entrySectionName, entrySubject, type ScheduleEntry } from '../programEntries';

type Props = { entries: ScheduleEntry[]; onManage: (entry: ScheduleEntry) => void };

/**
 * Previews have no id to serve as a key, so their place in the list is used, as in "preview 0".
 */
export function ManagedEntries({ entries, onManage }: Props) {
  return (
    <details className="program-review__entries">
      <summary>Schedule entries and manage controls · {entries.length}</summary>
      {entries.length === 0 ? (
        <p>No schedule matches these filters. If you have no published program, add your assignment below.</p>
      ) : (
        <ul>
          {entries.map((entry, index) => (
            <li key={entry.id ?? `preview ${index}`}>
              <div>
                <strong>{entrySubject(entry).name || 'Subject'}</strong>
                <p>
                  {entrySectionName(entry) || 'Section'} · Term {entry.semester} · {entry.day}{' '}
                  {clockText(entry.time_start)}–{clockText(entry.time_end)}
                  {entry.room && ` · ${entry.room}`}
                </p>
              </div>
              <Badge>{entry.id ? 'Published' : 'Workbook preview'}</Badge>
              {entry.id && (
                <Button size="sm" onClick={() => onManage(entry)}>
                  Manage
                </Button>
              )}
            </li>
          ))}
        </ul>
      )}
    </details>
  );
}
