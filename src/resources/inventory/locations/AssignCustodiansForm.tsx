/*
 * Lets an administrator make one or more staff members custodians of a location in a single save.
 * SaveDialog holds the draft and binds each input through field(name); on submit the draft is
 * turned into the request body and goes to assignCustodians. The choices of assignment type are
 * exported because the edit form offers the same ones.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { choicesOf } from '@/app/ui/heldChoice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { assignCustodians, type InventoryLocation, type InventoryStaff } from '../api';
import { custodianAssignmentDefaults } from '../formDefaults';
import { assignmentTypes } from './locationRules';
import { StaffPicker } from './StaffPicker';

type Props = {
  staff: readonly InventoryStaff[];
  locations: readonly InventoryLocation[];
  onClose: () => void;
  /**
   * Called once the save is done; closing the dialog and reloading the lists is left to the
   * caller.
   */
  onSaved: () => void;
};

/**
 * Each type is its own label, so the text shown is exactly the value sent.
 */
export const assignmentChoices = assignmentTypes.map((type) => ({ value: type, label: type }));

export function AssignCustodiansForm({ staff, locations, onClose, onSaved }: Props) {
  // In save the chosen location may be text: '4' is sent as 4, while '' becomes 0 through Number
  // and then null through ||. The other draft fields go out as the inputs left them.
  return (
    <SaveDialog<typeof custodianAssignmentDefaults, unknown>
      eyebrow="Inventory administration"
      title="Assign one or more custodians"
      fallback="The location or custodian could not be saved."
      keepAs="new custodians"
      record={custodianAssignmentDefaults}
      save={(draft, saving) =>
        assignCustodians({ ...draft, location_id: Number(draft.location_id) || null }, saving)
      }
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field) => (
        <>
          <StaffPicker label="Nimbra staff accounts" staff={staff} {...field('user_ids')} />
          <ChoiceField
            label="Location"
            required
            blank="Select location"
            choices={choicesOf(locations)}
            {...field('location_id')}
          />
          <ChoiceField label="Assignment type" choices={assignmentChoices} {...field('assignment_type')} />
          <DateField label="Assigned date" type="date" optional {...field('assigned_date')} />
          <TextAreaField label="Remarks" className="form-grid__wide" {...field('remarks')} />
        </>
      )}
    </SaveDialog>
  );
}
