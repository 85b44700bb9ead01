/*
 * Offers the ways to reach another load, in two forms. Students and families pick from one list of
 * the term's loads; others narrow that list by grade, section, subsection and subject before
 * picking. The state lives in the loads object, so each choice calls back into it and the new
 * values return as props.
 */
import { memo } from 'react';
import type { AccessFlags } from '@/app/access/types';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Toolbar } from '@/app/ui/Toolbar';
import { termChoices } from '@/scheduling/calendarModel';
import type { TeachingLoad } from '../types';
import { filterOptions, passes } from './loadFilters';
import type { TeachingLoads } from './useTeachingLoads';

const withSection = ({ section, subject }: TeachingLoad) => `${section?.name ?? ''} · ${subject?.name ?? ''}`;

/**
 * The choice fields work with strings, so ids are turned into strings here and back into numbers
 * in selectLoad.
 */
const choicesOf = (loads: readonly TeachingLoad[], nameOf: (load: TeachingLoad) => string) =>
  loads.map((load) => ({ value: String(load.id), label: nameOf(load) }));

type Props = { loads: TeachingLoads; access: AccessFlags };

/** Leads to another class record. */
export const LoadFilterBar = memo(function LoadFilterBar({ loads, access }: Props) {
  const { ofTerm, filters, selected, changeLoadFilter } = loads;
  const selectLoad = (id: string) => loads.selectLoad(Number(id));

  if (access.isStudent || access.isFamily) {
    // Two children can have subjects of the same name, so with more than one linked child the
    // section goes in front. With a count of 2 a choice reads "7-A · Science 7", with 1 just
    // "Science 7".
    const severalChildren = access.isFamily && access.linkedStudentCount > 1;
    return (
      <Toolbar>
        <ChoiceField
          label={severalChildren ? 'Child’s class / subject' : 'Subject'}
          choices={choicesOf(ofTerm, severalChildren ? withSection : ({ subject }) => subject?.name ?? '')}
          value={String(selected)}
          onChange={selectLoad}
        />
      </Toolbar>
    );
  }

  // The options are worked out from the loads of the term together with the filters now set, so
  // they are computed anew on each render of this bar.
  const options = filterOptions(ofTerm, filters);
  const { grade, section, subsection, subject } = filters;
  // The term goes through switchTerm and not through the filters, and it is locked while loads are
  // loading. A subsection can be chosen only once a section is set. The last list holds just the
  // loads that pass all filters, and it alone changes the selected load.
  return (
    <Toolbar className="load-filters" summary="Choose another class or subject" many>
      <ChoiceField
        label="Term"
        choices={termChoices}
        value={String(loads.term)}
        disabled={loads.loading}
        onChange={(term) => void loads.switchTerm(Number(term))}
      />
      <ChoiceField
        label="Grade level"
        blank="All grades"
        choices={options.grades}
        value={grade}
        onChange={(value) => changeLoadFilter('grade', value)}
      />
      <ChoiceField
        label="Section"
        blank="All sections"
        choices={options.sections}
        value={section}
        onChange={(value) => changeLoadFilter('section', value)}
      />
      <ChoiceField
        label="Subsection"
        blank={section ? `All ${section} subsections` : 'All subsections'}
        choices={options.subsections}
        value={subsection}
        disabled={!section}
        onChange={(value) => changeLoadFilter('subsection', value)}
      />
      <ChoiceField
        label="Subject"
        blank="All subjects"
        choices={options.subjects}
        value={subject}
        onChange={(value) => changeLoadFilter('subject', value)}
      />
      <ChoiceField
        label="Teaching load"
        choices={choicesOf(
          ofTerm.filter((load) => passes(load, filters)),
          withSection,
        )}
        value={String(selected)}
        onChange={selectLoad}
      />
    </Toolbar>
  );
});
