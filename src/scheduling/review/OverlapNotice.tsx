/*
 * Warns of classes that overlap in a term, and renders nothing when there are none.
 */
import { Notice } from '@/app/ui/Notice';
import { clockText } from '../programClock';
import { entrySubject } from '../programEntries';
import type { ScheduleOverlap } from '../scheduleOverlaps';

/**
 * Limits the list but not the title: with 7 pairs the title says 7 and five are listed. The day
 * and time on a line are those of the first class in the pair.
 */
const listed = 5;

export function OverlapNotice({ term, pairs }: { term: number; pairs: ScheduleOverlap[] }) {
  if (pairs.length === 0) return null;
  return (
    <Notice
      tone="warning"
      title={`${pairs.length} overlapping schedule ${pairs.length === 1 ? 'pair' : 'pairs'} in Term ${term}`}
    >
      Review the affected entries before proposing a change.
      <ul>
        {pairs.slice(0, listed).map(({ a, b }) => (
          <li key={`${a.id} ${b.id}`}>
            {a.day} {clockText(a.time_start)}–{clockText(a.time_end)}: {entrySubject(a).name || 'Subject'} /{' '}
            {entrySubject(b).name || 'Subject'}
          </li>
        ))}
      </ul>
    </Notice>
  );
}
