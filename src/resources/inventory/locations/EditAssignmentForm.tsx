/*
 * Edits one existing custodian assignment, including handing it to another person. The record is
 * first turned into plain form values, which serve both as the dialog's starting point and as the
 * base for deciding the date. Choosing another custodian also adjusts the assigned date in the
 * same change, and on saving the draft is reduced to its changed fields before it is sent.
 */
import { manilaDate } from '@/app/dates/clock';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { withHeld } from '@/app/ui/heldChoice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { changedFields } from '../../changedFields';
import { type CustodianAssignment, changeCustodian, type InventoryStaff } from '../api';
import { assignmentChoices } from './AssignCustodiansForm';

type Props = {
  assignment: CustodianAssignment;
  staff: readonly InventoryStaff[];
  onClose: () => void;
  onSaved: () => void;
};

/**
 * A date input takes just year, month and day, so '2024-03-05T00:00:00Z' is cut to '2024-03-05'.
 * Null dates and remarks become '' to keep the inputs filled with text.
 */
const assignmentToForm = ({ user_id, assignment_type, assigned_date, remarks }: CustodianAssignment) => ({
  user_id,
  assignment_type,
  assigned_date: (assigned_date ?? '').slice(0, 10),
  remarks: remarks ?? '',
});

export function EditAssignmentForm({ assignment, staff, onClose, onSaved }: Props) {
  const shown = assignmentToForm(assignment);
  // Say user 7 has held this since 2024-01-10. Choosing user 9 with that date untouched gives
  // today's date in Manila; if 2024-02-01 had been typed, it stays. Going back to user 7 restores
  // 2024-01-10, whatever was typed in between.
  function dayFor(user: number, day: string): string {
    if (user === shown.user_id) return shown.assigned_date;
    return day === shown.assigned_date ? manilaDate() : day;
  }
  // Choice values are text, so ids are turned into strings here and back into numbers in dayFor's
  // argument and on saving.
  const people = staff.map(({ id, full_name }) => ({ value: String(id), label: full_name }));
  return (
    <SaveDialog<typeof shown, unknown>
      eyebrow="Connected location & custodian record"
      title={assignment.user_name}
      submitLabel="Save changes"
      fallback="The requested change could not be saved."
      keepAs={`custodian ${assignment.id}`}
      record={shown}
      save={(draft, saving) => {
        // The number must be restored before changedFields runs, since the record holds user_id as
        // a number and '7' is not the same value as 7.
        const body = { ...draft, user_id: Number(draft.user_id) };
        return changeCustodian(assignment.id, changedFields(body, saving), saving);
      }}
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field, { draft, change }) => (
        <>
          <ChoiceField
            label="Custodian"
            choices={withHeld(people, shown.user_id, assignment.user_name)}
            {...field('user_id')}
            // A successor answers from today on, unless another day is typed.
            onChange={(user_id) =>
              change({ user_id, assigned_date: dayFor(Number(user_id), draft.assigned_date) })
            }
          />
          <ChoiceField
            label="Assignment"
            choices={withHeld(assignmentChoices, shown.assignment_type)}
            {...field('assignment_type')}
          />
          <DateField label="Assigned date" type="date" required {...field('assigned_date')} />
          <TextAreaField label="Remarks" rows={4} className="form-grid__wide" {...field('remarks')} />
        </>
      )}
    </SaveDialog>
  );
}
