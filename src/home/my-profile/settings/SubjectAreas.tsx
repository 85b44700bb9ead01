/*
 * Shows a checkbox for each area of the profile's catalog and passes on the whole new list of keys
 * at each click, while the draft stays with the form.
 */
import { Checkbox } from '@/app/ui/Checkbox';
import type { OwnProfile } from '../records';
import { sourcesText, toggled } from './detailsForm';

/**
 * `value` holds only what the teacher has chosen, so an area known from another source alone is
 * unticked, though that source is named.
 */
type Props = { profile: OwnProfile; value: string[]; onChange: (keys: string[]) => void };

export function SubjectAreas({ profile, value, onChange }: Props) {
  return (
    <fieldset className="subject-areas form-grid__wide">
      <legend>Subject areas</legend>
      <p>
        Choose the areas you currently teach or specialize in. Class-program assignments and head-teacher tags
        are shown as connected sources.
      </p>
      {profile.subject_area_catalog?.map(({ key, name }) => (
        <Checkbox
          key={key}
          label={
            <>
              {name}
              <small>{sourcesText(profile, key)}</small>
            </>
          }
          value={value.includes(key)}
          onChange={() => onChange(toggled(value, key))}
        />
      ))}
    </fieldset>
  );
}
