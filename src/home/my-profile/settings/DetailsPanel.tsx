/*
 * Shows the account details as one form, with fields that depend on the kind of profile. The
 * draft, the saving and the questions asked along the way belong to the form object passed in;
 * this panel binds its inputs to `field` and hands the submit event on. Learners see their name
 * and birthdate locked, while teachers and parents get fields of their own.
 */
import { Save } from 'lucide-react';
import { manilaDate } from '@/app/dates/clock';
import { phoneHint } from '@/app/phoneHint';
import { Button } from '@/app/ui/Button';
import { DateField } from '@/app/ui/DateField';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { useUnsavedPart } from '@/app/ui/unsavedParts';
import { LeadershipBadges } from '../LeadershipBadges';
import { leadershipBadges } from '../learnerOffices';
import { ProfilePanel } from '../ProfilePanel';
import type { OwnProfile } from '../records';
import { TeacherFields } from './TeacherFields';
import type { DetailsForm } from './useDetailsForm';
import './DetailsPanel.css';

/**
 * The caller creates `form` and keeps it, so the draft doesn't depend on this panel staying
 * mounted.
 */
type Props = { profile: OwnProfile; form: DetailsForm };

/** The person's own details, in one form. */
export function DetailsPanel({ profile, form }: Props) {
  const { field, busy, problem, isSaved, submit } = form;
  // Reports typed but unsaved details to the surrounding page, which can then ask before they are
  // lost.
  useUnsavedPart(form.unsaved);
  const isLearner = profile.profile_type === 'student';
  const { class_officers, beadles } = profile.student_badges;
  // Positions are stored with underscores: "vice_president" would read "vice president". Other
  // kinds of profile get an empty list, and with it no badge block.
  const badges = isLearner
    ? leadershipBadges({ class_officers, beadles }, (position) => position.replaceAll('_', ' '))
    : [];
  // Report cards print what the school's record says.
  const official = isLearner && { disabled: true };
  // For anyone but a learner `official` is false, and spreading false adds no props, so the name
  // fields stay open. A learner's birthdate is read from the profile and not from the draft, since
  // it can't be edited here. For others the date is optional and runs from 1900 to today by the
  // Manila clock, whatever zone the device is in. The phone hint follows the draft as it is typed.
  // The occupation's value comes after the spread, so it overrides the one from `field`. The role
  // at the end is for reading and isn't bound to the draft.
  return (
    <ProfilePanel eyebrow="Profile details" title="Account information">
      {badges.length > 0 && <LeadershipBadges badges={badges} />}
      <form
        className="profile-details"
        onSubmit={(event) => {
          // Else the browser would submit the form itself and load the page anew.
          event.preventDefault();
          // The form element goes along to submit. `void` marks that nothing here waits for the
          // promise; progress and errors come back through `busy` and `problem`.
          void submit(event.currentTarget);
        }}
      >
        {isLearner && (
          <p className="profile-details__note">
            Your name and birthdate are those of your official school record. Ask your adviser to correct
            them.
          </p>
        )}
        {form.offer}
        <fieldset className="form-grid" disabled={busy}>
          <TextField label="First name" required maxLength={100} {...official} {...field('firstname')} />
          <TextField label="Middle name" maxLength={100} {...official} {...field('middlename')} />
          <TextField label="Last name" required maxLength={100} {...official} {...field('lastname')} />
          <TextField label="Suffix" maxLength={20} {...official} {...field('suffix')} />
          <TextField label="Morvad email" type="email" maxLength={150} {...field('email')} />
          <TextField label="Personal email" type="email" maxLength={150} {...field('personal_email')} />
          <TextField
            label="Contact number"
            type="tel"
            maxLength={40}
            hint={phoneHint(field('contact_number').value)}
            {...field('contact_number')}
          />
          {isLearner ? (
            <TextField label="Birthdate" type="date" disabled value={profile.birthdate} />
          ) : (
            <DateField
              label="Birthdate"
              type="date"
              optional
              min="1900-01-01"
              max={manilaDate()}
              {...field('birthdate')}
            />
          )}
          {profile.profile_type === 'teacher' && <TeacherFields profile={profile} form={form} />}
          {profile.profile_type === 'parent' && (
            <TextField
              label="Occupation"
              maxLength={100}
              {...field('occupation')}
              value={form.draft.occupation}
            />
          )}
          <TextField label="Primary access" readOnly value={profile.role.replaceAll('_', ' ')} />
        </fieldset>
        <div className="profile-details__save">
          <Button type="submit" variant="primary" icon={Save} busy={busy}>
            {busy ? 'Saving…' : 'Save profile'}
          </Button>
          {problem && <Notice tone="danger">{problem}</Notice>}
          {isSaved && <Notice tone="success">Profile updated in the shared NIMBRA identity.</Notice>}
        </div>
      </form>
      {form.nameQuestion}
    </ProfilePanel>
  );
}
