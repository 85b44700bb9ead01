import { ChoiceField } from '@/app/ui/ChoiceField';
import { gradeChoices, nameChoices } from './sectionChoices';
import { type ListedSection, type SectionFilter, sectionsWithin } from './sectionFilter';

type Props = {
  sections: readonly ListedSection[];
  filter: SectionFilter;
  /** The section that is shown; 0 for all that the filter lets pass. */
  section: number;
  /** Offers to show them all, by this name. */
  allSubsections?: string;
  /** With the first section that the new filter lets pass. */
  onFilter: (filter: SectionFilter, first: ListedSection | undefined) => void;
  onSection: (id: number) => void;
};

/** Leads over grade and section to the subsection whose records are shown. */
export function SectionFields({ sections, filter, section, allSubsections, onFilter, onSection }: Props) {
  const { grade, base } = filter;
  const choose = (next: SectionFilter) => onFilter(next, sectionsWithin(sections, next)[0]);
  return (
    <>
      <ChoiceField
        label="Grade level"
        blank="All grades"
        choices={gradeChoices(sections.map(({ grade_level }) => grade_level))}
        value={grade ? String(grade) : ''}
        onChange={(level) => choose({ grade: Number(level), base: '' })}
      />
      <ChoiceField
        label="Section"
        blank="All sections"
        choices={nameChoices(sectionsWithin(sections, { grade, base: '' }).map(({ base_name }) => base_name))}
        value={base}
        onChange={(name) => choose({ grade, base: name })}
      />
      <ChoiceField
        label="Subsection"
        blank={allSubsections}
        choices={sectionsWithin(sections, filter).map(({ id, name }) => ({ value: String(id), label: name }))}
        value={section ? String(section) : ''}
        onChange={(id) => onSection(Number(id))}
      />
    </>
  );
}
