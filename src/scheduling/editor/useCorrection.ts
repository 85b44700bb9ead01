/*
 * Looks for another teacher and time for one entry of a conflict, and can report that staff is
 * needed. Both requests describe the class through openClassOf and record progress and errors in
 * one shared state. suggest must come first, since it creates the state that the other actions
 * only alter.
 */
import { useState } from 'react';
import { noteFailure } from '@/app/http/lostAnswers';
import { describeRequestError } from '@/app/http/reply';
import type { ClassProgramState } from '../program/useClassProgram';
import { clockMinutes } from '../programClock';
import { entrySubject, type ScheduleEntry } from '../programEntries';
import { getSuggestions, type OpenClass, postStaffingAlert, type ScheduleSuggestion } from './api';

type State = {
  id: ScheduleEntry['id'];
  loading: boolean;
  suggestions: ScheduleSuggestion[];
  selected: ScheduleSuggestion | null;
  /** The school's leaders know that nobody is free. */
  marked: boolean;
  error: string;
};

export type Correction = {
  /** The entry for which a teacher and time are looked for; one at a time. */
  state: State | null;
  suggest: (entry: ScheduleEntry) => Promise<void>;
  select: (suggestion: ScheduleSuggestion) => void;
  markStaffingNeed: (entry: ScheduleEntry) => Promise<void>;
};

export function useCorrection({ schoolYearId, term, announce }: ClassProgramState): Correction {
  const [state, setState] = useState<State | null>(null);
  // Does nothing while there is no state, so a selection before the first search has no effect.
  const change = (changes: Partial<State>) => setState((was) => was && { ...was, ...changes });

  // The term is the page's, not the entry's. The length is taken as it stands: 07:30 to 08:15 asks
  // for 45 minutes.
  const openClassOf = (entry: ScheduleEntry): OpenClass => ({
    school_year_id: schoolYearId,
    semester: term,
    section_id: Number(entry.section_id),
    subject_id: Number(entrySubject(entry).id),
    day_of_week: entry.day,
    duration_minutes: (clockMinutes(entry.time_end) ?? 0) - (clockMinutes(entry.time_start) ?? 0),
    room: entry.room || null,
    exclude_schedule_id: Number(entry.id),
  });

  async function suggest(entry: ScheduleEntry) {
    const { id, staffing_marked } = entry;
    // Replaces the state as a whole, so suggestions, selection and error of an earlier entry
    // disappear at once.
    setState({
      id,
      loading: true,
      suggestions: [],
      selected: null,
      marked: Boolean(staffing_marked),
      error: '',
    });
    try {
      // Without a room, the search leaves the parameter out altogether, whereas the staffing alert
      // sends it as null.
      const { room, ...open } = openClassOf(entry);
      change({ suggestions: await getSuggestions(room ? { ...open, room } : open) });
    } catch (failure) {
      change({ error: describeRequestError(failure) });
    }
    change({ loading: false });
  }

  async function markStaffingNeed(entry: ScheduleEntry) {
    change({ loading: true, error: '' });
    try {
      const { data } = await postStaffingAlert(openClassOf(entry));
      // Set only after the request succeeded; a failure leaves the mark as it was and shows the
      // error.
      change({ marked: true });
      announce(data?.message || 'Staffing need marked.');
    } catch (failure) {
      noteFailure(`staffing need ${entry.id}`, failure);
      change({ error: describeRequestError(failure) });
    }
    // Comes after the catch, so loading ends on success and failure alike.
    change({ loading: false });
  }

  return { state, suggest, select: (selected) => change({ selected }), markStaffingNeed };
}
