import { useState } from 'react';
import { Field } from '@/app/ui/Field';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
import { Select } from '@/app/ui/Select';
import type { ClassProgramState } from './useClassProgram';
import type { LocatedClass } from './useProgramWrites';
import './LocationDialog.css';

type Props = { page: ClassProgramState };

export function LocationDialog({ page }: Props) {
  const { locating } = page;
  return locating && <OpenLocationDialog key={locating.id} located={locating} page={page} />;
}

const reaches = [
  {
    everyOccurrence: false,
    label: 'Only this occurrence',
    text: 'The selected day and time changes; other occurrences keep their locations.',
  },
  {
    everyOccurrence: true,
    label: 'Apply to all matching occurrences',
    text: 'Updates every active occurrence in this term with the same section/subsection, subject, and teacher.',
  },
];

function OpenLocationDialog({ located, page }: Props & { located: LocatedClass }) {
  const { saving, outcome, classProgram } = page;
  const [room, setRoom] = useState(located.room);
  const [everyOccurrence, setEveryOccurrence] = useState(false);
  const rooms = classProgram?.references.rooms ?? [];
  const isListed = rooms.some(({ room_name }) => room_name === located.room);
  return (
    <FormDialog
      eyebrow="Class location"
      title={`Update ${located.subjectName || 'subject'} location`}
      submitLabel={saving ? 'Saving…' : 'Save location'}
      dismissible={!saving}
      disabled={saving}
      formClassName="location-form"
      onClose={page.closeLocationDialog}
      onSubmit={() => void page.saveScheduleLocation(room, everyOccurrence)}
    >
      {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
      <p className="location-form__class">
        <span>Class / subsection</span>
        <strong>
          {located.sections.join(' · ') || classProgram?.section.section_name || 'Class program'}
        </strong>
      </p>
      <fieldset className="location-form__reach" disabled={saving}>
        <legend>Where should this location change apply?</legend>
        {reaches.map((reach) => (
          <label key={reach.label}>
            <input
              type="radio"
              name="reach"
              checked={everyOccurrence === reach.everyOccurrence}
              onChange={() => setEveryOccurrence(reach.everyOccurrence)}
            />
            <span>
              <strong>{reach.label}</strong>
              <small>{reach.text}</small>
            </span>
          </label>
        ))}
      </fieldset>
      <Field label="Room / location">
        {(id) => (
          <Select id={id} value={room} disabled={saving} onChange={(event) => setRoom(event.target.value)}>
            <option value="">TBA / no assigned room</option>
            {located.room && !isListed && <option value={located.room}>{located.room}</option>}
            {rooms.map(({ id: roomId, room_name, building }) => (
              <option key={roomId} value={room_name}>
                {building ? `${room_name} · ${building}` : room_name}
              </option>
            ))}
          </Select>
        )}
      </Field>
    </FormDialog>
  );
}
