/*
 * Asks where it happened, what was seen and what was done. A room from the list and a typed place
 * share one draft field, `location_setting`, and `choices.place` decides which input edits it. The
 * three texts go straight to the draft through `field`, and the hint of the narrative changes with
 * the number of learners chosen.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { FormPartHeader, type FormPartProps } from './FormPart';

/**
 * The values have to match `FormChoices['place']`, which `editAnecdotalRecord` also sets when it
 * opens a stored record.
 */
const places = [
  { value: 'room', label: 'School room' },
  { value: 'other', label: 'Other location (specify)' },
] as const;

/** Where it happened, the facts, and what was done about them. */
export function ObservationFields({ options, field, draft, change, choices, choose }: FormPartProps) {
  // A room is saved by its name, not its id; a stored record is matched to the list by that name
  // when it is opened again. `filter(Boolean)` leaves out a missing building, so the label is
  // "Room 4" without a trailing dot. It also drops the `false` that stands in the hint when fewer
  // than two learners are chosen.
  return (
    <>
      <FormPartHeader
        title="Observation and response"
        description="Record the facts, action taken and recommended follow-up."
      />
      <ChoiceField
        label="Location type"
        choices={places}
        value={choices.place}
        onChange={(place) => {
          choose({ place });
          // Emptied because both inputs share this field: a typed place would otherwise stay in
          // the draft while the room list has no such choice.
          change({ location_setting: '' });
        }}
      />
      {choices.place === 'room' ? (
        <ChoiceField
          label="Room / location"
          blank="Select room"
          choices={options.locations.map(({ room_name, building }) => ({
            value: room_name,
            label: [room_name, building].filter(Boolean).join(' · '),
          }))}
          {...field('location_setting')}
        />
      ) : (
        <TextField
          label="Other location"
          required
          placeholder="Specify the location"
          {...field('location_setting')}
        />
      )}
      <TextAreaField
        label="Factual narrative"
        hint={[
          'The learner and the family are told at once, and read this.',
          draft.student_ids.length > 1 && 'Tell it without names: each family reads it.',
          'If the child may be in danger at home, speak to the guidance office first.',
        ]
          .filter(Boolean)
          .join(' ')}
        className="form-grid__wide"
        rows={4}
        minLength={10}
        required
        {...field('narrative_description')}
      />
      <TextAreaField
        label="Immediate action taken"
        className="form-grid__wide"
        rows={3}
        required
        {...field('action_taken')}
      />
      <TextAreaField
        label="Recommendations"
        className="form-grid__wide"
        rows={3}
        {...field('recommendations_notes')}
      />
    </>
  );
}
