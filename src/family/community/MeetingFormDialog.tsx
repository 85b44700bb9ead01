/*
 * Provides one form for both scheduling and editing a meeting; whether the record has an id
 * decides the wording. SaveDialog manages the draft, and each input is tied to it by the field
 * name given to the field function. On submit the draft goes to saveMeeting with the current
 * school year, and the saved form is passed back for the caller's onSaved.
 */
import { useWorkspace } from '@/app/shell/workspace';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { FileField } from '@/app/ui/FileField';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { saveMeeting } from './api';
import { associations } from './choices';
import type { MeetingForm } from './forms';
import type { CommunitySection } from './records';

type Props = {
  record: MeetingForm;
  /** Whose meetings the user may call, and whether also those of the whole school. */
  sections: readonly CommunitySection[];
  /**
   * Adds the blank choice to the scope list, which stands for the whole school. Without it the
   * list is given just the sections.
   */
  schoolWide: boolean;
  /** Of the agenda file that the meeting has. */
  currentFile?: string | null;
  onSaved: (form: MeetingForm) => void;
  onClose: () => void;
};

/**
 * Tells the browser's file picker what to offer. It does not inspect the chosen file, and the size
 * limit is stated only in the field's label.
 */
const fileTypes = '.pdf,.doc,.docx,.xls,.xlsx,.ppt,.pptx,.jpg,.jpeg,.png';

/**
 * The file field takes only its error from the draft, because browsers do not let a page fill in a
 * file input. The chosen file enters the draft through change instead.
 */
export function MeetingFormDialog({ record, sections, schoolWide, currentFile, onSaved, onClose }: Props) {
  const { nimbraContext } = useWorkspace();
  // The id also separates kept drafts: a record with id 12 uses the key "meeting 12", and one
  // without an id uses "meeting new", so unfinished entries do not mix.
  const isNew = !record.id;
  return (
    <SaveDialog
      eyebrow="Parent–teacher partnership"
      title={isNew ? 'Schedule PTA meeting' : 'Edit PTA meeting'}
      size="lg"
      keepAs={`meeting ${record.id ?? 'new'}`}
      record={record}
      save={async (draft, options) => {
        // The cast only informs the type checker; nothing is converted or verified at run time.
        const form = draft as MeetingForm;
        // Awaited so that a failed request rejects here and the form is not returned as saved.
        await saveMeeting(form, { school_year_id: nimbraContext.school_year?.id }, options);
        return form;
      }}
      submitLabel={isNew ? 'Save record' : 'Save changes'}
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field, { change }) => (
        <>
          <ChoiceField label="Association" choices={associations} {...field('type')} />
          <ChoiceField
            label="Scope"
            blank={schoolWide ? 'School-wide' : undefined}
            choices={sections.map(({ id, name }) => ({ value: String(id), label: name }))}
            {...field('section_id')}
          />
          <TextField label="Title" required maxLength={180} {...field('title')} />
          <DateField label="Date" type="date" required {...field('meeting_date')} />
          <TextField label="Time" type="time" {...field('meeting_time')} />
          <TextField label="Venue" maxLength={180} {...field('venue')} />
          <TextAreaField
            className="form-grid__wide"
            label="Description"
            maxLength={2000}
            {...field('description')}
          />
          <TextAreaField
            className="form-grid__wide"
            label="Agenda"
            rows={6}
            maxLength={5000}
            placeholder="Enter agenda items, one per line"
            {...field('agenda')}
          />
          <FileField
            className="form-grid__wide"
            label="Agenda attachment (PDF, Office document, or image; max 10 MB)"
            accept={fileTypes}
            name="agenda_attachment"
            error={field('agenda_attachment').error}
            hint={currentFile && `Current: ${currentFile}. Select a file only to replace it.`}
            onChoose={(agenda_attachment) => change({ agenda_attachment })}
          />
        </>
      )}
    </SaveDialog>
  );
}
