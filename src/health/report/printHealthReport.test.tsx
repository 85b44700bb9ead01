/*
 * Prints health reports into a frame in place of a pop-up window and reads the resulting page by
 * selectors. The reply below holds one measured and one unmeasured learner, so both kinds of row
 * are covered. The tests follow the path from the filters through the export request to the
 * printed text, and also what happens when no window opens.
 */
import { expect, test, vi } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { printIntoFrame } from '@/papers/testPrintWindow';
import type { HealthFilters, HealthLearner, HealthWorkspaceData } from '../records';
import { printHealthReport } from './printHealthReport';

const frame = printIntoFrame();
const scope = { school_id: 1, school_year_id: 2 };

/**
 * The id ends the LRN, so learner 1 has 108221200001; without a third argument the learner is
 * unmeasured.
 */
const learner = (id: number, name: string, health: object | null = null) =>
  ({ id, name, lrn: `10822120000${id}`, grade_level: 7, section_name: 'Rosal', health }) as HealthLearner;

const reply: Partial<HealthWorkspaceData> = {
  summary: { learners: 2, measured: 1, unmeasured: 1, at_risk: 0, reference_unavailable: 0, coverage: 50 },
  charts: { bmi_distribution: [{ label: 'Normal', value: 1 }], coverage: [] },
  sections: [{ id: 4, grade_level: 7, name: 'Rosal' }],
  students: [
    learner(1, 'Abella, Ana', {
      measurement_date: '2026-09-30',
      height_cm: 150.1,
      weight_kg: 40,
      bmi: 17.75,
      bmi_category: 'Normal',
      remarks: 'Wears glasses',
    }),
    learner(2, 'Baluyot, Ben'),
  ],
  school: {
    name: 'Maliwanag National High School',
    principal_name: { firstname: 'Teresita', lastname: 'Cruz' },
  },
  school_year: { year_label: '2026-2027' },
};

const textsOf = (selector: string) =>
  [...(frame().contentDocument?.querySelectorAll(selector) ?? [])].map((found) => found.textContent);

test('everyone who matches is on the paper, with whom it leaves out and who signs', async () => {
  const { requests } = startTestServer(() => ({ data: { data: reply } }));
  await printHealthReport({ filters: { term: '2', section_id: '4', sex: 'F', page: 3 }, scope });
  // The export is asked for with the school and year of the scope besides the filters.
  expect(requests[0]?.params).toMatchObject({ ...scope, export: 1, section_id: '4' });
  expect(textsOf('.document-title span')).toEqual(['School Year 2026-2027 · Term 2']);
  // The section is found although the filter has '4' as text and the reply has 4 as a number.
  expect(textsOf('.support-report > p')).toContain('Only: Grade 7 Rosal · Female');
  // textContent runs the small print straight on after the main text, hence the LRN right behind
  // the name and "17.75Normal".
  expect(textsOf('tbody tr:first-child td')).toEqual([
    'Abella, Ana108221200001',
    '7 / Rosal',
    'Sep 30, 2026',
    '150.1 cm / 40 kg',
    '17.75Normal',
    'Wears glasses',
  ]);
  expect(textsOf('tbody tr:last-child td').slice(2)).toEqual(['Unmeasured', '—', '—', '—']);
  // The reply names no preparer and the health personnel never have a name, so those two lines
  // keep the placeholder; only the principal is printed by name.
  expect(textsOf('.signature .line')).toEqual([
    'SIGNATURE OVER PRINTED NAME',
    'SIGNATURE OVER PRINTED NAME',
    'TERESITA CRUZ',
  ]);
});

// An adviser's report names the classes even with no filter set, as it never covers the whole
// school. For the nurse nothing is said without a filter, and a grade is named as such, not by its
// sections.
test.each<[string, boolean, HealthFilters, string | undefined]>([
  ['an adviser', false, { term: '2' }, 'Only: Grade 7 Rosal'],
  ['an adviser who narrows it', false, { grade: '7', sex: 'F' }, 'Only: Grade 7 Rosal · Female'],
  ['the nurse', true, {}, undefined],
  ['the nurse, of one grade', true, { grade: '7' }, 'Only: Grade 7'],
])('the statistics of %s say whose they are', async (_whose, is_whole_school, filters, said) => {
  startTestServer(() => ({ data: { data: { ...reply, is_whole_school } } }));
  await printHealthReport({ filters, scope, statistics: true });
  expect(textsOf('.support-report > p').find((text) => text?.startsWith('Only'))).toBe(said);
});

test('without a window nothing is asked of the server', async () => {
  const { requests } = startTestServer(() => ({ data: { data: reply } }));
  // Null is what a browser returns for a blocked pop-up; it holds for one call, so the mock is as
  // before afterwards.
  vi.mocked(window.open).mockReturnValueOnce(null);
  await expect(printHealthReport({ filters: {}, scope })).rejects.toThrow(
    'Allow pop-ups to open the official print view.',
  );
  // The window has to come before the request: learners' health data isn't loaded for a paper that
  // can't be shown.
  expect(requests).toEqual([]);
});
