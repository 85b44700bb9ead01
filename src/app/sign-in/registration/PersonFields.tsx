/*
 * Supplies the groups of inputs that describe a person: name, learner number, birth and work. Each
 * asks `field` for the binding of a form key and spreads it into the input, so the values stay
 * with the caller. The two number inputs filter the text before it is stored.
 */
import { buildConfig } from '@/app/config/config';
import { manilaDate } from '@/app/dates/clock';
import { idNumberIn } from '@/app/idNumberIn';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { TextField } from '@/app/ui/TextField';
import type { FieldOf } from '@/app/ui/useSaveForm';
import type { RegistrationForm } from './registrationForm';

type Props = { field: FieldOf<RegistrationForm> };

const suffixes = ['Jr.', 'Sr.', 'II', 'III', 'IV'].map((value) => ({ value, label: value }));
/**
 * The form keeps the letter; the word is only shown.
 */
const sexes = [
  { value: 'M', label: 'Male' },
  { value: 'F', label: 'Female' },
];

export const NameFields = ({ field }: Props) => (
  <>
    <TextField
      label="First name"
      required
      maxLength={100}
      autoComplete="given-name"
      {...field('firstname')}
    />
    <TextField label="Middle name" maxLength={100} autoComplete="additional-name" {...field('middlename')} />
    <TextField label="Last name" required maxLength={100} autoComplete="family-name" {...field('lastname')} />
    <ChoiceField label="Suffix" blank="None" choices={suffixes} {...field('suffix')} />
  </>
);

/**
 * `onChange` must follow the spread, or the binding's own handler would win and store the raw
 * text. Typing "1082-2120-0001" stores "108221200001", which then meets the pattern of exactly 12
 * digits.
 */
export function LearnerNumberField({ field }: Props) {
  const lrn = field('lrn');
  return (
    <TextField
      label="LRN"
      required
      inputMode="numeric"
      pattern="\d{12}"
      title="12 digits"
      placeholder="12-digit Learner Reference Number"
      hint="Your LRN is checked before an account is linked."
      {...lrn}
      onChange={(text) => lrn.onChange(idNumberIn(text, 12))}
    />
  );
}

/**
 * The latest birthdate is today in Manila, worked out at each render, so a page left open does not
 * keep an old limit once it renders again.
 */
export const BirthFields = ({ field }: Props) => (
  <>
    <ChoiceField label="Sex" required blank="Select" choices={sexes} {...field('sex')} />
    <DateField
      type="date"
      label="Birthdate"
      required
      optional
      min="1950-01-01"
      max={manilaDate()}
      {...field('birthdate')}
    />
  </>
);

/**
 * Turns plain names into choices whose stored value is the name itself.
 */
const named = (names: string[]) => names.map((value) => ({ value, label: value }));
const domain = buildConfig.staffMailDomain;

type WorkProps = Props & { positions: string[]; designations: string[] };

/**
 * The dots of the mail domain are escaped for the pattern, since a bare dot would match any
 * character: "a.example" becomes "a\.example", which refuses "aXexample". Before the "@" at least
 * one character is needed, with no space or second "@".
 */
export function WorkFields({ field, positions, designations }: WorkProps) {
  const employee = field('employee_id');
  return (
    <>
      <TextField
        label="Morvad email"
        required
        type="email"
        pattern={`[^@\\s]+@${domain.replaceAll('.', '\\.')}`}
        title={`Your address at ${domain}`}
        placeholder={`juan.delacruz@${domain}`}
        autoComplete="email"
        {...field('email')}
      />
      <TextField
        label="Employee ID"
        required
        inputMode="numeric"
        pattern="\d{7}"
        title="7 digits"
        placeholder="7 digits"
        {...employee}
        onChange={(text) => employee.onChange(idNumberIn(text, 7))}
      />
      <ChoiceField
        label="Position"
        required
        blank="Select position"
        choices={named(positions)}
        {...field('position')}
      />
      <ChoiceField
        label="Designation"
        blank="No designation"
        choices={named(designations)}
        {...field('designation')}
      />
    </>
  );
}
