/*
 * Edits or adds a session of an event, with its topic, times, facilitators and the wording of
 * their appreciation certificate. The save dialog holds the draft, begun by sessionBodyOf, and the
 * facilitator list works on one field of it. The event lends its title and venue as placeholders
 * only, so a field left blank is saved as blank and not as a copy of the event's value.
 */
import { useState } from 'react';
import { Checkbox } from '@/app/ui/Checkbox';
import { DateField } from '@/app/ui/DateField';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { SearchBox } from '@/app/ui/SearchBox';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { saveLacSession } from '../../api';
import type { LacCandidate, LacEvent, LacRegister, LacSession, LacSessionBody } from '../../records';
import type { LacCertificates } from '../useLacCertificates';
import { candidatesOf, filterCandidates, sessionBodyOf } from './planningForms';
import './teacherRows.css';

type Props = {
  /**
   * Null adds a session; otherwise this one is changed.
   */
  session: LacSession | null;
  /**
   * Needed for a new session as well, since each session is saved under the id of its event.
   */
  event: LacEvent;
  register: LacRegister;
  planning: LacCertificates['planning'];
};

/**
 * The keepAs text holds the event id besides the session id. Without it, new sessions of events 3
 * and 4 would both be 'session new' and share one entry. The end time gets the draft's start time
 * as its minimum, and none while the start is blank.
 */
export function LacSessionEditor({ session, event, register, planning }: Props) {
  return (
    <SaveDialog<LacSessionBody, LacRegister>
      size="lg"
      eyebrow="Topic and facilitators"
      title={
        session ? 'Edit session and appreciation certificate' : 'Add session and appreciation certificate'
      }
      submitLabel="Save session"
      keepAs={`LAC event ${event.id}, session ${session?.id ?? 'new'}`}
      record={sessionBodyOf(session, event)}
      save={(body, options) => saveLacSession(event.id, session?.id, body as LacSessionBody, options)}
      fallback="LAC session could not be saved."
      onSaved={planning.finish}
      onClose={planning.close}
    >
      {(field, { draft, change }) => (
        <>
          <TextAreaField
            label="Session topic"
            required
            maxLength={500}
            className="form-grid__wide"
            {...field('topic')}
          />
          <DateField label="Date" type="date" required {...field('session_date')} />
          <TextField label="Start time" type="time" {...field('starts_at')} />
          <TextField label="End time" type="time" min={draft.starts_at || undefined} {...field('ends_at')} />
          <TextField
            label="Appreciation certificate title"
            maxLength={255}
            placeholder={event.title}
            className="form-grid__wide"
            {...field('certificate_title')}
          />
          <TextAreaField
            label="Appreciation certificate body"
            rows={5}
            maxLength={5000}
            placeholder="Leave blank for the standard facilitator citation"
            hint="Use **double asterisks** for bold text. Available fields: {event_title}, {topic}, {session_date}."
            className="form-grid__wide"
            {...field('certificate_body')}
          />
          <TextField
            label="Certificate venue"
            maxLength={500}
            placeholder={event.venue ?? ''}
            hint="Leave blank to use the LAC venue. Use **double asterisks** for bold text."
            className="form-grid__wide"
            {...field('certificate_venue')}
          />
          <Facilitators
            chosen={(draft as LacSessionBody).facilitator_teacher_ids}
            candidates={candidatesOf(register, session?.facilitator_teacher_ids)}
            onChange={(facilitator_teacher_ids) => change({ facilitator_teacher_ids })}
          />
        </>
      )}
    </SaveDialog>
  );
}

/**
 * Works on bare ids and knows nothing of the session, so the caller decides which field of the
 * draft they belong to.
 */
type FacilitatorsProps = {
  /**
   * Ids from the draft. They may include teachers whom the search currently hides.
   */
  chosen: number[];
  /**
   * For a session being edited, candidatesOf is also given its stored facilitators; for a new one
   * it gets none.
   */
  candidates: LacCandidate[];
  /**
   * Receives the complete new list, not the single change, and the caller puts it in place of the
   * old one.
   */
  onChange: (ids: number[]) => void;
};

/**
 * A tick appends the id and an untick filters it out, each time in a new array, so the draft's own
 * list is never altered in place. With 3 and 8 chosen, ticking 5 gives 3, 8, 5, and unticking 3
 * then gives 8, 5. The order is that of ticking, not of the names.
 */
function Facilitators({ chosen, candidates, onChange }: FacilitatorsProps) {
  // The search narrows only what is listed. The filter is fixed to 'all', as this list has no
  // choice of recipients, and the legend counts hidden facilitators too.
  const [search, setSearch] = useState('');
  return (
    <fieldset className="teacher-rows">
      <legend className="field__label">Facilitators · {chosen.length} selected</legend>
      <SearchBox
        label="Search facilitator pool"
        placeholder="Search teacher pool"
        value={search}
        onChange={setSearch}
      />
      <ul>
        {filterCandidates(candidates, { search, filter: 'all', selected: chosen }).map((teacher) => (
          <li key={teacher.id}>
            <Checkbox
              label={teacher.name}
              value={chosen.includes(teacher.id)}
              onChange={(leads) =>
                onChange(leads ? [...chosen, teacher.id] : chosen.filter((id) => id !== teacher.id))
              }
            />
            <small>{teacher.profile_completion?.percentage ?? 0}% profile</small>
          </li>
        ))}
      </ul>
      <p className="field__hint">
        Facilitator certificates are issued after the facilitator's profile reaches 100%. None is issued
        before the day of the session.
      </p>
    </fieldset>
  );
}
