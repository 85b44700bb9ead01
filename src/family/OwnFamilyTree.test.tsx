/*
 * Walks through OwnFamilyTree for an account with two parent records: the first family fails to
 * load, is tried again, has its cards opened and is then exchanged for the other. The server
 * answers by address from shared fixtures, with one flag to make the first family fail.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { OwnFamilyTree } from './OwnFamilyTree';

const scope = { school_year: { id: 3, label: '2026-2027' }, school: { id: 1, name: 'Maliwanag' } };
const parent = (id: number, name: string) => ({
  id,
  firstname: name,
  lastname: 'Reyes',
  display_name: `${name} Reyes`,
  relationship_labels: ['Parent'],
  children_count: 1,
});
const parents = [parent(7, 'Maria'), parent(8, 'Emilio')];
/**
 * Inactive and without an enrollment status, so the card falls back to "Former learner", the words
 * by which the test finds it.
 */
const child = {
  id: 5,
  display_name: 'Ana Reyes',
  grade: { id: 1, name: 'Grade 7', level: 7 },
  section: { id: 12, name: 'Sampaguita' },
  relationship: { value: 'mother', label: 'Mother' },
  is_active: false,
};
/**
 * The two families differ only in their parent; the parents and the child are the same. The screen
 * alone can't prove the change of record, which is why the test ends by looking for the second
 * address.
 */
const family = (owner: (typeof parents)[number]) => ({
  scope,
  parent: owner,
  parents,
  children: [child],
  summary: { children_count: 1, relationship_labels: ['Parent'] },
});

test('one’s own family: each parent’s record, and who is in it', async () => {
  let failing = true;
  const server = startTestServer(({ url }) => {
    if (url === '/family-links/parents') {
      const filters = { section_id: null, relationship: null, q: null };
      const pagination = { page: 1, per_page: 50, total: 2, last_page: 1 };
      return { data: { data: { scope, parents, pagination, filters } } };
    }
    // Only the family of parent 7 fails, while the list succeeds. The error therefore also shows
    // that the first parent's family is read before anything is chosen.
    if (url === '/family-links/parents/7' && failing) return { status: 500, data: {} };
    // An id outside the fixtures is answered with 404, so a wrong address doesn't pass for a
    // family.
    const owner = parents.find(({ id }) => url === `/family-links/parents/${id}`);
    return owner ? { data: { data: family(owner) } } : { status: 404, data: {} };
  });
  const { screen } = await openInWorkspace(<OwnFamilyTree schoolId={1} schoolYearId={3} />, '/');
  await expect.element(screen.getByText('The request could not be completed.')).toBeVisible();
  failing = false;
  await screen.getByRole('button', { name: 'Try again' }).click();
  await screen.getByRole('button', { name: /Ana Reyes.*Former learner/ }).click();
  const dialog = screen.getByRole('dialog', { name: 'Ana Reyes' });
  await expect.element(dialog.getByText('Grade 7 — Sampaguita')).toBeVisible();
  await screen.getByRole('button', { name: 'Close dialog' }).click();
  await screen.getByRole('button', { name: /Emilio Reyes/ }).click();
  await expect.element(screen.getByText('Contact details are hidden for this role.')).toBeVisible();
  await screen.getByRole('button', { name: 'Close dialog' }).click();
  await screen.getByLabelText('Family record').selectOptions('Emilio Reyes');
  await expect.element(screen.getByRole('button', { name: /Ana Reyes/ })).toBeVisible();
  expect(server.urls()).toContain('/family-links/parents/8');
});
