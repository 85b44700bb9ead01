import { useState } from 'react';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import {
  type CalendarEventDraft,
  type ClassSession,
  calendarEventTypes,
  classSessionLabels,
  termChoices,
} from '../calendarModel';
import { sessionFields, typeFields } from './eventDraft';
import { spaced } from './eventTexts';
import { SectionPicker } from './SectionPicker';
import type { SchoolCalendarState } from './useSchoolCalendar';

const sessions = (Object.keys(classSessionLabels) as ClassSession[]).map((session) => ({
  value: session,
  label: classSessionLabels[session],
}));
const classStartHint =
  'Sets the first attendance-counting date for the selected section(s). Earlier weekdays appear as black excluded columns.';
const sessionHint =
  'Half-day events close attendance only for schedules in the other session. Noon is the session boundary.';

const fieldsWithErrors = ['event_date', 'end_date', 'title', 'event_type', 'class_session', 'term', 'notes'];

export function EventEditor({ page, event }: { page: SchoolCalendarState; event: CalendarEventDraft }) {
  const [draft, setDraft] = useState(event);
  const change = (fields: Partial<CalendarEventDraft>) => setDraft((was) => ({ ...was, ...fields }));
  const { errors } = page;
  const besideField = fieldsWithErrors.some((name) => errors[name]);
  // A stored event may be of a type that is not offered; it keeps it until another is chosen.
  const types = new Set<string>([...calendarEventTypes, event.event_type]);

  return (
    <FormDialog
      eyebrow="School calendar"
      title={event.id ? 'Edit event' : 'Add event'}
      submitLabel="Save event"
      busy={page.busy}
      dismissible={!page.busy}
      onClose={() => page.show({})}
      onSubmit={() => void page.save(draft)}
      footer={page.failure && !besideField && <Notice tone="danger">{page.failure}</Notice>}
    >
      <fieldset className="form-grid" disabled={page.busy}>
        <TextField
          label="Start date"
          required
          type="date"
          error={errors.event_date}
          value={draft.event_date}
          onChange={(event_date) => change({ event_date })}
        />
        <TextField
          label="End date"
          type="date"
          error={errors.end_date}
          value={draft.end_date ?? ''}
          onChange={(end_date) => change({ end_date: end_date || null })}
        />
        <TextField
          label="Title"
          required
          className="form-grid__wide"
          error={errors.title}
          value={draft.title}
          onChange={(title) => change({ title })}
        />
        <ChoiceField
          label="Type"
          hint={draft.event_type === 'class_start' && classStartHint}
          choices={[...types].map((type) => ({ value: type, label: spaced(type) }))}
          error={errors.event_type}
          value={draft.event_type}
          onChange={(event_type) => setDraft((was) => ({ ...was, ...typeFields(event_type, was) }))}
        />
        <ChoiceField
          label="Class schedule"
          hint={sessionHint}
          error={errors.class_session}
          choices={sessions}
          value={draft.class_session}
          onChange={(session) => change(sessionFields(session))}
        />
        <ChoiceField
          label="Term"
          blank="All terms / date-based"
          choices={termChoices}
          error={errors.term}
          value={String(draft.term ?? '')}
          onChange={(term) => change({ term: Number(term) || null })}
        />
        <SectionPicker
          sections={page.calendar?.sections ?? []}
          grade={page.gradeFilter}
          onGrade={page.setGradeFilter}
          chosen={draft.section_ids}
          onChange={(section_ids) => change({ section_ids })}
        />
        <TextAreaField
          label="Notes"
          className="form-grid__wide"
          error={errors.notes}
          value={draft.notes}
          onChange={(notes) => change({ notes })}
        />
      </fieldset>
    </FormDialog>
  );
}
