/*
 * Draws the form that both creates a tournament and edits its settings. It keeps no state: each
 * field reads from `form`, and each edit gives a complete new form to `onChange`. Most fields are
 * wired by `field`, while scope and format pass through withScope and withFormat, because they
 * affect more than their own value. Which fields appear depends on the scope, the format, the
 * clock and the kind of game.
 */
import type { Outcome } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { bringIntoView } from '@/app/ui/bringIntoView';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Form } from '@/app/ui/Form';
import { TextField } from '@/app/ui/TextField';
import type { GameKind } from '../table/types';
import type { TournamentForm, TournamentOptions } from './api';
import { allowedScopes, withFormat, withScope } from './form';

const chessClocks = [
  { value: 'classic', label: 'Classic' },
  { value: 'blitz', label: 'Blitz' },
  { value: 'timed_turn', label: 'Timed turn' },
];
/**
 * Turns a record of labels into choices, the key being the value that is stored and the text what
 * is shown.
 */
const choicesOf = (labels: Record<string, string>) =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));

/**
 * Only words the note at the foot of the form; the bounds of the field are set apart from it,
 * where `playoff_limit` is drawn.
 */
const placesText = (format: string) =>
  format === 'four' ? 'powers of 4 (4, 16, 64)' : 'powers of 2 (2, 4, 8, 16…)';

type Props = {
  kind: GameKind;
  form: TournamentForm;
  options: TournamentOptions;
  /**
   * Changes the label of the submit button, adds the Cancel button and has the form brought into
   * view.
   */
  isEditing: boolean;
  /** How the last try to save it ended. */
  outcome: Outcome | null;
  /**
   * Holds back only the submit button; the fields and Cancel stay usable during a request.
   */
  busy: boolean;
  onChange: (form: TournamentForm) => void;
  onSubmit: () => void;
  onCancel: () => void;
};

export function TournamentFormPanel(props: Props) {
  const { kind, form, options, isEditing, outcome, busy, onChange, onSubmit, onCancel } = props;
  // Lays the changed part over the form of this render. Fields that are not drawn at the moment
  // keep their values in it.
  const change = (part: Partial<TournamentForm>) => onChange({ ...form, ...part });
  const isSubsection = form.scope_type === 'subsection';
  // For a subsection only names with a parenthesis are offered: "Mango (A)" would be, "Mango"
  // would not. For a whole section the list is unfiltered. Ids become text because the choices
  // hold text values.
  const sections = options.sections
    .filter(({ name }) => !isSubsection || name.includes('('))
    .map(({ id, grade, name }) => ({ value: String(id), label: `Grade ${grade} · ${name}` }));

  // Gives name, value and handler for one key of the form. Where scope and format set their own
  // `onChange`, it must come after this spread, or the plain handler would win and withScope or
  // withFormat would be skipped.
  const field = <Name extends keyof TournamentForm>(name: Name) => ({
    name,
    value: form[name],
    onChange: (value: TournamentForm[Name] | string) => change({ [name]: value }),
  });
  // Draws a required number field. The names are listed so that only numeric settings can be
  // passed; the turn minutes are drawn separately since they may stay blank.
  const number = (
    name: 'max_entries' | 'playoff_limit' | 'win_points' | 'draw_points' | 'loss_points' | 'time_seconds',
    label: string,
    min: number,
    max: number,
  ) => <TextField label={label} type="number" required min={min} max={max} {...field(name)} />;

  // The ref goes from null to a function when editing begins, so React calls it then, although the
  // element has been on the page before. While a new tournament is written nothing is scrolled.
  return (
    // It stands above the tournament whose settings are to be changed.
    <div ref={isEditing ? bringIntoView : null}>
      <Form className="tournament-form" outcome={outcome} onSubmit={onSubmit}>
        <TextField label="Name" required minLength={3} maxLength={120} {...field('name')} />
        <ChoiceField
          label="Scope"
          choices={allowedScopes(options)}
          {...field('scope_type')}
          onChange={(scope) => onChange(withScope(form, scope))}
        />
        {(isSubsection || form.scope_type === 'section') && (
          <ChoiceField
            label="Section"
            required
            blank="Select section"
            choices={sections}
            {...field('section_id')}
          />
        )}
        {form.scope_type === 'grade' && (
          <ChoiceField
            label="Grade"
            required
            blank="Select grade"
            choices={options.grades.map(({ id, name }) => ({ value: String(id), label: name }))}
            {...field('grade_level_id')}
          />
        )}
        <ChoiceField
          label="Format"
          choices={choicesOf(options.formats)}
          {...field('format')}
          onChange={(format) => onChange(withFormat(form, format))}
        />
        <ChoiceField
          label="Who may play"
          choices={choicesOf(options.eligibilities)}
          {...field('eligibility')}
        />
        <ChoiceField label="Entry" choices={choicesOf(options.entry_modes)} {...field('entry_mode')} />
        {number('max_entries', 'Maximum entries', 2, options.limits?.max_entries ?? 128)}
        {number('playoff_limit', 'Playoff places', form.format === 'four' ? 4 : 2, 128)}
        {number('win_points', 'Win points', 0, 100)}
        {number('draw_points', 'Draw points', 0, 100)}
        {number('loss_points', 'Loss points', 0, 100)}
        {kind === 'scrabble' && (
          <TextField
            label="Minutes per turn (blank = classic)"
            type="number"
            min={1}
            max={60}
            {...field('turn_minutes')}
          />
        )}
        {kind === 'chess' && <ChoiceField label="Clock" choices={chessClocks} {...field('chess_mode')} />}
        {kind === 'chess' &&
          form.chess_mode !== 'classic' &&
          number('time_seconds', 'Clock seconds', 30, 86_400)}
        <p className="tournament-form__note">
          {`Playoff places: ${placesText(form.format)}; the bracket adjusts to confirmed entrants. Teams contain two players. Four individual uses every unique group of four in the round robin.`}
        </p>
        <div className="game-setup__buttons">
          <Button type="submit" variant="primary" disabled={busy}>
            {isEditing ? 'Save settings' : 'Create tournament'}
          </Button>
          {isEditing && <Button onClick={onCancel}>Cancel edit</Button>}
        </div>
      </Form>
    </div>
  );
}
