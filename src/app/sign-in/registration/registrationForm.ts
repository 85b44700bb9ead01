export type RegistrationKind = 'student' | 'teacher';

export const isRegistrationKind = (type: string | undefined): type is RegistrationKind =>
  type === 'student' || type === 'teacher';

/** One form for both kinds: whoever chose the wrong one keeps what was typed. */
const registrationFormDefaults = {
  lrn: '',
  firstname: '',
  middlename: '',
  lastname: '',
  suffix: '',
  sex: '',
  birthdate: '',
  contact_number: '',
  email: '',
  district_id: '',
  school_id: '',
  section_id: '',
  registration_type: 'continuing',
  note: '',
  employee_id: '',
  position: '',
  designation: '',
  password: '',
  password_confirmation: '',
  accept_privacy: false,
};
export type RegistrationForm = typeof registrationFormDefaults;

/** What the server says of a Google account without a learner; it comes back with the registration. */
export type GoogleRegistration = Record<string, unknown> &
  Partial<Pick<RegistrationForm, 'firstname' | 'lastname' | 'email'>>;

export const formFor = ({
  firstname = '',
  lastname = '',
  email = '',
}: GoogleRegistration = {}): RegistrationForm => ({
  ...registrationFormDefaults,
  firstname,
  lastname,
  email,
});

export function isComplete(kind: RegistrationKind, form: RegistrationForm): boolean {
  const { accept_privacy, password, password_confirmation } = form;
  return (
    accept_privacy && (kind === 'student' || (password.length >= 8 && password === password_confirmation))
  );
}

/** A password that was typed before the other kind was chosen is nobody's business. */
export const sentForm = (kind: RegistrationKind, form: RegistrationForm): RegistrationForm =>
  kind === 'student' ? { ...form, password: '', password_confirmation: '' } : form;
