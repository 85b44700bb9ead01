/*
 * Turns records of the register into what the planning dialogs edit and show. Nothing here keeps
 * state: the bodies are starting values for a form, and the two setters return new id lists for
 * the caller to hold. Absent or null fields become empty texts or lists, so a form has no null to
 * deal with.
 */
import { dateLabel } from '@/app/dates/calendarDates';
import type {
  LacCandidate,
  LacEvent,
  LacEventBody,
  LacRegister,
  LacSession,
  LacSessionBody,
} from '../../records';

/**
 * The register's ids belong to the event it was loaded for, so a new event (null) must start with
 * nobody.
 */
export const eventBodyOf = (event: LacEvent | null, register: LacRegister): LacEventBody => ({
  title: event?.title ?? '',
  body: event?.body ?? '',
  event_date: event?.event_date ?? '',
  venue: event?.venue ?? '',
  teacher_ids: event ? (register.selected_teacher_ids ?? []) : [],
  override_teacher_ids: event ? (register.override_teacher_ids ?? []) : [],
});

/**
 * '13:00:00' and '13:00' both give '13:00'; null gives an empty text.
 */
const clock = (time: string | null | undefined) => (time ?? '').slice(0, 5);

export const sessionBodyOf = (session: LacSession | null, event: LacEvent): LacSessionBody => ({
  topic: session?.topic ?? '',
  session_date: session?.session_date ?? event.event_date ?? '',
  starts_at: clock(session?.starts_at),
  ends_at: clock(session?.ends_at),
  certificate_title: session?.certificate_title ?? '',
  certificate_body: session?.certificate_body ?? '',
  certificate_venue: session?.certificate_venue ?? '',
  facilitator_teacher_ids: session?.facilitator_teacher_ids ?? [],
});

/** Oct 6, 2026 · 13:00–15:00 */
export function sessionWhen({ session_date, starts_at, ends_at }: LacSession): string {
  // Without a start no times are shown, even if there is an end. Filtering drops a missing end,
  // which would otherwise leave a dangling dash.
  const times = starts_at && [clock(starts_at), clock(ends_at)].filter(Boolean).join('–');
  return [dateLabel(session_date), times].filter(Boolean).join(' · ');
}

export const recipientFilters = [
  { value: 'all', label: 'All teachers' },
  { value: 'selected', label: 'Selected' },
  { value: 'incomplete', label: 'Incomplete profile' },
] as const;
export type RecipientFilter = (typeof recipientFilters)[number]['value'];

/** Who can be chosen, after those who have been and no longer could be: they can be taken off. */
export function candidatesOf(
  { recipient_candidates = [], former_candidates = [] }: LacRegister,
  chosen: readonly number[] = [],
): LacCandidate[] {
  // Filtering the former candidates keeps their order in the register, whatever the order of the
  // chosen ids.
  const former = former_candidates.filter(({ id }) => chosen.includes(id));
  return [
    ...former.map(({ has_left, ...teacher }) =>
      has_left ? { ...teacher, name: `${teacher.name} (has left the school)` } : teacher,
    ),
    ...recipient_candidates,
  ];
}

export function filterCandidates(
  candidates: readonly LacCandidate[],
  { search, filter, selected }: { search: string; filter: RecipientFilter; selected: readonly number[] },
): LacCandidate[] {
  const text = search.trim().toLowerCase();
  // The fields are searched as one line, so 'lim teacher' finds Ben Lim, Teacher I. A missing
  // position or employee id joins as nothing.
  return candidates.filter(
    ({ id, name, position, employee_id, profile_completion }) =>
      [name, position, employee_id].join(' ').toLowerCase().includes(text) &&
      (filter !== 'selected' || selected.includes(id)) &&
      (filter !== 'incomplete' || !profile_completion?.complete),
  );
}

type Participants = Pick<LacEventBody, 'teacher_ids' | 'override_teacher_ids'>;

const without = (ids: readonly number[], id: number) => ids.filter((one) => one !== id);
/**
 * Taking the id out first keeps it from occurring twice, and moves it to the end: [1, 2] with 1
 * becomes [2, 1].
 */
const withId = (ids: readonly number[], id: number) => [...without(ids, id), id];

/** Either way the approval goes: it was for what was chosen before. */
export const setParticipant = (was: Participants, id: number, takesPart: boolean): Participants => ({
  teacher_ids: takesPart ? withId(was.teacher_ids, id) : without(was.teacher_ids, id),
  override_teacher_ids: without(was.override_teacher_ids, id),
});

/**
 * The teacher takes part whichever way the approval goes, so an approved id is also among the
 * participants.
 */
export const setOverride = (was: Participants, id: number, isApproved: boolean): Participants => ({
  teacher_ids: withId(was.teacher_ids, id),
  override_teacher_ids: isApproved
    ? withId(was.override_teacher_ids, id)
    : without(was.override_teacher_ids, id),
});
