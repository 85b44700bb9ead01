/*
 * Draws the filter choices for a learner list and sums up the chosen ones in the toolbar. It keeps
 * no state: values come from filters, and each choice goes back through setFilters as a change
 * that the owner must merge. Sections feed both the grade and the section choices, and the chosen
 * grade narrows the latter. The permissions and fixedRecord decide which choices appear.
 */
import type { ReactNode } from 'react';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Toolbar } from '@/app/ui/Toolbar';
import { gradeChoices } from '@/directory/sectionChoices';
import type { HealthPermissions, HealthSection } from '../records';
import {
  categoryChoices,
  type FilterTexts,
  noteChoices,
  recordChoices,
  sexChoices,
  termChoices,
} from './filters';
import './HealthFilters.css';

/**
 * Used where the caller brings no texts; Props takes its type from here, so other texts must have
 * the same four keys.
 */
const pageTexts = {
  anyRecord: 'Measured and unmeasured',
  remark: 'Morvad BMI remark',
  anyRemark: 'All screening remarks',
  anyNotes: 'With or without notes',
};

type Props = {
  filters: FilterTexts;
  setFilters: (change: Partial<FilterTexts>) => void;
  sections?: readonly HealthSection[];
  /**
   * Until permissions are known the empty default applies, which shows grade, section and sex;
   * family_view hides them.
   */
  permissions?: Partial<HealthPermissions>;
  texts?: typeof pageTexts;
  /** Without the choice between measured and unmeasured, where the list has decided it. */
  fixedRecord?: boolean;
  children?: ReactNode;
};

/** Narrows a list of learners and their latest measurements. */
export function HealthFilters({
  filters,
  setFilters,
  sections = [],
  permissions = {},
  texts = pageTexts,
  fixedRecord = false,
  children,
}: Props) {
  // Binds a choice to the filter of the same name. Grade does not use it, because a new grade must
  // also clear section_id, or a section of the former grade would go on filtering.
  const field = <Name extends keyof FilterTexts>(name: Name) => ({
    value: filters[name],
    onChange: (value: string) => setFilters({ [name]: value }),
  });
  // The filter is text and the section's grade a number: '7' keeps the sections with 7, and an
  // empty grade keeps them all.
  const ofGrade = sections.filter(
    ({ grade_level }) => !filters.grade || grade_level === Number(filters.grade),
  );
  // The ids become text because the filters hold text and the labels are looked up by strict
  // comparison.
  const sectionChoices = ofGrade.map(({ id, grade_level, name }) => ({
    value: String(id),
    label: `Grade ${grade_level} — ${name}`,
  }));
  // A section's label already names its grade, so it stands in for the grade: grade '8' alone
  // reads 'Grade 8', and with section A chosen 'Grade 8 — A'. Choices left blank find no label and
  // are dropped when the parts are joined.
  const chosen = [
    termChoices.find(({ value }) => value === filters.term)?.label,
    sectionChoices.find(({ value }) => value === filters.section_id)?.label ??
      (filters.grade && `Grade ${filters.grade}`),
    sexChoices.find(({ value }) => value === filters.sex)?.label,
    !fixedRecord && recordChoices.find(({ value }) => value === filters.bmi_status)?.label,
    filters.bmi_category,
    noteChoices.find(({ value }) => value === filters.remark_status)?.label,
  ];
  return (
    <Toolbar className="health-filters" summary={chosen.filter(Boolean).join(' · ')}>
      <ChoiceField label="Term" choices={termChoices} {...field('term')} />
      {!permissions.family_view && (
        <>
          <ChoiceField
            label="Grade"
            blank="All grades"
            choices={gradeChoices(sections.map(({ grade_level }) => grade_level || null))}
            value={filters.grade}
            onChange={(grade) => setFilters({ grade, section_id: '' })}
          />
          <ChoiceField
            label="Section / subsection"
            blank="All authorized sections"
            choices={sectionChoices}
            {...field('section_id')}
          />
          <ChoiceField label="Sex" blank="All learners" choices={sexChoices} {...field('sex')} />
        </>
      )}
      {!fixedRecord && (
        <ChoiceField
          label="BMI record"
          blank={texts.anyRecord}
          choices={recordChoices}
          {...field('bmi_status')}
        />
      )}
      <ChoiceField
        label={texts.remark}
        blank={texts.anyRemark}
        choices={categoryChoices}
        {...field('bmi_category')}
      />
      <ChoiceField
        label="Health notes"
        blank={texts.anyNotes}
        choices={noteChoices}
        {...field('remark_status')}
      />
      {children}
    </Toolbar>
  );
}
