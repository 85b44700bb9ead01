/*
 * Offers the filters above the payments and sums up the chosen ones in words. They take two paths:
 * grade and section go into the store and cause a new load, while category and search go to the
 * parent through `onChange`. The current values of all four come in through `filters`.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { SearchBox } from '@/app/ui/SearchBox';
import { Toolbar } from '@/app/ui/Toolbar';
import { loadPayments } from '../operations/load';
import { change, type ServerFilters, usePayments, usePaymentsStore } from '../operations/store';
import { categoryGroups } from '../rules/labels';
import type { NoticeFilters } from '../rules/notices';

type Props = {
  filters: NoticeFilters;
  onChange: (filters: Partial<Pick<NoticeFilters, 'category' | 'search'>>) => void;
};

export function PaymentFilters({ filters, onChange }: Props) {
  const store = usePaymentsStore();
  const workspace = usePayments((state) => state.workspace);
  const sections = workspace?.sections ?? [];
  // The set leaves each grade once. The compare function is needed because a plain sort compares
  // as text and would put 10 before 2.
  const grades = [...new Set(sections.map(({ grade_level }) => grade_level))].sort(
    (one, other) => one - other,
  );
  const choices = categoryGroups.map(({ key, filter }) => ({ value: key as string, label: filter }));

  // The filters must be in the store before the load starts, since `loadPayments` is given only
  // the store. Choosing a grade also passes an empty section, so a class of another grade doesn't
  // stay selected.
  function ask(serverFilters: ServerFilters) {
    change(store, { serverFilters });
    void loadPayments(store);
  }
  // Unset parts are falsy and drop out before joining: grade 7 with the search " book " gives
  // "Grade 7 · “book”". With nothing left, the summary says "All payments".
  const chosen = [
    filters.grade && `Grade ${filters.grade}`,
    sections.find(({ id }) => String(id) === filters.section)?.name,
    choices.find(({ value }) => value === filters.category)?.label,
    filters.search.trim() && `“${filters.search.trim()}”`,
  ];
  return (
    <Toolbar summary={chosen.filter(Boolean).join(' · ') || 'All payments'}>
      {workspace?.can_filter_scope && (
        <>
          <ChoiceField
            label="Grade level"
            blank="All grades"
            choices={grades.map((grade) => ({ value: String(grade), label: `Grade ${grade}` }))}
            value={filters.grade}
            onChange={(grade) => ask({ grade, section: '' })}
          />
          <ChoiceField
            label="Section / subsection"
            blank="All authorized sections"
            choices={sections
              .filter(({ grade_level }) => !filters.grade || String(grade_level) === filters.grade)
              .map(({ id, name }) => ({ value: String(id), label: name }))}
            value={filters.section}
            onChange={(section) => ask({ grade: filters.grade, section })}
          />
        </>
      )}
      <ChoiceField
        label="Payment category"
        blank="All categories"
        choices={choices}
        value={filters.category}
        onChange={(category) => onChange({ category })}
      />
      <SearchBox
        label="Title, description, or creator"
        value={filters.search}
        onChange={(search) => onChange({ search })}
      />
    </Toolbar>
  );
}
