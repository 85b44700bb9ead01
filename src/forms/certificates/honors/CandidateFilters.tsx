/*
 * Draws the toolbar above the candidates. It keeps no state: the period and the filter come from
 * the page object, and each change goes back through that object's functions. Those who are not
 * staff get the term field alone.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { TextField } from '@/app/ui/TextField';
import { Toolbar } from '@/app/ui/Toolbar';
import { SectionFields } from '@/directory/SectionFields';
import { type CandidateSection, filterSections } from './candidates';
import { type HonorsCandidates, periods } from './useHonorsCandidates';

type Props = { page: HonorsCandidates; sections: readonly CandidateSection[]; isStaff: boolean };

/** Chooses the term, and for staff whose candidates are listed. */
export function CandidateFilters({ page, sections, isStaff }: Props) {
  const { period, filter } = page;
  // One list serves both the lookup below and the section fields, so the ids in the two agree.
  const named = filterSections(sections);
  // The chosen subsection names the summary; without one, the section's base name does. If both
  // are empty, the summary is just "Term 1", without a trailing dot.
  const section = named.find(({ id }) => id === filter.subsection)?.name || filter.base;
  return (
    <Toolbar summary={[`Term ${period}`, section].filter(Boolean).join(' · ')}>
      <ChoiceField
        label="Award period"
        choices={periods.map((term) => ({ value: term, label: `Term ${term}` }))}
        value={period}
        onChange={page.choosePeriod}
      />
      {isStaff && (
        <>
          <SectionFields
            sections={named}
            filter={filter}
            section={filter.subsection}
            allSubsections="All matching subsections"
            onFilter={page.chooseSections}
            onSection={page.chooseSubsection}
          />
          <TextField
            label="Search learners"
            type="search"
            placeholder="Search learner, LRN, or section"
            value={filter.search}
            onChange={page.find}
          />
        </>
      )}
    </Toolbar>
  );
}
