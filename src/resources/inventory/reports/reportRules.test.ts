/*
 * Checks the rules a report follows on its way to paper: which filters are asked for, how they are
 * named, and that printing gathers all pages. The first two tests call plain functions, while the
 * last runs against a test server that cuts made-up records into pages.
 */
import { expect, it } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { reportDocuments } from './reportDocuments';
import { askedReport, chosenFilters, reportFilters } from './reportFilters';

it('asks for present custodians, and for dates only where records have one', () => {
  const dated = { ...reportFilters, from: '2026-10-01', to: '2026-10-05' };
  expect(askedReport({ ...dated, report: 'custodians' })).toMatchObject({ status: 'active' });
  expect(askedReport({ ...dated, report: 'transactions' })).toMatchObject({ from: '2026-10-01', status: '' });
  // `dated` keeps the default kind, `items`, so the dates have to be absent as keys and not merely
  // blank.
  expect(askedReport(dated)).not.toHaveProperty('from');
});

it('names on paper what the list was narrowed to', () => {
  // The location has no value and, with null options, no choices, so its blank label is what gets
  // named.
  expect(chosenFilters({ ...reportFilters, status: 'damaged' }, null)).toEqual([
    ['Location', 'All locations'],
    ['Condition', 'Damaged'],
  ]);
});

it('puts every record in scope on paper, whichever page is on the screen', async () => {
  const items = Array.from({ length: 130 }, (_, id) => ({ id }));
  startTestServer(({ params }) => {
    const { location_id, ...asked } = params;
    const [page, per_page] = [Number(asked.page), Number(asked.per_page)];
    const shown = items.slice((page - 1) * per_page, page * per_page);
    const pagination = { current_page: page, last_page: Math.ceil(130 / per_page), per_page, total: 130 };
    // Records come back only while the request carries the location, so a page fetched without the
    // filters would fail the test.
    return { data: { data: location_id === '3' ? { items: shown, pagination } : {} } };
  });
  const asked = askedReport({ ...reportFilters, location_id: '3' });
  const sheets = await reportDocuments(asked, { title: 'Active items', school: null, chosen: [] });
  expect(sheets.flatMap(({ rows }) => rows)).toEqual(items);
  // 130 rows at 32 a sheet make five sheets. The last holds two rows, yet it has to state the full
  // count.
  expect(sheets.at(-1)?.meta?.[0]).toEqual(['Records in scope', 130]);
});
