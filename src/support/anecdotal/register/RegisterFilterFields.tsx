/*
 * Draws the filter controls of the register and reports changes through `onChange`. The filters
 * live with the caller; a control sends just the fields it changes, to be merged there. Grades and
 * sections are gathered from the records passed in, while levels and statuses come from fixed
 * lists. An empty text means that a filter is off.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { SearchBox } from '@/app/ui/SearchBox';
import { Toolbar } from '@/app/ui/Toolbar';
import { type AnecdotalRecordView, anecdotalStatuses, incidentLevels } from '../records';
import type { RegisterFilters } from './registerRules';

/**
 * Leaves out undefined and turns numbers into text before comparing, so the grades 7 and '7'
 * become one choice. Text is also what the filters hold.
 */
const distinct = (values: (string | number | undefined)[]) => [
  ...new Set(values.flatMap((value) => (value === undefined ? [] : String(value)))),
];

type Props = {
  records: readonly AnecdotalRecordView[];
  filters: RegisterFilters;
  onChange: (change: Partial<RegisterFilters>) => void;
};

/** A choice of one grade or section alone would change nothing, and isn't offered. */
export function RegisterFilterFields({ records, filters, onChange }: Props) {
  // Sorted by number, since sorting as text would put 10 before 7.
  const grades = distinct(records.map(({ grade }) => grade)).sort(
    (one, other) => Number(one) - Number(other),
  );
  // Offers the sections of the chosen grade alone, or those of all grades while none is chosen.
  const sections = distinct(
    records
      .filter(({ grade }) => !filters.grade || String(grade) === filters.grade)
      .map(({ section }) => section),
  ).sort();
  // An empty filter matches no entry, so the summary says `All statuses`; the level below works
  // likewise.
  const status = anecdotalStatuses.find(({ value }) => value === filters.status)?.label ?? 'All statuses';
  const level = incidentLevels.find(({ value }) => value === filters.severity)?.label ?? 'All levels';
  // The section stands for the place if there is one, else the grade. With grade 7 and pending
  // records the summary reads `Grade 7 · All levels · Pending`.
  const place = filters.section || (filters.grade && `Grade ${filters.grade}`);
  // Grade and section stay visible while they are set, even with one choice left; otherwise nobody
  // could clear them here. A new grade empties the section, because a section of the former grade
  // would leave no records. The casts to 'minor' and 'pending' serve the types alone: the value
  // may be another level or status, or empty.
  return (
    <>
      <Toolbar summary={[place, level, status].filter(Boolean).join(' · ')}>
        {(grades.length > 1 || filters.grade) && (
          <ChoiceField
            label="Grade"
            blank="All grades"
            choices={grades.map((value) => ({ value, label: `Grade ${value}` }))}
            value={filters.grade}
            onChange={(grade) => onChange({ grade, section: '' })}
          />
        )}
        {(sections.length > 1 || filters.section) && (
          <ChoiceField
            label="Section"
            blank="All sections"
            choices={sections.map((value) => ({ value, label: value }))}
            value={filters.section}
            onChange={(section) => onChange({ section })}
          />
        )}
        <ChoiceField
          label="Intensity"
          blank="All levels"
          choices={incidentLevels}
          value={filters.severity as 'minor'}
          onChange={(severity) => onChange({ severity })}
        />
        <ChoiceField
          label="Status"
          blank="All statuses"
          choices={anecdotalStatuses}
          value={filters.status as 'pending'}
          onChange={(value) => onChange({ status: value })}
        />
        <DateField
          type="date"
          label="From"
          optional
          value={filters.date_from}
          onChange={(date_from) => onChange({ date_from })}
        />
        <DateField
          type="date"
          label="To"
          optional
          value={filters.date_to}
          onChange={(date_to) => onChange({ date_to })}
        />
      </Toolbar>
      <SearchBox
        label="Search the register"
        placeholder="Search learner, report, incident, section…"
        value={filters.q}
        onChange={(q) => onChange({ q })}
      />
    </>
  );
}
