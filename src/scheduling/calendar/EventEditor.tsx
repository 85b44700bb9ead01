import { type FormEvent, useId, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Field } from '@/app/ui/Field';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { Select } from '@/app/ui/Select';
import { TextInput } from '@/app/ui/TextInput';
import {
  type CalendarEventDraft,
  type ClassSession,
  calendarEventTypes,
  classSessionLabels,
} from '../calendarModel';
import { sessionFields } from './eventDraft';
import { spaced } from './eventTexts';
import { SectionPicker } from './SectionPicker';
import type { SchoolCalendarState } from './useSchoolCalendar';
import './EventEditor.css';

const classStartHint =
  'Sets the first attendance-counting date for the selected section(s). Earlier weekdays appear as black excluded columns.';
const sessionHint =
  'Half-day events close attendance only for schedules in the other session. Noon is the session boundary.';

export function EventEditor({ page, event }: { page: SchoolCalendarState; event: CalendarEventDraft }) {
  const [draft, setDraft] = useState(event);
  const formId = useId();
  const change = (fields: Partial<CalendarEventDraft>) => setDraft((was) => ({ ...was, ...fields }));
  const close = () => page.show({});
  // A stored event may be of a type that is not offered; it keeps it until another is chosen.
  const types = new Set<string>([...calendarEventTypes, event.event_type]);

  function submit(submitted: FormEvent) {
    submitted.preventDefault();
    if (!page.busy) void page.save(draft);
  }

  return (
    <ModalDialog
      open
      eyebrow="School calendar"
      title={event.id ? 'Edit event' : 'Add event'}
      dismissible={!page.busy}
      onClose={close}
      footer={
        <>
          {page.failure && <Notice tone="danger">{page.failure}</Notice>}
          <Button disabled={page.busy} onClick={close}>
            Cancel
          </Button>
          <Button variant="primary" type="submit" form={formId} busy={page.busy}>
            Save event
          </Button>
        </>
      }
    >
      <form id={formId} onSubmit={submit}>
        <fieldset className="event-editor" disabled={page.busy}>
          <Field label="Start date" required>
            {(id) => (
              <TextInput
                id={id}
                type="date"
                required
                value={draft.event_date}
                onChange={({ target }) => change({ event_date: target.value })}
              />
            )}
          </Field>
          <Field label="End date">
            {(id) => (
              <TextInput
                id={id}
                type="date"
                value={draft.end_date ?? ''}
                onChange={({ target }) => change({ end_date: target.value || null })}
              />
            )}
          </Field>
          <Field label="Title" required className="event-editor__wide">
            {(id) => (
              <TextInput
                id={id}
                required
                value={draft.title}
                onChange={({ target }) => change({ title: target.value })}
              />
            )}
          </Field>
          <Field label="Type" hint={draft.event_type === 'class_start' && classStartHint}>
            {(id) => (
              <Select
                id={id}
                value={draft.event_type}
                onChange={({ target }) => change({ event_type: target.value })}
              >
                {[...types].map((type) => (
                  <option key={type} value={type}>
                    {spaced(type)}
                  </option>
                ))}
              </Select>
            )}
          </Field>
          <Field label="Class schedule" hint={sessionHint}>
            {(id) => (
              <Select
                id={id}
                value={draft.class_session}
                onChange={({ target }) => change(sessionFields(target.value as ClassSession))}
              >
                {Object.entries(classSessionLabels).map(([session, label]) => (
                  <option key={session} value={session}>
                    {label}
                  </option>
                ))}
              </Select>
            )}
          </Field>
          <Field label="Term">
            {(id) => (
              <Select
                id={id}
                value={draft.term ?? ''}
                onChange={({ target }) => change({ term: Number(target.value) || null })}
              >
                <option value="">All terms / date-based</option>
                {[1, 2, 3].map((term) => (
                  <option key={term} value={term}>
                    Term {term}
                  </option>
                ))}
              </Select>
            )}
          </Field>
          <SectionPicker
            sections={page.calendar?.sections ?? []}
            grade={page.gradeFilter}
            onGrade={page.setGradeFilter}
            chosen={draft.section_ids}
            onChange={(section_ids) => change({ section_ids })}
          />
          <Field label="Notes" className="event-editor__wide">
            {(id) => (
              <textarea
                id={id}
                className="text-input"
                rows={3}
                value={draft.notes}
                onChange={({ target }) => change({ notes: target.value })}
              />
            )}
          </Field>
        </fieldset>
      </form>
    </ModalDialog>
  );
}
