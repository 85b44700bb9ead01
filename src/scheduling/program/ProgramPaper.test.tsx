/*
 * Checks in a real browser that the printed program keeps the proportions of the timetable on the
 * page. The grid is rendered first because the paper takes its timetable from that live element,
 * and only then are the cards on the paper measured.
 */
import { MemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ScheduleEntry } from '../programEntries';
import { WeeklyProgramGrid } from '../WeeklyProgramGrid';
import { ProgramPaper } from './ProgramPaper';
import { classSheet } from './programSheets';

test('on paper as on the page, a class of two hours is twice as long as the one beside it', async () => {
  await page.viewport(1280, 800);
  const cookery: ScheduleEntry = {
    id: 1,
    day: 'Monday',
    time_start: '08:00',
    time_end: '09:00',
    subject: { id: 6, name: 'Cookery', category: 'TVL' },
  };
  // Both classes start at 08:00 on Monday and overlap, so they stand side by side: 60 minutes
  // against 120.
  const welding = {
    ...cookery,
    id: 2,
    time_end: '10:00',
    subject: { id: 7, name: 'Welding', category: 'TVL' },
  };
  const sheet = classSheet(
    {
      section: { id: 3, section_name: 'Rizal' },
      entries: [cookery, welding],
      days: ['Monday'],
      references: { subjects: [], teachers: [], rooms: [] },
      can_manage: false,
    },
    () => true,
  );
  const shown = await render(
    <MemoryRouter>
      <WeeklyProgramGrid entries={sheet.entries} />
    </MemoryRouter>,
  );
  const timetable = shown.container.querySelector('.program-grid');
  const paper = await render(
    <ProgramPaper
      sheet={sheet}
      timetable={timetable}
      term={1}
      schoolYear="2026-2027"
      schoolName="Maliwanag"
    />,
  );
  // A card that is not found counts as 0 high, so the next check fails instead of comparing
  // nothing.
  const [one = 0, two = 0] = [...paper.container.querySelectorAll('.program-card')].map(
    (card) => card.getBoundingClientRect().height,
  );
  expect(one).toBeGreaterThan(50);
  // One decimal place allows a ratio within 0.05 of 2.
  expect(two / one).toBeCloseTo(2, 1);
});
