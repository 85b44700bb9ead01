/*
 * Edits or creates an LAC event together with its participants in one save dialog. The dialog
 * holds the draft, which starts from eventBodyOf, and the participant list reads its ids from that
 * draft and reports changes back to it. Search and filter of that list are not part of the draft
 * and are never saved. After saving, the dialog hands over to planning.finish.
 */
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { SearchBox } from '@/app/ui/SearchBox';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { saveLacEvent } from '../../api';
import type { LacCandidate, LacEvent, LacEventBody, LacRegister } from '../../records';
import type { LacCertificates } from '../useLacCertificates';
import {
  candidatesOf,
  eventBodyOf,
  filterCandidates,
  type RecipientFilter,
  recipientFilters,
  setOverride,
  setParticipant,
} from './planningForms';
import './teacherRows.css';

/**
 * A null event means that a new one is created. The register is still needed then, for the
 * candidates and the right to override.
 */
type Props = { event: LacEvent | null; register: LacRegister; planning: LacCertificates['planning'] };

/**
 * For a new event no id is sent and no selected teachers are given to candidatesOf, because the
 * register describes the event now on the page, whose participants are not those of the new one.
 * The keepAs text names each event separately, such as 'LAC event 12' or 'LAC event new', so two
 * events never share one entry.
 */
export function LacEventEditor({ event, register, planning }: Props) {
  return (
    <SaveDialog<LacEventBody, LacRegister>
      size="lg"
      eyebrow="Certificate manager"
      title={event ? 'Edit LAC certificate' : 'Create LAC certificate'}
      submitLabel="Save and issue"
      keepAs={`LAC event ${event?.id ?? 'new'}`}
      record={eventBodyOf(event, register)}
      save={(body, options) => saveLacEvent(event?.id, body as LacEventBody, options)}
      fallback="LAC certificate could not be saved."
      onSaved={planning.finish}
      onClose={planning.close}
    >
      {(field, { draft, change }) => (
        <>
          <TextField label="Title" required maxLength={200} {...field('title')} />
          <DateField
            label="LAC date"
            type="date"
            required
            hint="No certificate is issued before its day."
            {...field('event_date')}
          />
          <TextAreaField
            label="Base certificate body"
            rows={5}
            maxLength={4000}
            hint="Session events build each participant citation from completed topics. This body is used for a legacy event without sessions. Wrap words in **double asterisks** for bold text."
            className="form-grid__wide"
            {...field('body')}
          />
          <TextField
            label="Venue"
            maxLength={255}
            hint="Use **double asterisks** around a venue detail to bold it."
            className="form-grid__wide"
            {...field('venue')}
          />
          <Participants
            chosen={draft as LacEventBody}
            candidates={candidatesOf(register, event ? register.selected_teacher_ids : [])}
            canOverride={Boolean(register.can_override)}
            onChange={change}
          />
        </>
      )}
    </SaveDialog>
  );
}

type ParticipantsProps = {
  /**
   * The current draft, not the stored event, so ticks show before anything is saved.
   */
  chosen: LacEventBody;
  candidates: LacCandidate[];
  /**
   * Lets the override box appear, but only beside teachers whose profile is not complete. A
   * missing profile record counts as not complete.
   */
  canOverride: boolean;
  /**
   * Takes just the fields that change. The button for visible teachers, for example, passes
   * teacher_ids alone.
   */
  onChange: (change: Partial<LacEventBody>) => void;
};

/**
 * Ticks go through setParticipant and overrides through setOverride, which are given the whole
 * draft because it holds both id lists. Selecting the visible teachers adds to those already
 * chosen, and the Set drops repeats: with 3 and 5 chosen and 5 and 8 listed, the result is 3, 5,
 * 8.
 */
function Participants({ chosen, candidates, canOverride, onChange }: ParticipantsProps) {
  // Narrowing the list leaves the draft alone. Chosen teachers who are filtered out stay chosen,
  // and the legend goes on counting them.
  const [search, setSearch] = useState('');
  const [filter, setFilter] = useState<RecipientFilter>('all');
  const { teacher_ids, override_teacher_ids } = chosen;
  // The chosen ids are passed along so that the filter can take them into account. The list is
  // worked out anew on each render and so follows every tick.
  const listed = filterCandidates(candidates, { search, filter, selected: teacher_ids });
  return (
    <fieldset className="teacher-rows">
      <legend className="field__label">Teacher participants · {teacher_ids.length} selected</legend>
      <div className="teacher-rows__tools">
        <SearchBox
          label="Search teacher recipients"
          placeholder="Search teachers"
          value={search}
          onChange={setSearch}
        />
        <ChoiceField
          label="Filter recipients"
          choices={recipientFilters}
          value={filter}
          onChange={setFilter}
        />
        <Button
          onClick={() =>
            onChange({ teacher_ids: [...new Set([...teacher_ids, ...listed.map(({ id }) => id)])] })
          }
        >
          Select visible
        </Button>
      </div>
      <ul>
        {listed.map(({ id, name, position, employee_id, profile_completion }) => (
          <li key={id}>
            <Checkbox
              label={
                <>
                  <strong>{name}</strong>
                  <br />
                  <small>
                    {position || 'Position needed'} · {employee_id || 'No employee ID'} · Profile{' '}
                    {profile_completion?.percentage ?? 0}%
                  </small>
                </>
              }
              value={teacher_ids.includes(id)}
              onChange={(takesPart) => onChange(setParticipant(chosen, id, takesPart))}
            />
            {canOverride && !profile_completion?.complete && (
              <Checkbox
                label="Admin override"
                value={override_teacher_ids.includes(id)}
                onChange={(isApproved) => onChange(setOverride(chosen, id, isApproved))}
              />
            )}
          </li>
        ))}
      </ul>
    </fieldset>
  );
}
