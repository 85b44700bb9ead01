/*
 * Shows the form for adding or editing one calendar event. The dialog holds the draft, and the
 * fields change it through helpers that can set several values at once, since a new start date,
 * type or session may affect other fields. After saving, control goes back to the calendar state
 * through `endSave`; closing without saving calls `show` with nothing in it. The grade filter of
 * the section picker lives in that state too, not in the draft.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { saveCalendarEvent } from '../calendarApi';
import {
  type CalendarEventDraft,
  type ClassSession,
  calendarEventTypes,
  classSessionLabels,
  termChoices,
} from '../calendarModel';
import {
  isHeldAllTheSame,
  leavesWeekendClosed,
  passesOverWeekend,
  sessionFields,
  startFields,
  typeFields,
} from './eventDraft';
import { spaced } from './eventTexts';
import { SectionPicker } from './SectionPicker';
import type { SchoolCalendarState } from './useSchoolCalendar';

/**
 * `Object.keys` is typed as plain strings, hence the cast. The choices stand in the order of the
 * keys in `classSessionLabels`.
 */
const sessions = (Object.keys(classSessionLabels) as ClassSession[]).map((session) => ({
  value: session,
  label: classSessionLabels[session],
}));
const classStartHint =
  'Sets the first attendance-counting date for the selected section(s). Earlier weekdays appear as black excluded columns.';
const weekendHint = 'On a weekend, only a “school day” opens classes. For a make-up class, choose that.';
const weekendWithinHint =
  'This opens no weekend in between. Enter a make-up class there as an event of its own.';
const sessionHint =
  'Half-day events close attendance only for schedules in the other session. Noon is the session boundary.';
const heldHint = 'Classes are held all the same. For a day off, choose “No classes”.';

export function EventEditor({ page, event }: { page: SchoolCalendarState; event: CalendarEventDraft }) {
  // A stored event may be of a type that is not offered; it keeps it until another is chosen.
  const types = new Set<string>([...calendarEventTypes, event.event_type]);
  // While there is no calendar, this is empty, and the sections of the event then all count as
  // closed below.
  const sections = page.calendar?.sections ?? [];
  // Sections that the event names but the calendar does not list. With 71 and 72 on the event and
  // 71 and 81 in the calendar, this is 72. They are added to the picker with `name` turned into
  // `section_name`, so that they can still be seen and unticked.
  const closed = (event.sections ?? []).filter(({ id }) => !sections.some((section) => section.id === id));

  // Where a field has its own `onChange`, it must come after the spread of `field(...)`, or the
  // spread would replace it. The hint under the type is the first that applies: the one on class
  // starts goes before both on weekends. `keepAs` differs by event id, with “new” for an event
  // that has none yet.
  return (
    <SaveDialog
      eyebrow="School calendar"
      title={event.id ? 'Edit event' : 'Add event'}
      submitLabel="Save event"
      busyLabel="Save event"
      keepAs={`calendar event ${event.id ?? 'new'}`}
      record={event}
      save={saveCalendarEvent}
      onSaved={page.endSave}
      onClose={() => page.show({})}
    >
      {(field, { draft, change }) => (
        <>
          <TextField
            label="Start date"
            required
            type="date"
            {...field('event_date')}
            onChange={(event_date) => change(startFields(event_date, draft))}
          />
          <TextField label="End date" type="date" {...field('end_date')} />
          <TextField label="Title" required className="form-grid__wide" {...field('title')} />
          <ChoiceField
            label="Type"
            hint={
              (draft.event_type === 'class_start' && classStartHint) ||
              (leavesWeekendClosed(draft) && weekendHint) ||
              (passesOverWeekend(draft) && weekendWithinHint)
            }
            choices={[...types].map((type) => ({ value: type, label: spaced(type) }))}
            {...field('event_type')}
            onChange={(event_type) => change(typeFields(event_type, draft))}
          />
          <ChoiceField
            label="Class schedule"
            hint={isHeldAllTheSame(draft) ? heldHint : sessionHint}
            choices={sessions}
            {...field('class_session')}
            onChange={(session) => change(sessionFields(session))}
          />
          <ChoiceField label="Term" blank="All terms / date-based" choices={termChoices} {...field('term')} />
          <SectionPicker
            sections={[
              ...sections,
              ...closed.map(({ name, ...section }) => ({ ...section, section_name: name })),
            ]}
            grade={page.gradeFilter}
            onGrade={page.setGradeFilter}
            chosen={draft.section_ids}
            onChange={(section_ids) => change({ section_ids })}
          />
          <TextAreaField label="Notes" className="form-grid__wide" {...field('notes')} />
        </>
      )}
    </SaveDialog>
  );
}
