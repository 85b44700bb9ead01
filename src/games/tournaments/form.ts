/*
 * Turns tournaments into form values and form values into a request, and keeps the form consistent
 * in between. A form starts from `tournamentDefaults` or from `formOf`, changes through
 * `withScope` and `withFormat`, is matched to the server's options by `fitted`, and leaves through
 * `bodyOf`. These functions return values and don't alter the form they are given.
 */
import type { GameTournament, ScopeType, TournamentForm, TournamentOptions } from './api';

export const tournamentDefaults: TournamentForm = {
  name: '',
  scope_type: 'section',
  section_id: '',
  grade_level_id: '',
  format: 'individual',
  eligibility: 'students',
  entry_mode: 'all',
  max_entries: 32,
  playoff_limit: 8,
  win_points: 3,
  draw_points: 1,
  loss_points: 0,
  turn_minutes: '',
  chess_mode: 'classic',
  time_seconds: 300,
};

/**
 * The order counts: `fitted` falls back to the first scope that is allowed. Subsection and section
 * hang on the same permission.
 */
const tournamentScopes = [
  { value: 'subsection', label: 'Subsection', needs: 'can_section' },
  { value: 'section', label: 'Section', needs: 'can_section' },
  { value: 'grade', label: 'Grade level', needs: 'can_grade' },
  { value: 'school', label: 'School', needs: 'can_school' },
] as const;

export const allowedScopes = ({ permissions }: Pick<TournamentOptions, 'permissions'>) =>
  tournamentScopes.filter(({ needs }) => permissions[needs]);

const usualPlaces = (format: string) => (format === 'four' ? 4 : 8);

/**
 * Both ids are emptied, since one picked for the old scope may not fit the new.
 */
export const withScope = (form: TournamentForm, scope_type: ScopeType): TournamentForm => ({
  ...form,
  scope_type,
  section_id: '',
  grade_level_id: '',
});

/**
 * A playoff limit typed before is overwritten with the usual one of the new format.
 */
export const withFormat = (form: TournamentForm, format: string): TournamentForm => ({
  ...form,
  format,
  playoff_limit: usualPlaces(format),
});

/** What the server doesn't offer this organiser (any more) gives way to what it does. */
export function fitted(form: TournamentForm, options: TournamentOptions): TournamentForm {
  const scopes = allowedScopes(options);
  // With no scope allowed there is nothing to move to, so the form keeps its own.
  const keepsScope = scopes.length === 0 || scopes.some(({ value }) => value === form.scope_type);
  const formats = Object.keys(options.formats);
  const scope_type = keepsScope ? form.scope_type : (scopes[0]?.value ?? form.scope_type);
  const format = formats.includes(form.format) ? form.format : (formats[0] ?? form.format);
  // Only the usual 8 gives way to 4 here; another limit, say 16, is taken as chosen and stays.
  // `Number` is needed because the field may hold "8".
  const playoff_limit = format === 'four' && Number(form.playoff_limit) === 8 ? 4 : form.playoff_limit;
  const isSame =
    scope_type === form.scope_type && format === form.format && playoff_limit === form.playoff_limit;
  // The same object comes back when nothing had to change, so fitting a form again and storing it
  // causes no further update.
  return isSame ? form : { ...form, scope_type, format, playoff_limit };
}

const text = (value: number | string | null | undefined) => (value == null ? '' : String(value));

export function formOf({
  name,
  scope_type,
  section_id,
  grade_level_id,
  settings,
}: GameTournament): TournamentForm {
  // `managed` is no field of the form, so it is left out here; `bodyOf` sets it for sending.
  const { managed: _, ...kept } = settings;
  return {
    ...tournamentDefaults,
    ...kept,
    name,
    scope_type,
    section_id: text(section_id),
    grade_level_id: text(grade_level_id),
    turn_minutes: text(settings.turn_minutes),
  };
}

/**
 * Empty text stands for "none" in the form and is sent as null. The other fields go as they are,
 * so a number that was typed may leave as text.
 */
export const bodyOf = (form: TournamentForm) => ({
  ...form,
  managed: true,
  section_id: form.section_id || null,
  grade_level_id: form.grade_level_id || null,
  turn_minutes: form.turn_minutes || null,
});
