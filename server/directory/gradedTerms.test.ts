import { expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';
import { gradedTerms } from './gradedTerms.ts';

it('ends a term with its last class day, also when the calendar changes later', () => {
  const school = openTestSchool();
  const { db } = school.server;
  const lastDays = () => gradedTerms(db, { school_id: 1, school_year_id: 2 }).map(({ end_date }) => end_date);
  const [, ...others] = lastDays();
  // Christmas follows on Term 2.
  expect(others[0]).toBe('2026-12-23');
  const enter = (from: string, to: string, session: string, sections = '[]') =>
    db.run(
      `INSERT INTO calendar_events (school_id, school_year_id, event_date, end_date, title, event_type, class_session, section_ids)
       VALUES (1, 2, ?, ?, '', iif(?3 = 'none', 'no_class', 'school_day'), ?3, ?)`,
      [from, to, session, sections],
    ).id;
  const cases: [event: Parameters<typeof enter>, last: string][] = [
    [['2026-09-10', '2026-09-11', 'none'], '2026-09-09'],
    [['2026-09-10', '2026-09-11', 'none', '[12]'], '2026-09-11'],
    [['2026-09-10', '2026-09-11', 'morning'], '2026-09-11'],
    [['2026-09-12', '2026-09-12', 'full_day'], '2026-09-11'],
    [['2026-06-01', '2026-09-13', 'none'], '2026-09-13'],
  ];
  for (const [event, last] of cases) {
    const id = enter(...event);
    expect([event, ...lastDays()]).toEqual([event, last, ...others]);
    db.run('DELETE FROM calendar_events WHERE id = ?', [id]);
  }
  school.server.close();
});
