import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { namedInLine } from '../../src/app/personNames.ts';
import { notify } from '../app/notify.ts';
import type { Call } from '../core/request.ts';
import { idList, type SectionRow } from '../directory/reach.ts';

/**
 * Tells whoever marked learners that these were not in the class on that day and got no mark. The marks may come from a
 * device on which another page is open by now, or none.
 */
export function tellPassedOver(call: Call, section: SectionRow, date: string, learners: number[]): void {
  if (learners.length === 0) return;
  const names = call.db.all<{ name: string }>(
    'SELECT list_name AS name FROM learners WHERE id IN (SELECT value FROM json_each(?)) ORDER BY sort_name',
    [idList(learners)],
  );
  const title = `Marks not saved in ${section.section_name}`;
  const body = `Not in this class on ${dateLabel(date)}: ${namedInLine(names.map(({ name }) => name))}`;
  const user = call.viewer.account.id;
  // Each period of the day brings the same news.
  const isUnread = call.db.get(
    'SELECT 1 FROM notifications WHERE user_id = ? AND title = ? AND body = ? AND read_at IS NULL',
    [user, title, body],
  );
  const path = `/attendance?section_id=${section.id}&date=${date}`;
  if (!isUnread) notify(call, { user }, { title, body, path });
}
