/*
 * Asks for the new room of one class and how far the change reaches. The dialog is open as long as
 * `page.locating` holds a class; `SaveDialog` hands the draft to `moveClass`, and `page` is told
 * when it is saved or closed.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { RadioField } from '@/app/ui/RadioField';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { moveClass } from '../programApi';
import { roomChoices } from './roomChoices';
import type { ClassProgramState } from './useClassProgram';
import './LocationDialog.css';

const reaches = [
  {
    value: 'one',
    label: 'Only this occurrence',
    text: 'The selected day and time changes; other occurrences keep their locations.',
  },
  {
    value: 'all',
    label: 'Apply to all matching occurrences',
    text: 'Updates every active occurrence in this term with the same section/subsection, subject, and teacher.',
  },
] as const;
/**
 * Derived from the choices, so a value added there widens this type; `save` below treats anything
 * but 'all' as a single occurrence.
 */
type Reach = (typeof reaches)[number]['value'];

export function LocationDialog({ page }: { page: ClassProgramState }) {
  const { locating, classProgram } = page;
  if (!locating) return null;
  const { id, room, subjectName, sections } = locating;
  // The id is the key, so another class starts with a fresh form. The reach starts at 'one', which
  // means that a change to all occurrences has to be chosen. `roomChoices` also gets the present
  // room, which may be missing from the listed rooms.
  return (
    <SaveDialog
      key={id}
      eyebrow="Class location"
      title={`Update ${subjectName || 'subject'} location`}
      submitLabel="Save location"
      keepAs={`room of class ${id}`}
      record={{ room, reach: 'one' as Reach }}
      save={(draft, options) => moveClass(id, draft.room, draft.reach === 'all', options)}
      onSaved={page.classMoved}
      onClose={page.closeLocationDialog}
    >
      {(field) => (
        <>
          <p className="location-form__class form-grid__wide">
            <span>Class / subsection</span>
            <strong>{sections.join(' · ') || classProgram?.section.section_name || 'Class program'}</strong>
          </p>
          <div className="form-grid__wide">
            <RadioField
              label="Where should this location change apply?"
              choices={reaches}
              {...field('reach')}
            />
          </div>
          <ChoiceField
            className="form-grid__wide"
            label="Room / location"
            blank="TBA / no assigned room"
            choices={roomChoices(classProgram?.references.rooms ?? [], room)}
            {...field('room')}
          />
        </>
      )}
    </SaveDialog>
  );
}
