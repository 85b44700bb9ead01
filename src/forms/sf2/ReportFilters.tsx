/*
 * Offers section, month and term as controls over a choice the caller owns. Each change goes back
 * through `choose` with just the field that changed. The only state kept here is the grade and
 * base name last asked for.
 */
import { useState } from 'react';
import { monthDayLabel, monthTitle } from '@/app/dates/calendarDates';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { Toolbar } from '@/app/ui/Toolbar';
import type { AttendanceOptions } from '@/attendance/api';
import { SectionFields } from '@/directory/SectionFields';
import { type SectionFilter, sectionsWithin } from '@/directory/sectionFilter';
import { type ReportChoice, termsInMonth } from './reportChoice';

type Props = {
  options: AttendanceOptions;
  choice: ReportChoice;
  choose: (change: Partial<ReportChoice>) => void;
};

/** Chooses whose month is shown, and which part of it. */
export function ReportFilters({ options, choice, choose }: Props) {
  const { sections, terms, reporting_window } = options;
  const shown = sections.find(({ id }) => id === choice.section);
  const [asked, setAsked] = useState<SectionFilter | null>(null);
  // The asked filter holds only while the chosen section lies within it. After asking for grade 7,
  // a move to a grade 8 section from elsewhere makes the fields follow that section, with no
  // effect needed to reset the state.
  const fits = asked && sectionsWithin(sections, asked).some(({ id }) => id === choice.section);
  const filter = fits ? asked : { grade: shown?.grade_level ?? 0, base: shown?.base_name ?? '' };
  // No overlapping term hides the field, one is offered alone, and from two on "all" is offered
  // first.
  const overlapping = termsInMonth(terms, choice.month);
  return (
    <Toolbar summary={[shown?.name, monthTitle(choice.month)].filter(Boolean).join(' · ')}>
      <SectionFields
        sections={sections}
        filter={filter}
        section={choice.section}
        onFilter={(next, first) => {
          // The section has to change along with the filter. With the filter alone the old section
          // would not fit, and the fields would fall back to it.
          setAsked(next);
          if (first) choose({ section: first.id });
        }}
        onSection={(section) => choose({ section })}
      />
      <DateField
        label="Month"
        type="month"
        value={choice.month}
        min={reporting_window?.min_month}
        max={reporting_window?.max_month}
        onChange={(month) => choose({ month })}
      />
      {overlapping.length > 0 && (
        <ChoiceField
          label="Term period in this month"
          choices={[
            ...(overlapping.length > 1 ? [{ value: 'all', label: 'Whole month · all terms' }] : []),
            ...overlapping.map(({ id, start, end }) => ({
              value: String(id),
              label: `Term ${id} · ${monthDayLabel(start)}–${monthDayLabel(end)}`,
            })),
          ]}
          value={choice.term}
          onChange={(term) => choose({ term })}
        />
      )}
    </Toolbar>
  );
}
