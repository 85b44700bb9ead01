/*
 * Renders the form that enrolls a learner who has no record yet. What is typed gathers in a draft
 * of plain strings. On submit, enroll trims the draft, turns empty fields into null and hands the
 * request to learners.change, which comes from the same object as the first day and the busy
 * state. A success empties the draft and puts the focus back on the LRN, while a refusal leaves
 * what was typed and is shown in the form.
 */
import { ExternalLink } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Link } from 'react-router';
import { manilaDate } from '@/app/dates/clock';
import { idNumberIn } from '@/app/idNumberIn';
import { phoneHint } from '@/app/phoneHint';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Form } from '@/app/ui/Form';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { enrollLearner } from '../api';
import type { Section } from '../records';
import type { ManualEnrollment as NewLearner } from '../rosterRecords';
import type { SectionLearners } from './useSectionLearners';

type Props = { section: Section; learners: SectionLearners; hidden?: boolean; autoFocus?: boolean };
/**
 * Keeps the field names of the record but makes each value a string: an untouched input holds '',
 * and null comes in when the record is sent.
 */
type Draft = { [Field in keyof NewLearner]: string };

/**
 * Serves both as the first state and as the reset after a success. The enrollment status starts
 * filled, as its choice is given no blank entry.
 */
const learnerFormBlank: Draft = {
  lrn: '',
  lastname: '',
  firstname: '',
  middlename: '',
  suffix: '',
  sex: '',
  birthdate: '',
  contact_number: '',
  email: '',
  enrollment_status: 'enrolled',
};
const same = (...values: string[]) => values.map((value) => ({ value, label: value }));
const enrollmentTypes = [
  { value: 'enrolled', label: 'New / continuing learner' },
  { value: 'transferred_in', label: 'Transferred in' },
];
const loginHint =
  'Saving creates and links the learner’s Nimbra login automatically. Initial credentials follow the first-login reference on the sign-in page.';

/** Creates a learner's record and puts it on the class list in one step. */
export function ManualEnrollment({ section, learners, hidden, autoFocus }: Props) {
  const [draft, setDraft] = useState(learnerFormBlank);
  const [enrolled, setEnrolled] = useState(0);
  const first = useRef<HTMLInputElement>(null);
  const { firstDay, setFirstDay, asksForDay, busy, outcome } = learners;
  // The LRN input puts its own onChange after this spread, so idNumberIn handles the text before
  // the draft gets it. In the other order the raw text would be stored.
  const field = (name: keyof Draft) => ({
    name,
    value: draft[name],
    // Builds on the latest draft, so two fields changed before the next render don't undo each
    // other.
    onChange: (value: string) => setDraft((was) => ({ ...was, [name]: value })),
  });

  async function enroll() {
    // Blanks count as empty: '  ' is sent as null, ' Cruz ' as 'Cruz'.
    const learner = Object.fromEntries(
      Object.entries(draft).map(([name, value]) => [name, value.trim() || null]),
    ) as NewLearner;
    // The fixed text stands in when the request resolves to null or undefined.
    const write = async () =>
      (await enrollLearner(section.id, learner, firstDay || null)) ?? 'Learner manually enrolled.';
    // After a refusal the draft and the counter stay as they are, so the entry can be corrected
    // and sent again.
    if (!(await learners.change('enroll', write))) return;
    setDraft(learnerFormBlank);
    // A count, not a flag: it differs after each success, so the effect below runs for the second
    // learner as well.
    setEnrolled((count) => count + 1);
  }

  // A whole class is typed in one after another.
  useEffect(() => {
    // Zero on mount is skipped, which leaves the first focus to autoFocus.
    if (enrolled) first.current?.focus();
  }, [enrolled]);

  // The form stays mounted while hidden, so the outcome, the autofocus and the first-day field
  // each check hidden too.
  return (
    <Form
      hidden={hidden}
      outcome={outcome?.failed && !hidden ? outcome : null}
      onSubmit={() => void enroll()}
    >
      <Notice title="Create and enroll one learner.">
        Use this only after the learner cannot be found above. This immediately adds the learner to attendance
        and every class record for this section.
      </Notice>
      <fieldset className="form-grid" disabled={busy !== null}>
        <TextField
          label="12-digit LRN"
          ref={first}
          autoFocus={autoFocus && !hidden}
          required
          inputMode="numeric"
          pattern="\d{12}"
          title="12 digits"
          {...field('lrn')}
          onChange={(value) => field('lrn').onChange(idNumberIn(value, 12))}
        />
        <TextField label="Last name" required maxLength={100} {...field('lastname')} />
        <TextField label="First name" required maxLength={100} {...field('firstname')} />
        <TextField label="Middle name" maxLength={100} {...field('middlename')} />
        <ChoiceField
          label="Suffix"
          blank="None"
          choices={same('Jr.', 'Sr.', 'II', 'III', 'IV')}
          {...field('suffix')}
        />
        <ChoiceField label="Sex" required blank="Select" choices={same('Male', 'Female')} {...field('sex')} />
        <TextField label="Birthdate" type="date" required max={manilaDate()} {...field('birthdate')} />
        <TextField
          label="Contact number"
          maxLength={50}
          hint={phoneHint(field('contact_number').value)}
          {...field('contact_number')}
        />
        <TextField label="Email" type="email" maxLength={200} {...field('email')} />
        <ChoiceField
          label="Enrollment type"
          required
          hint={loginHint}
          choices={enrollmentTypes}
          {...field('enrollment_status')}
        />
        {asksForDay && !hidden && (
          <TextField
            label="First day in the class"
            type="date"
            name="enrollment_date"
            value={firstDay}
            onChange={setFirstDay}
          />
        )}
      </fieldset>
      <div className="section-learners-dialog__actions">
        <Link to="/register/student" target="_blank" rel="noreferrer">
          Student account registration <ExternalLink size={14} aria-hidden />
        </Link>
        <Button type="submit" variant="primary" disabled={busy !== null}>
          {busy === 'enroll' ? 'Enrolling…' : 'Enroll learner'}
        </Button>
      </div>
    </Form>
  );
}
