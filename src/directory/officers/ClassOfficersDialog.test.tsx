/*
 * Runs the class officers dialog in a browser against a test server whose answers each test sets.
 * One test follows a refused save and its retry, the other a save that collides with somebody
 * else's. Both read the requests the server recorded to see what was really sent.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import type { Section } from '../records';
import { ClassOfficersDialog } from './ClassOfficersDialog';

/**
 * The first two share the base name Rizal and the grade, so the dialog offers them as one choice,
 * represented by the later one, id 5.
 */
const sections: Section[] = [
  { id: 4, section_name: 'Rizal (STEM)', grade_level_id: 6, grade_level: 12, grade_name: 'Grade 12' },
  { id: 5, section_name: 'Rizal (ICT)', grade_level_id: 6, grade_level: 12, grade_name: 'Grade 12' },
  { id: 6, section_name: 'Rosal', grade_level_id: 1, grade_level: 7, grade_name: 'Grade 7' },
];
const roster = {
  scope_type: 'section',
  positions: ['president', 'vice_president'],
  students: [
    { id: 1, name: 'Cruz, Ana', lrn: '108213200001' },
    { id: 2, name: 'Reyes, Ben', lrn: '108213200002' },
  ],
  officers: [{ position: 'president', student_id: 1 }],
  scope_section_ids: [4, 5],
};

test('a learner holds one position, and a refused change stays on the board to be tried again', async () => {
  const school = startTestServer(() => ({ data: { data: roster } }));
  const onSaved = vi.fn();
  const screen = await render(
    <ClassOfficersDialog sections={sections} schoolYear={{ id: 2 }} onClose={vi.fn()} onSaved={onSaved} />,
  );
  await expect.element(screen.getByText('Select a section', { exact: true }).last()).toBeVisible();
  const choice = screen.getByLabelText('Base section');
  await expect.element(choice.getByRole('option').last()).toHaveTextContent('Grade 12 — Rizal');
  await choice.selectOptions('Grade 12 — Rizal');

  await screen.getByRole('button', { name: /Vice President/ }).click();
  // Ana is already president, so she is listed for the second position but cannot be picked.
  await expect.element(screen.getByRole('option', { name: /Cruz, Ana/ })).toBeDisabled();
  await screen.getByRole('option', { name: /Reyes, Ben/ }).click();
  // Keeps the working answer so that it can be put back after the server has been made to refuse
  // one save.
  const answer = school.answer;
  school.answer = () => ({ status: 500, data: { message: 'Try later.' } });
  await screen.getByRole('button', { name: 'Save officers' }).click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Try later.');
  // A failure other than 409 neither reloads the roster nor drops the choice, so Ben is still on
  // the board.
  await expect
    .element(screen.getByRole('button', { name: /Vice President/ }))
    .toHaveTextContent('Reyes, Ben');

  school.answer = answer;
  await screen.getByRole('button', { name: 'Save officers' }).click();
  await expect.element(screen.getByText(/^Classroom governance saved\./)).toBeVisible();
  expect(onSaved).toHaveBeenCalledOnce();
  const sent = school.requests.at(-1);
  // The request goes to 5, not 4, because the last-listed subsection stands for the family.
  expect([sent?.method, sent?.url]).toEqual(['put', '/tavrel/sections/5/officers']);
  expect(JSON.parse(sent?.data ?? '')).toEqual({
    school_year_id: 2,
    scope_type: 'section',
    officers: [
      { position: 'president', student_id: 1 },
      { position: 'vice_president', student_id: 2 },
    ],
  });
});

test('whoever saves second sees what the first one has saved, and keeps the own choice beside it', async () => {
  const others = {
    ...roster,
    officers: [{ position: 'president', student_id: 3 }],
    students: [...roster.students, { id: 3, name: 'Santos, Carla', lrn: '108213200003' }],
    officers_version: 'b',
  };
  // Version a is what the dialog loads first. The refused write swaps in the other person's
  // roster, version b, which the following reload then fetches.
  let stored = { ...roster, officers_version: 'a' };
  const school = startTestServer(({ method, data }) => {
    if (method !== 'put') return { data: { data: stored } };
    // Accepts a write only if it carries version b, so the second save passes only when the dialog
    // has taken the version over from its reload.
    if (JSON.parse(data ?? '').officers_version === 'b') return { data: { data: stored } };
    stored = others;
    return { status: 409, data: { message: 'Someone else has saved.' } };
  });
  const screen = await render(
    <ClassOfficersDialog
      initialSection={sections[2]}
      sections={sections}
      onClose={vi.fn()}
      onSaved={vi.fn()}
    />,
  );
  await screen.getByRole('button', { name: /Vice President/ }).click();
  await screen.getByRole('option', { name: /Reyes, Ben/ }).click();
  await screen.getByRole('button', { name: 'Save officers' }).click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Someone else has saved.');
  // The number in the pattern tells this button from the one for Vice President, whose text also
  // contains President.
  await expect
    .element(screen.getByRole('button', { name: /01 ?President/ }))
    .toHaveTextContent('Santos, Carla');
  await screen.getByRole('button', { name: 'Save officers' }).click();
  await expect.element(screen.getByText(/^Classroom governance saved\./)).toBeVisible();
  // Carla comes from the reloaded roster and Ben from the local choice, which survives because the
  // vice presidency was vacant before and after the reload.
  expect(JSON.parse(school.requests.at(-1)?.data ?? '').officers).toEqual([
    { position: 'president', student_id: 3 },
    { position: 'vice_president', student_id: 2 },
  ]);
});
