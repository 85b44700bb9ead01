/*
 * Draws the inputs for one parent or guardian and keeps no state of its own. Each change goes to
 * the owner as a whole new member, and the owner passes it back as `member`. The relationship
 * decides the title, the surname's label, whether the guardian's tie to the learner is asked for,
 * and whether the row can be removed.
 */
import { phoneHint } from '@/app/phoneHint';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { TextField } from '@/app/ui/TextField';
import type { FamilyMember } from './api';

type Props = {
  member: FamilyMember;
  /** Among those that are sent: by it the server names what it refuses. */
  place: number;
  disabled: boolean;
  /**
   * Gets a copy with one field changed; `member` itself is left as it was.
   */
  onChange: (member: FamilyMember) => void;
  /**
   * Not reachable for the mother, whose row has no such button.
   */
  onRemove: () => void;
};

const titles = { mother: 'Mother (required)', father: 'Father (optional)', guardian: 'Guardian' };

export function FamilyMemberFields({ member, place, disabled, onChange, onRemove }: Props) {
  const { relationship } = member;
  // Makes the props that the text fields share. For the second row, `field('lastname')` gives the
  // name 'members.1.lastname'. The three left out have no text input: the relationship is fixed,
  // the deceased mark is a checkbox, and `parent_id` isn't shown.
  const field = (name: Exclude<keyof FamilyMember, 'relationship' | 'is_deceased' | 'parent_id'>) => ({
    name: `members.${place}.${name}`,
    value: member[name],
    // The spread carries the relationship along, by which the owner finds the row to replace.
    onChange: (value: string) => onChange({ ...member, [name]: value }),
  });
  return (
    <fieldset className="form-grid" disabled={disabled}>
      <legend>{titles[relationship]}</legend>
      <TextField label="First name" required maxLength={100} {...field('firstname')} />
      <TextField label="Middle name" maxLength={100} {...field('middlename')} />
      <TextField
        label={relationship === 'mother' ? 'Current or married surname' : 'Surname'}
        required
        maxLength={100}
        {...field('lastname')}
      />
      <TextField
        label="Contact number"
        maxLength={30}
        hint={phoneHint(member.contact_number)}
        {...field('contact_number')}
      />
      <TextField label="Email" type="email" maxLength={150} {...field('email')} />
      <TextField label="Occupation" maxLength={150} {...field('occupation')} />
      {relationship === 'guardian' && (
        <TextField
          label="Relationship to learner"
          required
          maxLength={80}
          {...field('guardian_relationship')}
        />
      )}
      <Checkbox
        className="form-grid__wide"
        label="This parent or guardian is deceased"
        value={member.is_deceased}
        onChange={() => onChange({ ...member, is_deceased: !member.is_deceased })}
      />
      {relationship !== 'mother' && (
        <div className="form-grid__wide">
          <Button onClick={onRemove}>Remove {relationship}</Button>
        </div>
      )}
    </fieldset>
  );
}
