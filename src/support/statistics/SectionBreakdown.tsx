/*
 * Lists the sections of one school year with their learners by sex, and lets the reader pick the
 * year. The breakdown holds rows of several years at once, so a choice filters what is already
 * loaded and sends no request. The year found for the choice sets the heading, the selected option
 * and the rows together.
 */
import { useState } from 'react';
import { Link } from 'react-router';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { gradePath, sectionPath } from './links';
import type { PopulationStatistics, SectionPopulation } from './records';

const columns: RecordColumn<SectionPopulation>[] = [
  {
    label: 'Grade',
    // The year comes from the row, so a link from an earlier year opens the directory for that
    // year and not for the current one.
    cell: ({ grade_level, school_year_id }) => (
      <Link to={gradePath(grade_level, school_year_id)}>Grade {grade_level}</Link>
    ),
  },
  {
    label: 'Section / subsection',
    // A row may have a null section_id; sectionPath then leaves the section parameter without a
    // value.
    cell: ({ grade_level, section_id, section_name, school_year_id }) => (
      <Link to={sectionPath(grade_level, section_id, school_year_id)}>{section_name}</Link>
    ),
  },
  { label: 'Male', cell: ({ male }) => male },
  { label: 'Female', cell: ({ female }) => female },
  { label: 'Unspecified', cell: ({ unspecified }) => unspecified },
  { label: 'Total', cell: ({ total }) => <strong>{total}</strong> },
];

/** The classes of one school year. */
export function SectionBreakdown({ statistics }: { statistics: PopulationStatistics }) {
  const { series, current, section_breakdown } = statistics;
  // Kept as text because the options carry String(id). A choice that the series lacks is not
  // cleared, so it applies again when a later series contains that year.
  const [chosen, setChosen] = useState('');
  // Other grades may have no records of the chosen year.
  const year = series.find(({ id }) => String(id) === chosen) ?? current;
  // Rows are matched by the numeric id of the year. Those without a section_id are keyed by
  // section_name, which therefore has to be unique among them.
  return (
    <Card
      title="Population by section and subsection"
      eyebrow={year.label}
      actions={
        <ChoiceField
          label="School year"
          value={String(year.id)}
          choices={series.map(({ id, label }) => ({ value: String(id), label }))}
          onChange={setChosen}
        />
      }
    >
      <p>Male, female and unspecified sex counts use the same enrollment scope.</p>
      <div className="population__sections">
        <RecordTable
          label="Population by section and subsection"
          columns={columns}
          rows={section_breakdown.filter(({ school_year_id }) => school_year_id === year.id)}
          keyOf={({ section_id, section_name }) => section_id ?? section_name}
        />
      </div>
    </Card>
  );
}
