/*
 * Lays out a teacher's service record over the shared details form. What is shown as chosen comes
 * from the draft, while the saved profile supplies the choices and tells which posts the school
 * office has appointed. Those posts can't be emptied here, and appointed auxiliary designations
 * stay fixed until the form reports a problem, as when the server refuses a role that has ended
 * meanwhile.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { ChoiceRows } from '@/app/ui/ChoiceRows';
import { TextField } from '@/app/ui/TextField';
import { appointedByOffice } from '@/directory/appointments';
import { EducationCredentialsEditor } from '@/directory/EducationCredentialsEditor';
import { directoryOptionLists } from '@/directory/entityFields';
import { NationalCertificatesPicker } from '@/directory/NationalCertificatesPicker';
import type { OwnProfile } from '../records';
import { SubjectAreas } from './SubjectAreas';
import type { DetailsForm } from './useDetailsForm';

/** Whoever holds something that is no longer offered sees it chosen. */
const choicesWith = (names: readonly string[], held: string | null) =>
  [...new Set([...names, held ?? ''])].filter(Boolean).map((name) => ({ value: name, label: name }));
/**
 * The option lists hold pairs, of which only the first entry is used, as value and as label alike.
 */
const namesOf = (list: readonly (readonly [string, string])[]) => list.map(([name]) => name);

/** A teacher's service and qualifications. */
export function TeacherFields({ profile, form }: { profile: OwnProfile; form: DetailsForm }) {
  // Plain inputs are bound by name through `field`. The editors of credentials, certificates,
  // designations and areas instead put their whole new value into the draft with `change`.
  const { field, draft, change, busy } = form;
  // Joins a field's binding with its choices: the offered names, then the saved value, then the
  // drafted one, each once. With 'Teacher III' offered and 'Master Teacher I' saved, both can be
  // chosen, and the saved one stays in the list after another is picked, so the choice can be
  // taken back.
  const choice = (
    name: 'position' | 'designation' | 'highest_education' | 'appointment_status' | 'vocational_training',
    names: readonly string[] = [],
  ) => ({ ...field(name), choices: choicesWith([...names, profile[name] ?? ''], draft[name]) });
  // Judged by the saved profile and not by the draft, so picking another entry does not change the
  // answer. A post that is missing counts as an empty name.
  const isAppointed = (name: 'position' | 'designation') => appointedByOffice(profile[name] ?? '');
  /** What only the office can give back isn't emptied here, unless the office has done so meanwhile. */
  const blank = (name: 'position' | 'designation', text: string) =>
    draft[name] && isAppointed(name) ? undefined : text;
  // `highest_education` is edited in two places, by its own choice field and by the credentials
  // editor. Both write to the same draft value, so each shows what the other has set.
  return (
    <>
      <TextField label="Employee ID" maxLength={40} {...field('employee_id')} />
      <ChoiceField
        label="Position"
        blank={blank('position', 'Select a teacher position')}
        hint={isAppointed('position') && 'Only the school office can change your position.'}
        {...choice('position', isAppointed('position') ? [] : profile.position_options)}
      />
      <ChoiceField
        label="Designation"
        blank={blank('designation', 'No designation')}
        {...choice('designation', profile.designation_options)}
      />
      <ChoiceField
        label="Highest educational attainment"
        blank="Select attainment"
        {...choice('highest_education', namesOf(directoryOptionLists.highest_education))}
      />
      <div className="form-grid__wide">
        <EducationCredentialsEditor
          value={draft.education_credentials}
          onChange={(education_credentials) => change({ education_credentials })}
          highestEducation={draft.highest_education ?? ''}
          onHighestEducationChange={(highest_education) => change({ highest_education })}
          disabled={busy}
        />
      </div>
      <ChoiceField
        label="Employment status"
        blank="Select employment status"
        {...choice('appointment_status', namesOf(directoryOptionLists.appointment_status))}
      />
      <ChoiceField
        label="Vocational training"
        blank="No vocational training"
        {...choice('vocational_training', namesOf(directoryOptionLists.vocational_training))}
      />
      <div className="form-grid__wide">
        <strong>National certificates</strong>
        <NationalCertificatesPicker
          value={draft.national_certificates ?? ''}
          onChange={(national_certificates) => change({ national_certificates })}
          disabled={busy}
        />
      </div>
      <TextField label="License number" maxLength={40} {...field('license_number')} />
      <ChoiceRows
        legend="Auxiliary designation(s)"
        hint="Select every additional school-authorized role."
        item="designation"
        blank="No auxiliary designation"
        choices={profile.auxiliary_designation_options ?? []}
        value={draft.auxiliary_designations}
        // The school office may have ended some meanwhile.
        fixed={form.problem ? [] : profile.auxiliary_designations?.filter(appointedByOffice)}
        error={field('auxiliary_designations').error}
        onChange={(auxiliary_designations) => change({ auxiliary_designations })}
      />
      <SubjectAreas
        profile={profile}
        value={draft.subject_area_keys}
        onChange={(subject_area_keys) => change({ subject_area_keys })}
      />
    </>
  );
}
