/*
 * Draws the linked choices of district, school and, for a student, class. Each list is requested
 * only when the choice above it is made, and a new choice empties those below it. The values live
 * in the draft of the surrounding form: they come in through `field` and go back through `change`.
 */
import { useLoad } from '@/app/http/useLoad';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { StatePanel } from '@/app/ui/StatePanel';
import type { FieldOf } from '@/app/ui/useSaveForm';
import { listPublicSections, listSchools } from './api';
import type { RegistrationForm, RegistrationKind } from './registrationForm';

type Props = {
  kind: RegistrationKind;
  field: FieldOf<RegistrationForm>;
  change: (fields: Partial<RegistrationForm>) => void;
  /** Null while they are on their way. */
  districts: { id: number; name: string }[] | null;
  /**
   * Undefined while the options load or when they name no year; the classes are then requested
   * without one.
   */
  schoolYear: number | undefined;
};

/**
 * The draft holds ids as strings, with '' for no choice, so id 12 has to become '12' to match its
 * option.
 */
const choice = ({ id, name }: { id: number; name: string }) => ({ value: String(id), label: name });

/** The school, and for a learner the class there. */
export function SchoolFields({ kind, field, change, districts, schoolYear }: Props) {
  const district = field('district_id');
  const school = field('school_id');
  const schools = useLoad((signal) => listSchools(district.value, signal), [district.value], {
    enabled: district.value !== '',
  });
  // Staff never load classes, even with a school chosen. The year is among the dependencies, so
  // the list is loaded again if the year arrives after the school was picked.
  const sections = useLoad(
    (signal) => listPublicSections({ school_id: school.value, school_year_id: schoolYear }, signal),
    [school.value, schoolYear],
    { enabled: kind === 'student' && school.value !== '' },
  );
  // When both loads have failed, the schools come first, and the retry button repeats just the
  // load whose error is shown.
  const missing = [schools, sections].find(({ error }) => error);

  // The handlers stand after the spread so that they replace the one from `field`. A new district
  // clears school and class in one change; otherwise a school of the former district could stay in
  // the draft and be sent.
  return (
    <>
      <ChoiceField
        label="District"
        required
        blank={districts ? 'Select district' : 'Loading districts…'}
        choices={(districts ?? []).map(choice)}
        {...district}
        disabled={!districts}
        onChange={(district_id) => change({ district_id, school_id: '', section_id: '' })}
      />
      <ChoiceField
        label="School"
        required
        blank="Select school"
        choices={(schools.data ?? []).map(choice)}
        {...school}
        onChange={(school_id) => change({ school_id, section_id: '' })}
      />
      {kind === 'student' && (
        <ChoiceField
          label="Current class"
          required
          blank="Select grade and section"
          choices={(sections.data ?? []).map(({ id, grade_name, section_name }) => ({
            value: String(id),
            label: `${grade_name} — ${section_name}`,
          }))}
          {...field('section_id')}
        />
      )}
      {missing && (
        <div className="form-grid__wide">
          <StatePanel type="error" compact message={missing.error} onRetry={missing.reload} />
        </div>
      )}
    </>
  );
}
