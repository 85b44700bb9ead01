/*
 * Checks the day on which a term ends for grades and which of two classes then grades it. Both
 * tests open a school of their own, write rows straight to its database and ask again, so results
 * that were remembered before a write must not outlive it.
 */
import { expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';
import { gradedTerms, gradingStay } from './gradedTerms.ts';

it('ends a term with its last class day, also when the calendar changes later', () => {
  const school = openTestSchool();
  const { db } = school.server;
  const lastDays = () =>
    gradedTerms(db, { school_id: 1, school_year_id: 2 }).map(({ last_class_day }) => last_class_day);
  const [, ...others] = lastDays();
  // Christmas follows on Term 2.
  expect(others[0]).toBe('2026-12-23');
  // SQLite numbers a bare `?` one above the highest so far: the last one is therefore parameter 4,
  // although `?3` stands there twice.
  const enter = (from: string, to: string, session: string, sections = '[]') =>
    db.run(
      `INSERT INTO calendar_events (school_id, school_year_id, event_date, end_date, title, event_type, class_session, section_ids)
       VALUES (1, 2, ?, ?, '', iif(?3 = 'none', 'no_class', 'school_day'), ?3, ?)`,
      [from, to, session, sections],
    ).id;
  // The term runs until Sunday, 2026-09-13, so its last class day is normally Friday the 11th.
  // Closing Thursday and Friday moves it to the 9th; closing them for one section or leaving a
  // morning session doesn't, nor does a Saturday with classes. With no class day left at all, the
  // end date itself counts.
  const cases: [event: Parameters<typeof enter>, last: string][] = [
    [['2026-09-10', '2026-09-11', 'none'], '2026-09-09'],
    [['2026-09-10', '2026-09-11', 'none', '[12]'], '2026-09-11'],
    [['2026-09-10', '2026-09-11', 'morning'], '2026-09-11'],
    [['2026-09-12', '2026-09-12', 'full_day'], '2026-09-11'],
    [['2026-06-01', '2026-09-13', 'none'], '2026-09-13'],
  ];
  for (const [event, last] of cases) {
    const id = enter(...event);
    // The event stands on both sides only so that a failure names its case.
    expect([event, ...lastDays()]).toEqual([event, last, ...others]);
    db.run('DELETE FROM calendar_events WHERE id = ?', [id]);
  }
  school.server.close();
});

it('leaves a term in the former class, also when the next one has released a subject of its own', () => {
  const school = openTestSchool();
  const { db } = school.server;
  const sectionOf = (name: string) =>
    db.get<{ id: number }>('SELECT id FROM sections WHERE section_name = ? AND school_year_id = 2', [name])
      ?.id ?? 0;
  const stay = { id: 0, learner_id: 1, section_name: '', exit_type: null };
  // The move falls between the last class day and the end of the term: on the 11th the learner is
  // here, on the 13th in the next class.
  const former = {
    ...stay,
    section_id: sectionOf('Rizal (Academic)'),
    start: '2026-06-08',
    end: '2026-09-11',
  };
  const next = { ...stay, section_id: sectionOf('Rizal (TechPro)'), start: '2026-09-12', end: null };
  const [term] = gradedTerms(db, { school_id: 1, school_year_id: 2 });
  // The key "1" in the grades is the learner's id, as in `stay`.
  const release = (code: string) =>
    db.run(
      `UPDATE finalized_terms SET grades = '{"1":90}' WHERE period = 1 AND load_id IN (SELECT l.id
       FROM teaching_loads l JOIN subjects b ON b.id = l.subject_id WHERE l.section_id = ? AND b.code = ?)`,
      [next.section_id, code],
    );
  release('SSHS-CSS');
  expect(term && gradingStay(db, [former, next], term)).toBe(former);
  // What both teach can only have been released while the term ended there.
  release('SSHS-GM');
  expect(term && gradingStay(db, [former, next], term)).toBe(next);
  school.server.close();
});
