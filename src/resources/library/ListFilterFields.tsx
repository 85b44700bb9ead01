/*
 * Draws the filter toolbar of a library list and sums up the chosen filters in one line. The
 * values belong to the caller: each change goes out through onChange, and nothing is stored here.
 * Grade, section and subsection depend on one another in that order, so the choices of each are
 * drawn from what the ones before it leave over.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { withHeld } from '@/app/ui/heldChoice';
import { Toolbar } from '@/app/ui/Toolbar';
import { sectionBaseName, subsectionName, titleCaseText } from '@/directory/recordRules';
import { gradeChoices, nameChoices } from '@/directory/sectionChoices';
import { termChoices } from '@/scheduling/calendarModel';
import type { LibrarySection } from './api';
import type { ListFilters } from './useLibraryList';

type Props = {
  filters: ListFilters;
  /**
   * Gets only the fields that change. A new grade also empties section and subsection, and a new
   * section empties the subsection, since the old choice may not exist under the new one.
   */
  onChange: (change: Partial<ListFilters>) => void;
  /** None for those who see only their own records. */
  sections?: readonly LibrarySection[];
  statuses: readonly string[];
};

/** Whose textbooks or loans are listed. */
export function ListFilterFields({ filters, onChange, sections, statuses }: Props) {
  const { term, grade_level, section, subsection, status } = filters;
  // The filter holds text, so the grade of a section is turned into text before comparing. An
  // empty grade lets every section through.
  const ofGrade = (sections ?? []).filter((one) => !grade_level || String(one.grade_level) === grade_level);
  // Several sections can share a base name; those left here supply the subsection names.
  const ofSection = ofGrade.filter(({ name }) => !section || sectionBaseName(name) === section);
  // Term “2” and grade “7” give the parts “Term 2” and “Grade 7”, joined by a dot. Section and
  // subsection form one part with a space between them, and empty parts drop out.
  const chosen = [
    term && `Term ${term}`,
    grade_level && `Grade ${grade_level}`,
    [section, subsection].filter(Boolean).join(' '),
    titleCaseText(status),
  ].filter(Boolean);
  return (
    <Toolbar summary={chosen.join(' · ') || 'All records'}>
      <ChoiceField
        label="Term"
        blank="All terms"
        choices={termChoices}
        value={term}
        onChange={(value) => onChange({ term: value })}
      />
      {sections && (
        <>
          <ChoiceField
            label="Grade level"
            blank="All grades"
            choices={gradeChoices(sections.map((one) => one.grade_level))}
            value={grade_level}
            onChange={(value) => onChange({ grade_level: value, section: '', subsection: '' })}
          />
          <ChoiceField
            label="Section"
            blank="All linked sections"
            choices={nameChoices(ofGrade.map(({ name }) => sectionBaseName(name)))}
            value={section}
            onChange={(value) => onChange({ section: value, subsection: '' })}
          />
          <ChoiceField
            label="Subsection"
            blank="All subsections"
            choices={nameChoices(ofSection.map(({ name }) => subsectionName(name)))}
            value={subsection}
            onChange={(value) => onChange({ subsection: value })}
          />
        </>
      )}
      <ChoiceField
        label="Status"
        blank="All statuses"
        choices={withHeld(
          statuses.map((value) => ({ value, label: titleCaseText(value) })),
          status,
          titleCaseText(status),
        )}
        value={status}
        onChange={(value) => onChange({ status: value })}
      />
    </Toolbar>
  );
}
