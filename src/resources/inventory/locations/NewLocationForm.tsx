/*
 * Collects the details of a new inventory location in a save dialog and sends them through
 * addLocation. The dialog holds the draft, which starts from locationFormDefaults, and gives the
 * inputs their bindings through field. Choosing a linked room also fills in what that room says of
 * the place, by way of linkedRoomFields. On save, the linked room and the capacity are brought
 * into the form that the body needs.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { withHeld } from '@/app/ui/heldChoice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { titleCaseText } from '@/directory/recordRules';
import { addLocation, type InventoryOptions, type LocationBody } from '../api';
import { locationFormDefaults } from '../formDefaults';
import { IconField } from '../IconField';
import { linkedRoomFields, newLocationTypes, roomLabel } from './locationRules';
import { StaffPicker } from './StaffPicker';

type Props = {
  options: Pick<InventoryOptions, 'staff' | 'rooms'>;
  onClose: () => void;
  onSaved: () => void;
};

/**
 * A linked room can set a room_type that is not in this list, which is why the form passes the
 * draft's present type to withHeld along with it.
 */
const types = newLocationTypes.map((type) => ({ value: type, label: titleCaseText(type) }));

/**
 * Inputs deliver text where LocationBody wants numbers, so save converts both: a capacity of '30'
 * becomes 30, while '' gives Number('') = 0, which || turns into null. A capacity of 0 therefore
 * ends as null too.
 */
export function NewLocationForm({ options: { staff, rooms }, onClose, onSaved }: Props) {
  return (
    <SaveDialog<LocationBody, unknown>
      eyebrow="Inventory administration"
      title="Add inventory location"
      fallback="The location or custodian could not be saved."
      keepAs="inventory location new"
      record={locationFormDefaults}
      save={(draft, saving) =>
        addLocation(
          { ...draft, room_id: Number(draft.room_id) || null, capacity: Number(draft.capacity) || null },
          saving,
        )
      }
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field, { draft, change }) => (
        <>
          <TextField
            label="Location name"
            required
            placeholder="Room, laboratory, office, or workshop name"
            {...field('name')}
          />
          <ChoiceField
            label="Location type"
            required
            choices={withHeld(types, draft.room_type, titleCaseText(draft.room_type))}
            {...field('room_type')}
          />
          <ChoiceField
            label="Linked Tavrel room"
            className="form-grid__wide"
            hint="Link the library, workshops, laboratories, and classrooms to the same room record used by Tavrel."
            blank="Standalone inventory location"
            choices={rooms.map((room) => ({ value: String(room.id), label: roomLabel(room) }))}
            {...field('room_id')}
            onChange={(room_id) => {
              // The choice carries the id as text, so ids are compared as strings. A value that
              // matches no room, like the blank choice, gives undefined.
              const room = rooms.find(({ id }) => String(id) === room_id);
              // The room's type replaces the chosen one, whereas name, building and floor are
              // taken only where the draft has none. Without a room nothing but room_id changes,
              // so texts filled in earlier remain.
              change({ room_id, ...linkedRoomFields(room, draft) });
            }}
          />
          <TextField label="Building" {...field('building')} />
          <TextField label="Floor" {...field('floor')} />
          <TextField label="Capacity" type="number" min={1} {...field('capacity')} />
          <IconField {...field('icon')} />
          <TextField
            label="HTTPS logo URL"
            type="url"
            placeholder="https://…"
            className="form-grid__wide"
            {...field('logo_url')}
          />
          <StaffPicker label="Custodians (one or more)" staff={staff} {...field('custodian_user_ids')} />
          <TextAreaField label="Description" className="form-grid__wide" {...field('description')} />
        </>
      )}
    </SaveDialog>
  );
}
