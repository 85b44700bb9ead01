/*
 * Describes what the user has drilled into and turns it into a list of findings and a title. Each
 * kind carries just what those two functions need, and both branch on `kind`. A drilldown can also
 * come from the address, where `linkedDrilldown` looks up the named sections or check in the
 * report.
 */
import type {
  DataQualityCheck,
  DataQualityFinding,
  DataQualityReport,
  SectionQuality,
  SubsectionQuality,
} from '../dataQuality';
import type { FindingGroup } from './findings';

/** What a panel of the page was pressed for. */
export type Drilldown =
  | { kind: 'check'; check: DataQualityCheck }
  | { kind: 'metric'; label: string; count: number; selects: (finding: DataQualityFinding) => boolean }
  | { kind: 'group'; group: FindingGroup }
  | { kind: 'section'; section: SubsectionQuality }
  | { kind: 'section-group'; base: SectionQuality; sections: SubsectionQuality[] };

/**
 * Opening is left to the caller, so the code that builds a drilldown need not know how it is
 * shown.
 */
export type OpenDrilldown = (drilldown: Drilldown) => void;

/** The findings behind it; a queue keeps those that it had when it was opened. */
export function findingsBehind(drilldown: Drilldown, issues: DataQualityFinding[]): DataQualityFinding[] {
  switch (drilldown.kind) {
    case 'check':
      return issues.filter(({ category }) => category === drilldown.check.key);
    case 'metric':
      // A metric brings its own test, so its findings need not share a category or a section.
      return issues.filter(drilldown.selects);
    case 'group':
      return drilldown.group.issues;
    case 'section':
      return issues.filter(({ section_id }) => section_id === drilldown.section.section_id);
    case 'section-group': {
      // A set keeps the lookup quick for each finding. One without a section is looked up as 0, an
      // id that links cannot name because zeros are filtered out there.
      const ids = new Set(drilldown.sections.map(({ section_id }) => section_id));
      return issues.filter(({ section_id }) => ids.has(section_id ?? 0));
    }
  }
}

export function titleOf(drilldown: Drilldown): string {
  switch (drilldown.kind) {
    case 'check':
      return drilldown.check.label;
    case 'metric':
      return drilldown.label;
    case 'group':
      return drilldown.group.title;
    case 'section':
      return `${drilldown.section.name} evidence`;
    case 'section-group':
      // A base with an empty name still gets a readable title.
      return drilldown.base.name ? `${drilldown.base.name} evidence` : 'Section evidence';
  }
}

/** What a link to the page asks for: sections by their ids, or the learners' profiles. */
export function linkedDrilldown(
  { checks = [], section_quality = [] }: DataQualityReport,
  query: URLSearchParams,
): Drilldown | null {
  // An empty text becomes 0 and a word becomes NaN, and `filter(Boolean)` drops both:
  // `12,0,abc,15` leaves 12 and 15. Without a `section` parameter the list is empty.
  const ids = (query.get('section') ?? '').split(',').map(Number).filter(Boolean);
  const isNamed = ({ section_id }: SubsectionQuality) => ids.includes(section_id);
  // The first base in the report with a named part lends its title to the group.
  const base = section_quality.find(({ subsections = [] }) => subsections.some(isNamed));
  // Gathers the named parts across all bases, so a group may hold sections from more than one of
  // them.
  const sections = section_quality.flatMap(({ subsections = [] }) => subsections.filter(isNamed));
  const [section] = sections;
  if (base && section) {
    // One match opens as a plain section under its own name; two or more open as a group under the
    // base.
    return sections.length === 1 ? { kind: 'section', section } : { kind: 'section-group', base, sections };
  }
  // Reached only when no named section is in the report, so a known section goes before a category
  // given in the same address.
  const check = checks.find(({ key }) => key === query.get('category'));
  return check ? { kind: 'check', check } : null;
}
