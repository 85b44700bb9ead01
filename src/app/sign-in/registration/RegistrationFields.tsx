/*
 * Puts together the two registration forms: four numbered steps for learners, one plain run of
 * fields for staff. Both draw on the same `field` bindings and share the name, contact and school
 * groups, so a value under a shared key shows in either form.
 */
import type { ComponentProps, ReactNode } from 'react';
import { phoneHint } from '@/app/phoneHint';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import type { FieldOf } from '@/app/ui/useSaveForm';
import { PasswordFields } from './PasswordFields';
import { BirthFields, LearnerNumberField, NameFields, WorkFields } from './PersonFields';
import type { RegistrationForm } from './registrationForm';
import { SchoolFields } from './SchoolFields';

type Props = {
  field: FieldOf<RegistrationForm>;
  /**
   * Taken from the props of `SchoolFields`, so a new required prop there must be supplied by the
   * callers here. `kind` and `field` are left out because each form sets them itself.
   */
  school: Omit<ComponentProps<typeof SchoolFields>, 'kind' | 'field'>;
};

/**
 * The number is hidden from assistive technology, so the heading is read by its title alone.
 */
const Step = ({ number, title, children }: { number: number; title: string; children: ReactNode }) => (
  <header className="registration-step">
    <span aria-hidden>{number}</span>
    <h2>{title}</h2>
    <p>{children}</p>
  </header>
);

const registrationTypes = [
  { value: 'continuing', label: 'New / continuing learner' },
  { value: 'transferred', label: 'Transferred learner' },
  { value: 'new', label: 'New learner' },
];

/**
 * The hint follows the number as it is typed, since it is worked out from the current value at
 * each render.
 */
const ContactNumber = ({ field }: Pick<Props, 'field'>) => (
  <TextField
    label="Contact number"
    type="tel"
    maxLength={50}
    autoComplete="tel"
    placeholder="09XX XXX XXXX"
    hint={phoneHint(field('contact_number').value)}
    {...field('contact_number')}
  />
);

/**
 * Asks for no password: the last step only explains that the school issues the first one. Email
 * may stay empty here, while the staff form requires it under the same key.
 */
export const LearnerFields = ({ field, school }: Props) => (
  <>
    <Step number={1} title="Personal information">
      Enter the learner’s official school-record details.
    </Step>
    <LearnerNumberField field={field} />
    <NameFields field={field} />
    <BirthFields field={field} />
    <Step number={2} title="Contact">
      Add contact details for registration updates and account recovery.
    </Step>
    <ContactNumber field={field} />
    <TextField
      label="Email (optional)"
      type="email"
      maxLength={200}
      autoComplete="email"
      {...field('email')}
    />
    <Step number={3} title="Enrollment">
      Select the school and intended section for adviser approval.
    </Step>
    <SchoolFields kind="student" field={field} {...school} />
    <ChoiceField
      label="Registration type"
      required
      choices={registrationTypes}
      {...field('registration_type')}
    />
    <TextAreaField
      className="form-grid__wide"
      label="Note for adviser / registrar"
      maxLength={1000}
      placeholder="Optional context for class validation"
      {...field('note')}
    />
    <Step number={4} title="Account security">
      After approval, sign in with your LRN and the initial password issued by your school. You will then set
      a private password.
    </Step>
  </>
);

type StaffProps = Props & { positions: string[]; designations: string[] };

/**
 * `choices` gathers all props besides `field` and `school`, now the positions and designations,
 * and passes them to `WorkFields`. Unlike learners, staff choose their password here.
 */
export const StaffFields = ({ field, school, ...choices }: StaffProps) => (
  <>
    <NameFields field={field} />
    <WorkFields field={field} {...choices} />
    <ContactNumber field={field} />
    <SchoolFields kind="teacher" field={field} {...school} />
    <PasswordFields field={field} />
  </>
);
