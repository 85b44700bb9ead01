/*
 * Draws the borrower part of the transaction form: a student is looked for by text, grade and
 * section, and anyone else is picked from the staff accounts. The values live in the caller's
 * form, and `change` sets several of them at once. A new type, grade or section clears the chosen
 * borrower in the same step, so an id picked under the earlier choice doesn't stay behind unseen.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { withHeld } from '@/app/ui/heldChoice';
import { MoreToFind } from '@/app/ui/MoreToFind';
import { TextField } from '@/app/ui/TextField';
import type { FieldOf } from '@/app/ui/useSaveForm';
import type { transactionFormDefaults } from '../formDefaults';
import type { InventoryOptions, InventoryStaff } from '../records';
import { mostOffered, studentChoices, studentLabel, type TransactionForm } from './transactionForm';

const borrowerTypes = [
  { value: 'student', label: 'Student' },
  { value: 'teacher', label: 'Teacher' },
  { value: 'staff', label: 'Staff / administrator' },
] as const;

/**
 * Ids become strings to serve as choice values. Empty parts are dropped before joining, so a name
 * without a role stands alone with no dot after it. The dialog uses this for the lender as well.
 */
export const staffChoices = (staff: readonly InventoryStaff[]) =>
  staff.map(({ id, full_name, role }) => ({
    value: String(id),
    label: [full_name, role].filter(Boolean).join(' · '),
  }));

/**
 * A grade recurs for each of its sections, so repeats are merged in the order first seen and empty
 * names are dropped: 7, 7, "" and 8 give the choices 7 and 8.
 */
const named = (names: readonly string[]) =>
  [...new Set(names)].filter(Boolean).map((name) => ({ value: name, label: name }));

type Props = {
  options: InventoryOptions;
  /**
   * Gives the props that tie a control to a form field. An `onChange` written after the spread
   * replaces any that the spread brings, so it must set the field itself along with its resets.
   */
  field: FieldOf<typeof transactionFormDefaults>;
  form: TransactionForm;
  change: (fields: Partial<TransactionForm>) => void;
};

/** Leads to one learner, or to one account of those who work here. */
export function BorrowerFields({ options: { staff, students, sections }, field, form, change }: Props) {
  const { borrower_type } = form;
  // Built ahead of the branches because both of them begin with it.
  const type = (
    <ChoiceField
      label="Borrower type"
      choices={borrowerTypes}
      {...field('borrower_type')}
      onChange={(chosen) =>
        change({ borrower_type: chosen, borrower_user_id: null, borrower_student_id: null })
      }
    />
  );
  if (borrower_type !== 'student') {
    // The teacher type narrows the accounts by `is_teacher`; the staff type offers the whole list,
    // teachers included.
    const isTeacher = borrower_type === 'teacher';
    return (
      <>
        {type}
        <ChoiceField
          label={isTeacher ? 'Teacher borrower' : 'Staff borrower'}
          required
          blank="Select account"
          hint="Student grade, section, and LRN are not required for this borrower type."
          choices={staffChoices(isTeacher ? staff.filter(({ is_teacher }) => is_teacher) : staff)}
          {...field('borrower_user_id')}
        />
      </>
    );
  }
  // Compared as numbers, since a form value may be a string. With nobody chosen, null becomes 0,
  // which finds no one unless a student has that id. The search goes through all students, so the
  // label is known even when the filters leave the student out.
  const chosen = students.find(({ id }) => id === Number(form.borrower_student_id));
  // Unlike grade and section, the search text has no reset of its own here, so the chosen student
  // may be missing from this list. That is why the held id and its label go to `withHeld` below.
  const offered = studentChoices(students, form);
  // Without a grade chosen, sections of all grades pass.
  const sectionsOfGrade = sections.filter(
    ({ grade_name }) => !form.grade_filter || grade_name === form.grade_filter,
  );
  return (
    <>
      {type}
      <TextField
        label="Find student"
        placeholder="LRN, lastname, firstname, or full name"
        autoComplete="off"
        {...field('student_search')}
      />
      <ChoiceField
        label="Grade level"
        blank="All grades"
        choices={named(sections.map(({ grade_name }) => grade_name))}
        {...field('grade_filter')}
        onChange={(grade) => change({ grade_filter: grade, section_filter: '', borrower_student_id: null })}
      />
      <ChoiceField
        label="Section"
        blank="All sections"
        choices={named(sectionsOfGrade.map(({ name }) => name))}
        {...field('section_filter')}
        onChange={(section) => change({ section_filter: section, borrower_student_id: null })}
      />
      <ChoiceField
        label="Student borrower"
        required
        blank="Select student"
        choices={withHeld(offered, form.borrower_student_id, chosen && studentLabel(chosen))}
        {...field('borrower_student_id')}
      />
      <MoreToFind listed={offered.length} most={mostOffered} />
    </>
  );
}
