/*
 * Condenses a long list of findings into cards, one per group, under four filters. Each change
 * runs the same chain: the filters narrow the findings, findingGroups combines what is left, and
 * each group becomes a GroupCard. Pressing a card opens a drilldown that carries the group itself.
 * As groups are built after filtering, their counts cover only the matching findings.
 */
import { ArrowRight } from 'lucide-react';
import { useMemo, useState } from 'react';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { counted, grouped } from '@/app/ui/counted';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { Toolbar } from '@/app/ui/Toolbar';
import type { DataQualityFinding } from '../dataQuality';
import type { OpenDrilldown } from './drilldown';
import {
  categoriesOf,
  type FindingGroup,
  findingGroups,
  matchingFindings,
  noFilters,
  severityOf,
} from './findings';
import { StatusBadge } from './StatusBadge';
import { chartedStatuses, dataQualityStatusLabel, severities } from './statuses';
import './ReviewQueue.css';

type Props = { issues: DataQualityFinding[]; onOpen: OpenDrilldown };

/**
 * Keeps the raw code as the value, since filtering compares codes, and uses the readable label
 * only for display.
 */
const choicesOf = (codes: readonly string[]) =>
  codes.map((value) => ({ value, label: dataQualityStatusLabel(value) }));

/** Findings of one kind as one piece of work. */
export function ReviewQueue({ issues, onOpen }: Props) {
  // Starts unfiltered and belongs to this queue alone; the drill-down dialog keeps a separate set
  // of filters, so a search here does not carry over.
  const [filters, setFilters] = useState(noFilters);
  const shown = useMemo(() => matchingFindings(issues, filters), [issues, filters]);
  // Depends on the filtered list, so the grouping is redone only when the matches change and not
  // on every render.
  const groups = useMemo(() => findingGroups(shown), [shown]);
  // Taken from all issues, not from the filtered ones. Otherwise choosing one category would
  // remove the others from the list and the reader could not switch directly between them.
  const categories = useMemo(() => categoriesOf(issues), [issues]);
  // Returns a change handler for one filter and leaves the other three untouched. There is no page
  // to reset, because all groups are drawn at once.
  const set = (name: keyof typeof filters) => (value: string) =>
    setFilters((was) => ({ ...was, [name]: value }));
  return (
    <Card
      eyebrow="Review queue"
      title="Grouped findings"
      aside={
        <strong>
          {grouped(groups.length)} groups · {grouped(shown.length)} findings
        </strong>
      }
    >
      <p className="quality-note">
        Related records are combined into focused work queues. Open a group to see every affected record.
      </p>
      <Toolbar>
        <SearchBox
          label="Search findings"
          placeholder="Search learner, section, subject, or explanation"
          value={filters.query}
          onChange={set('query')}
        />
        <ChoiceField
          label="Status"
          choices={[{ value: 'all', label: 'All statuses' }, ...choicesOf(chartedStatuses)]}
          value={filters.status}
          onChange={set('status')}
        />
        <ChoiceField
          label="Category"
          choices={[{ value: 'all', label: 'All categories' }, ...choicesOf(categories)]}
          value={filters.category}
          onChange={set('category')}
        />
        <ChoiceField
          label="Severity"
          choices={[{ value: 'all', label: 'All severities' }, ...choicesOf(severities)]}
          value={filters.severity}
          onChange={set('severity')}
        />
      </Toolbar>
      {groups.length > 0 ? (
        <div className="review-queue">
          {groups.map((group) => (
            <GroupCard key={group.key} group={group} onOpen={() => onOpen({ kind: 'group', group })} />
          ))}
        </div>
      ) : (
        <StatePanel
          type="empty"
          compact
          title="No findings match these filters"
          message="Adjust the filters or refresh the current school scope."
        />
      )}
    </Card>
  );
}

/**
 * Describes a single finding by its own explanation and several by a sentence of counts. That
 * sentence names at least one section, so 5 findings without any known section read as 5 affected
 * records across 1 section.
 */
function GroupCard({ group, onOpen }: { group: FindingGroup; onOpen: () => void }) {
  const { issues, sections, records, category, title } = group;
  // A group must hold at least one finding, because first is read without a check. Its status
  // stands for the whole group on the badge.
  const [first, ...others] = issues;
  // Worked out for the group as a whole, unlike the status, which is simply that of the first
  // finding. It sets both the colour class and the priority text.
  const severity = severityOf(group) ?? '';
  return (
    <button type="button" className={`review-group quality-severity--${severity}`} onClick={onOpen}>
      <span className="review-group__line">
        <StatusBadge status={first.status} />
        <strong>{grouped(issues.length)}</strong>
      </span>
      <span className="eyebrow">{dataQualityStatusLabel(category)}</span>
      <strong>{title}</strong>
      <span>
        {others.length === 0
          ? first.explanation
          : `${grouped(issues.length)} affected records across ${counted(Math.max(1, sections.length), 'section')}.`}
      </span>
      <span className="review-group__source">
        {counted(records, 'source record')} · {dataQualityStatusLabel(severity)} priority
      </span>
      <span className="review-group__open" data-print="hide">
        Open review queue <ArrowRight size={15} aria-hidden />
      </span>
    </button>
  );
}
