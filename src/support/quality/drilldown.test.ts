/*
 * Checks which drilldown a link to the page opens, told by its title. The small report has one
 * base section with two parts and another with a single part, which is enough to tell one section
 * from a group.
 */
import { expect, test } from 'vitest';
import type { DataQualityReport, SubsectionQuality } from '../dataQuality';
import { linkedDrilldown, titleOf } from './drilldown';

/**
 * The scores and counts are fillers; only ids, names and keys decide the outcomes below.
 */
const part = (section_id: number, name: string): SubsectionQuality => ({ section_id, name, score: 50 });
const base = (name: string, subsections: SubsectionQuality[]) => ({
  name,
  subsections,
  score: 50,
  expected: 2,
  present: 1,
});
const report: DataQualityReport = {
  summary: { score: 50, issues: 0 },
  checks: [
    {
      key: 'learner_records',
      label: 'Learner profiles',
      score: 50,
      expected: 2,
      present: 1,
      missing: 1,
      status: 'incomplete',
    },
  ],
  section_quality: [
    base('Rizal', [part(12, 'Rizal (STEM)'), part(15, 'Rizal (HUMSS)')]),
    base('Narra', [part(3, 'Narra')]),
  ],
};

// In the first row `0` and `abc` are dropped, leaving 12 and 15. For `3,15` the title is Rizal's
// because that base comes first in the report, whatever the order in the address. An unknown id or
// category opens nothing.
test.each([
  ['section=12,0,abc,15', 'Rizal evidence'],
  ['section=15', 'Rizal (HUMSS) evidence'],
  ['section=3,15', 'Rizal evidence'],
  ['section=99', null],
  ['category=learner_records', 'Learner profiles'],
  ['category=teacher_loads', null],
  ['', null],
])('an address with “%s” opens %s', (query, title) => {
  const opened = linkedDrilldown(report, new URLSearchParams(query));
  expect(opened && titleOf(opened)).toBe(title);
});
