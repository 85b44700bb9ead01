import type { Stay } from '../directory/stays.ts';
import { shortDate } from './sf2Remarks.ts';

export type Move = { date: string; text: string; kind: 'late' | 'came' | 'left' };

const exits: Record<string, string> = {
  transferred_out: 'Transferred out',
  dropped_out: 'Dropped out',
};

/** Whoever had transferred out or dropped out enrolls anew. */
const hadLeftSchool = ({ exit_type }: Stay) => exit_type !== null && exit_type in exits;

/**
 * How a learner came to a section and left it in the year, for the remarks of School Form 2. Who comes from another
 * section is not enrolled late, nor who comes from another school: `transferees` has the stays that began so, `reasons`
 * why somebody dropped out of a stay, as far as the reader may know.
 */
export function movesOf(
  stays: Stay[],
  sectionId: number,
  {
    transferees,
    reasons,
    firstFriday,
    today,
  }: {
    transferees: Set<number>;
    reasons: Map<number, string>;
    firstFriday: string;
    today: string;
  },
): Move[] {
  return stays.flatMap((stay, at): Move[] => {
    const { id, section_id, start, end, exit_type } = stay;
    if (section_id !== sectionId) return [];
    const before = stays[at - 1];
    const after = stays[at + 1];
    const moves: Move[] = [];
    if (before && !hadLeftSchool(before)) {
      const text = before.section_id === sectionId ? 'Returned' : `Moved in from ${before.section_name}`;
      moves.push({ date: start, text: `${text} ${shortDate(start)}`, kind: 'came' });
    } else if (start > firstFriday) {
      moves.push(
        transferees.has(id)
          ? { date: start, text: `Transferred in ${shortDate(start)}`, kind: 'came' }
          : { date: start, text: `Late enrollment ${shortDate(start)}`, kind: 'late' },
      );
    }
    if (end !== null && end <= today) {
      const hasMoved = exit_type === 'moved_section' && after && after.section_id !== sectionId;
      const text = hasMoved ? `Moved out to ${after.section_name}` : (exits[exit_type ?? ''] ?? 'Left');
      const reason = reasons.get(id);
      moves.push({
        date: end,
        text: `${text} ${shortDate(end)}${reason ? ` (${reason})` : ''}`,
        kind: 'left',
      });
    }
    return moves;
  });
}
