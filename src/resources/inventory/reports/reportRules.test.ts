import { expect, it } from 'vitest';
import { askedReport, chosenFilters, reportFilters } from './reportFilters';

it('asks for present custodians, and for dates only where records have one', () => {
  const dated = { ...reportFilters, from: '2026-10-01', to: '2026-10-05' };
  expect(askedReport({ ...dated, report: 'custodians' })).toMatchObject({ status: 'active' });
  expect(askedReport({ ...dated, report: 'transactions' })).toMatchObject({ from: '2026-10-01', status: '' });
  expect(askedReport(dated)).not.toHaveProperty('from');
});

it('names on paper what the list was narrowed to', () => {
  expect(chosenFilters({ ...reportFilters, status: 'damaged' }, null)).toEqual([
    ['Location', 'All locations'],
    ['Condition', 'Damaged'],
  ]);
});
