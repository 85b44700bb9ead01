import { memo } from 'react';
import type { AccessFlags } from '@/app/access/types';
import { Field } from '@/app/ui/Field';
import { Select } from '@/app/ui/Select';
import { Toolbar } from '@/app/ui/Toolbar';
import type { TeachingLoad } from '../types';
import { type FilterOption, filterOptions, passes } from './loadFilters';
import type { TeachingLoads } from './useTeachingLoads';

type ChoiceProps = {
  label: string;
  /** The first option, which chooses nothing. */
  all?: string;
  options: FilterOption[];
  value: string;
  disabled?: boolean;
  onChange: (value: string) => void;
};

function Choice({ label, all, options, value, disabled, onChange }: ChoiceProps) {
  return (
    <Field label={label}>
      {(id) => (
        <Select id={id} value={value} disabled={disabled} onChange={(event) => onChange(event.target.value)}>
          {all && <option value="">{all}</option>}
          {options.map((option) => (
            <option key={option.value} value={option.value}>
              {option.label}
            </option>
          ))}
        </Select>
      )}
    </Field>
  );
}

const withSection = ({ section, subject }: TeachingLoad) => `${section?.name ?? ''} · ${subject?.name ?? ''}`;

const terms: FilterOption[] = [1, 2, 3].map((term) => ({ value: String(term), label: `Term ${term}` }));

type Props = { loads: TeachingLoads; access: AccessFlags };

/** Leads to another class record. */
export const LoadFilterBar = memo(function LoadFilterBar({ loads, access }: Props) {
  const { ofTerm, filters, selected, changeLoadFilter } = loads;
  const selectLoad = (id: string) => loads.selectLoad(Number(id));
  const loadOptions = (from: TeachingLoad[], label: (load: TeachingLoad) => string) =>
    from.map((load) => ({ value: String(load.id), label: label(load) }));

  if (access.isStudent || access.isFamily) {
    const severalChildren = access.isFamily && access.linkedStudentCount > 1;
    return (
      <Toolbar>
        <Choice
          label={severalChildren ? 'Child’s class / subject' : 'Subject'}
          options={loadOptions(ofTerm, severalChildren ? withSection : ({ subject }) => subject?.name ?? '')}
          value={String(selected)}
          onChange={selectLoad}
        />
      </Toolbar>
    );
  }

  const options = filterOptions(ofTerm, filters);
  const { grade, section, subsection, subject } = filters;
  return (
    <Toolbar className="load-filters">
      <Choice
        label="Term"
        options={terms}
        value={String(loads.term)}
        disabled={loads.loading}
        onChange={(term) => void loads.switchTerm(Number(term))}
      />
      <Choice
        label="Grade level"
        all="All grades"
        options={options.grades}
        value={grade}
        onChange={(value) => changeLoadFilter('grade', value)}
      />
      <Choice
        label="Section"
        all="All sections"
        options={options.sections}
        value={section}
        onChange={(value) => changeLoadFilter('section', value)}
      />
      <Choice
        label="Subsection"
        all={section ? `All ${section} subsections` : 'All subsections'}
        options={options.subsections}
        value={subsection}
        disabled={!section}
        onChange={(value) => changeLoadFilter('subsection', value)}
      />
      <Choice
        label="Subject"
        all="All subjects"
        options={options.subjects}
        value={subject}
        onChange={(value) => changeLoadFilter('subject', value)}
      />
      <Choice
        label="Teaching load"
        options={loadOptions(
          ofTerm.filter((load) => passes(load, filters)),
          withSection,
        )}
        value={String(selected)}
        onChange={selectLoad}
      />
    </Toolbar>
  );
});
