/*
 * Runs the staff view of family links in a browser against a test server that builds its answers
 * from the request. The parent's name carries the section and page served, so the text on screen
 * proves which reply is being shown. The tests cover how an address settles and how many requests
 * that takes, that a late reply can't displace a newer choice, and how searching and opening a
 * family lie in the browser's history.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { clearScope, selectScope } from '@/app/http/schoolScope';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { FamilyLinksPage } from './FamilyLinksPage';

const schools = [{ id: 1, name: 'Maliwanag' }];
const years = [
  { id: 3, label: '2026-2027', is_current: true },
  { id: 2, label: '2025-2026' },
];
const grade = { id: 1, name: 'Grade 7', level: 7 };
const sections = [
  { id: 12, name: 'Sampaguita', grade },
  { id: 13, name: 'Rosal', grade },
];

/** A service with three pages of parents, who are named after what was asked for. */
function answer({ url, params = {} }: SentRequest) {
  const { school_id, school_year_id, section_id = null, relationship = null, q = null, page = 1 } = params;
  // The scope repeats what was asked for, because the loaders refuse a reply about another school
  // or year.
  const scope = {
    school: schools.find(({ id }) => id === school_id),
    school_year: years.find(({ id }) => id === school_year_id),
  };
  if (url === '/family-links/options') return { data: { scope, schools, school_years: years, sections } };
  // A page past the end is answered with the last one, so 9 gives 3.
  const served = Math.min(Number(page), 3);
  const section = sections.find(({ id }) => id === section_id)?.name ?? 'Everywhere';
  const parent = {
    id: 7,
    firstname: 'Maria',
    lastname: 'Reyes',
    display_name: `Maria of ${section}, page ${served}`,
    relationship_labels: ['Mother'],
    children_count: 1,
  };
  if (url === '/family-links/parents') {
    // At 25 a page, 60 parents make 3 pages (25 + 25 + 10), though each reply carries a single
    // row.
    const pagination = { page: served, per_page: 25, total: 60, last_page: 3 };
    return { data: { scope, parents: [parent], pagination, filters: { section_id, relationship, q } } };
  }
  // What is left is the request for one family, which gets the same parent whatever its id.
  const relation = { value: 'mother', label: 'Mother' };
  const child = { id: 5, display_name: 'Ana Reyes', grade, section: sections[0], relationship: relation };
  const summary = { children_count: 1, relationship_labels: ['Mother'] };
  return { data: { scope, parent, parents: [parent], children: [child], summary } };
}

const open = (address: string) =>
  openInWorkspace(<FamilyLinksPage />, address, { access: { canViewFamilyLinks: true } });

// Each row holds the address opened, the query it settles to and a text that must appear. In turn,
// an unknown parameter is dropped, a year without a school gets school 1, a page past the end
// becomes the last, and an unknown section stays in the address but is reported.
test.each([
  ['/parents?family_request=4', '?school_year_id=3&school_id=1', 'Maria of Everywhere, page 1'],
  ['/parents?school_year_id=2', '?school_year_id=2&school_id=1', 'Maria of Everywhere, page 1'],
  ['/parents?page=9', '?school_year_id=3&school_id=1&page=3', 'Maria of Everywhere, page 3'],
  ['/parents?section_id=99', '?school_year_id=3&school_id=1&section_id=99', 'Requested section unavailable'],
])('%s opens %s', async (address, settled, shown) => {
  // What the workspace has stored doesn't replace what the page asks for.
  selectScope({ school_id: 1, school_year_id: 3 });
  const server = startTestServer(answer);
  const { screen, router } = await open(address);
  await expect.element(screen.getByText(shown).last()).toBeVisible();
  await expect.poll(() => router.state.location.search).toBe(settled);
  clearScope();
  // The lists expected for each address: none for an unknown section, two for page 9, because the
  // settled page 3 is loaded in its turn, and one otherwise. The keys must match the text after
  // the ? in the table above.
  const lists = { 'section_id=99': 0, 'page=9': 2 }[address.split('?')[1] ?? ''] ?? 1;
  const asked = (path: string) => server.urls().filter((url) => url === `/family-links/${path}`);
  await expect.poll(() => asked('parents')).toHaveLength(lists);
  // The options depend on the school and year alone, so settling the page or section must not load
  // them again.
  expect(asked('options')).toHaveLength(1);
});

test('the newest choice wins over a late reply', async () => {
  // The promise below runs its function at once, so release is the real resolver before a request
  // can arrive.
  let release = () => {};
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  startTestServer(async (request) => {
    if (request.params?.section_id === 12) await held;
    return answer(request);
  });
  await page.viewport(1366, 768);
  const { screen } = await open('/parents');
  const section = screen.getByLabelText('Section');
  await section.selectOptions('Grade 7 — Sampaguita');
  await section.selectOptions('Grade 7 — Rosal');
  // Only now may the reply for Sampaguita arrive, after Rosal has been chosen.
  release();
  await expect.element(screen.getByText('Maria of Rosal, page 1')).toBeVisible();
});

test('Enter searches; a family closes with its X or with Back, and then Back leads to what was before', async () => {
  startTestServer(answer);
  await page.viewport(1366, 768);
  const { screen, router } = await open('/parents');
  const card = screen.getByRole('button', { name: /Open family tree for Maria/ });
  await expect.element(card).toBeVisible();
  const search = screen.getByRole('searchbox', { name: 'Parent or learner name' });
  await search.fill('maria');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => router.state.location.search).toContain('q=maria');
  // The X is pressed twice on purpose: a second step back would undo the search, which the check
  // for q=maria would catch.
  const close = [
    () => router.navigate(-1),
    async () => {
      await screen.getByRole('button', { name: 'Close dialog' }).dblClick();
    },
  ];
  for (const leave of close) {
    await card.click();
    await expect.element(screen.getByText('Ana Reyes')).toBeVisible();
    await leave();
    await expect.element(screen.getByText('Ana Reyes')).not.toBeInTheDocument();
    expect(router.state.location.search).toContain('q=maria');
  }
  // Closing a family adds no entry to the history, so one step back from the list leads to the
  // time before the search.
  await router.navigate(-1);
  await expect.element(search).toHaveValue('');
});
