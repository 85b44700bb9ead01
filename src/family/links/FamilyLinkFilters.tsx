/*
 * Draws the choices that narrow the family list, with a one-line summary of them. It keeps no
 * state: the values come from the selection, and a change is reported to the owner. A wider choice
 * clears the narrower ones, since a new year drops the school and section, and a new school drops
 * the section.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Toolbar } from '@/app/ui/Toolbar';
import type { FamilyLinkOptions } from '../familyDirectory';
import { relationshipOrNull } from '../familyScope';
import type { FamilyLinkSelection } from '../familySelection';

type Props = {
  options: FamilyLinkOptions;
  selection: FamilyLinkSelection;
  /** The options are still those of another school or year. */
  loading: boolean;
  /**
   * Carries only the fields that change: null clears one, and a field left out keeps its value.
   */
  onChange: (change: FamilyLinkSelection) => void;
};

/**
 * The fields compare strings, while ids are numbers: 12 gives '12', and no id gives '', which
 * matches no class.
 */
const textOf = (id: number | null | undefined) => String(id ?? '');

export function FamilyLinkFilters({ options, selection, loading, onChange }: Props) {
  const { schoolYears, schools, sections, relationshipFilters, canSelectSchool } = options;
  const { schoolYearId, schoolId, sectionId, relationship, invalidSection } = selection;
  const years = schoolYears.map(({ id, label, isCurrent }) => ({
    value: String(id),
    label: isCurrent ? `${label} · Current` : label,
  }));
  const classes = sections.map(({ id, name, grade }) => ({
    value: String(id),
    label: `${grade.name} — ${name}`,
  }));
  // A section that the options lack still needs an entry, or its value would match no choice and
  // the summary would say that all sections are shown.
  if (invalidSection) classes.unshift({ value: textOf(sectionId), label: 'Requested section unavailable' });
  const everywhere = 'All authorized sections';
  // A year or relationship that isn't found drops out of the summary, because flatMap spreads the
  // empty array to nothing. The year is looked up in schoolYears, whose labels lack the "Current"
  // mark.
  const chosen = [
    schoolYears.find(({ id }) => id === schoolYearId),
    classes.find(({ value }) => value === textOf(sectionId)) ?? { label: everywhere },
    relationshipFilters.find(({ id }) => id === relationship),
  ];

  return (
    <Toolbar summary={chosen.flatMap((choice) => choice?.label ?? []).join(' · ')}>
      <ChoiceField
        label="School year"
        choices={years}
        value={textOf(schoolYearId)}
        disabled={years.length < 2}
        onChange={(year) => onChange({ schoolYearId: Number(year), schoolId: null, sectionId: null })}
      />
      <ChoiceField
        label="Scope school"
        choices={schools.map(({ id, name }) => ({ value: String(id), label: name }))}
        value={textOf(schoolId)}
        disabled={!canSelectSchool || schools.length < 2}
        onChange={(school) => onChange({ schoolId: Number(school), sectionId: null })}
      />
      <ChoiceField
        label="Section"
        blank={everywhere}
        choices={classes}
        value={textOf(sectionId)}
        disabled={loading}
        onChange={(section) => onChange({ sectionId: Number(section) || null })}
      />
      <ChoiceField
        label="Relationship"
        choices={relationshipFilters.map(({ id, label }) => ({ value: id, label }))}
        value={relationship ?? 'all'}
        disabled={loading}
        onChange={(next) => onChange({ relationship: relationshipOrNull(next) })}
      />
    </Toolbar>
  );
}
