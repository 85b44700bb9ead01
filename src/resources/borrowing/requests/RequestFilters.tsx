/*
 * Draws the search box and choice fields that narrow the list of requests. It keeps no state: the
 * filters come from the page, and every edit goes back as a partial change to be merged there. The
 * section and subsection choices are worked out from the chosen grade by classChoices.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { SearchBox } from '@/app/ui/SearchBox';
import { Toolbar } from '@/app/ui/Toolbar';
import { termChoices } from '@/scheduling/calendarModel';
import type { InventoryOptions } from '../../inventory/records';
import { approvalFilterOptions } from '../../inventory/vocabulary';
import type { ApprovalStatus } from '../records';
import { classChoices } from './classFilters';

/**
 * An empty string means that the field doesn't narrow the list. The status starts at pending, so
 * the page opens on requests that still need a decision.
 */
export const firstFilters = {
  q: '',
  approval_status: 'pending' as ApprovalStatus,
  term: '',
  /** The grade's name. */
  grade_level: '',
  section_id: '',
  subsection: '',
};
/**
 * Derived from the starting values, so a new filter added there becomes part of the type too.
 */
type Filters = typeof firstFilters;

type Props = {
  filters: Filters;
  classes: InventoryOptions['sections'];
  onChange: (change: Partial<Filters>) => void;
};

export function RequestFilters({ filters, classes, onChange }: Props) {
  const { q, approval_status, term, grade_level, section_id, subsection } = filters;
  const { grades, sections, subsections } = classChoices(classes, grade_level);
  // Empty parts are dropped when the summary is joined. With only term 2 chosen, the status label
  // is followed by "Term 2 · All grades".
  const chosen = [
    approvalFilterOptions.find(({ value }) => value === approval_status)?.label,
    term && `Term ${term}`,
    grade_level || 'All grades',
    sections.find(({ value }) => value === section_id)?.label,
    subsection,
  ];
  // A new grade also clears section and subsection, since their old values may not be among the
  // choices of that grade. Choosing a section or subsection leaves the other fields alone.
  return (
    <Toolbar summary={chosen.filter(Boolean).join(' · ')}>
      <SearchBox
        label="Search requests"
        placeholder="Type borrower, LRN, request, or location"
        value={q}
        onChange={(text) => onChange({ q: text })}
      />
      <ChoiceField
        label="Approval status"
        choices={approvalFilterOptions}
        value={approval_status}
        onChange={(status) => onChange({ approval_status: status })}
      />
      <ChoiceField
        label="Term"
        blank="All terms"
        choices={termChoices}
        value={term}
        onChange={(next) => onChange({ term: next })}
      />
      <ChoiceField
        label="Grade"
        blank="All grades"
        choices={grades}
        value={grade_level}
        onChange={(grade) => onChange({ grade_level: grade, section_id: '', subsection: '' })}
      />
      <ChoiceField
        label="Section"
        blank="All sections"
        choices={sections}
        value={section_id}
        onChange={(section) => onChange({ section_id: section })}
      />
      <ChoiceField
        label="Subsection"
        blank="All subsections"
        choices={subsections}
        value={subsection}
        onChange={(next) => onChange({ subsection: next })}
      />
    </Toolbar>
  );
}
