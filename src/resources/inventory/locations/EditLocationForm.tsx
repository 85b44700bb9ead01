/*
 * Edits the description of one inventory location and its link to a room. The location is turned
 * into form values for SaveDialog, and on submit only the fields that differ are sent to
 * changeLocation. Values the location already holds stay selectable even when the offered lists
 * lack them, so that opening and saving the form does not lose them.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { withHeld } from '@/app/ui/heldChoice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { changedFields } from '../../changedFields';
import { changeLocation, type InventoryLocation, type InventoryRoom } from '../api';
import { IconField } from '../IconField';
import { locationToForm, locationTypes, roomLabel, spacedType } from './locationRules';

type Props = {
  location: InventoryLocation;
  /**
   * The rooms offered for linking; the one already linked may be absent from them.
   */
  rooms: readonly InventoryRoom[];
  onClose: () => void;
  onSaved: () => void;
};

const types = locationTypes.map((type) => ({ value: type, label: type }));

export function EditLocationForm({ location, rooms, onClose, onSaved }: Props) {
  // These values fill the form and also decide below whether a blank type is offered and which
  // type and room must stay selectable.
  const shown = locationToForm(location);
  const roomChoices = rooms.map((room) => ({ value: String(room.id), label: roomLabel(room) }));
  // The blank type is offered only while the location has none, so a type once set can be changed
  // but not cleared here. The blank room is offered in every case, as a location may stand alone.
  // A held room missing from the list is added under its linked_room_name.
  return (
    <SaveDialog<ReturnType<typeof locationToForm>, unknown>
      eyebrow="Connected location & custodian record"
      title={location.name}
      submitLabel="Save changes"
      fallback="The requested change could not be saved."
      keepAs={`inventory location ${location.id}`}
      record={shown}
      save={(draft, saving) => {
        // A picked '12' is sent as 12. The blank choice gives 0 through Number and then null,
        // which stands for no linked room.
        const body = { ...draft, room_id: Number(draft.room_id) || null };
        // Changing just the floor sends a body with floor alone, so the other stored fields are
        // not written again.
        return changeLocation(location.id, changedFields(body, saving), saving);
      }}
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field) => (
        <>
          <TextField label="Name" required {...field('name')} />
          <ChoiceField
            label="Type"
            blank={shown.room_type ? undefined : 'Not set'}
            choices={withHeld(types, shown.room_type, spacedType(shown.room_type))}
            {...field('room_type')}
          />
          <ChoiceField
            label="Linked Tavrel room"
            className="form-grid__wide"
            hint="One canonical room can represent a classroom, Library, laboratory, or workshop across Tavrel and Inventory."
            blank="Standalone inventory location"
            choices={withHeld(roomChoices, shown.room_id, location.linked_room_name)}
            {...field('room_id')}
          />
          <TextField label="Building" {...field('building')} />
          <TextField label="Floor" {...field('floor')} />
          <IconField {...field('icon')} />
          <TextField label="HTTPS logo URL" type="url" placeholder="https://…" {...field('logo_url')} />
          <TextAreaField label="Description" rows={4} className="form-grid__wide" {...field('description')} />
        </>
      )}
    </SaveDialog>
  );
}
