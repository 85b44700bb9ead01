/*
 * Narrows the findings by search and filters, and gathers those of one kind into queues that can
 * be worked through together. The functions are pure: they build new lists and leave the findings
 * as they are. A queue is made from the findings as they stand, so it has to be built again when
 * the report changes.
 */
import { groupedBy } from '@/app/groupedBy';
import { finderOf } from '@/app/textSearch';
import type { DataQualityFinding } from '../dataQuality';
import type { Severity } from './statuses';
import { entityText } from './texts';

export type FindingFilters = { query: string; status: string; category: string; severity: string };

/**
 * `all` is the value that switches a filter off, and an empty query goes with it as the starting
 * state.
 */
export const noFilters: FindingFilters = { query: '', status: 'all', category: 'all', severity: 'all' };

const allows = (choice: string, value: string | undefined) => choice === 'all' || choice === value;

export function matchingFindings(
  findings: DataQualityFinding[],
  { query, status, category, severity }: FindingFilters,
): DataQualityFinding[] {
  // The finder is made once for the query and then used on each finding.
  const finds = finderOf(query);
  return findings.filter(
    (finding) =>
      finds(finding.title, finding.entity, entityText(finding), finding.explanation, finding.section_name) &&
      allows(status, finding.status) &&
      allows(category, finding.category) &&
      allows(severity, finding.severity),
  );
}

/** Findings of one kind, worked through together. */
export type FindingGroup = {
  key: string;
  title: string;
  category: string;
  path: string;
  /**
   * The type promises at least one finding, which is what allows the first to be read without a
   * check.
   */
  issues: [DataQualityFinding, ...DataQualityFinding[]];
  records: number;
  sections: string[];
};

export function findingGroups(findings: DataQualityFinding[]): FindingGroup[] {
  // Category and title together make the kind, so equal titles in two categories stay apart.
  const groups = groupedBy(findings, ({ category, title }) => `${category}:${title}`);
  return [...groups].map(([key, issues]) => {
    // Title and category are the same throughout a group, being its key; the path is that of its
    // first finding.
    const [{ title, category, path }] = issues;
    // A finding without a count of records, or with zero, adds one to the sum. Section names are
    // listed once, in the order met, and empty ones are left out.
    return {
      key,
      title,
      category,
      path,
      issues,
      records: issues.reduce((sum, { records }) => sum + (records || 1), 0),
      sections: [...new Set(issues.flatMap(({ section_name }) => section_name || []))],
    };
  });
}

/**
 * One high finding is enough to make the queue high, wherever it stands in the list.
 */
export function severityOf({ issues }: FindingGroup): Severity | undefined {
  return issues.some(({ severity }) => severity === 'high') ? 'high' : issues[0].severity;
}

/**
 * Each category appears once, in the order in which the findings first name it.
 */
export const categoriesOf = (findings: DataQualityFinding[]): string[] => [
  ...new Set(findings.map(({ category }) => category)),
];
