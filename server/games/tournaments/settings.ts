/*
 * Holds the rules for setting up a tournament: which formats a game offers, which numbers are
 * accepted and how the settings become the form of a match. A request body enters through
 * readTournament, which checks it and splits it into a name, a scope and settings. Later matchForm
 * turns those settings into what the game itself needs to open a match, and placesIn derives how
 * many players fit. The choices offered by formatsOf and entryModes are also the ones
 * readTournament accepts, so a new choice is added in one place.
 */
import type { GameKind } from '../../../src/games/table/types.ts';
import { invalid } from '../../core/errors.ts';
import { id, oneOf, optional, readFields, text, wholeNumber } from '../../core/fields.ts';
import { eligibilities, type Scope } from './scopes.ts';

/** Everyone meets everyone: with these it is two thousand matches. */
export const mostEntries = 64;

/** More groups of four than a school year has breaks. */
export const mostInFours = 12;

const formatNames = { individual: '1 vs 1', doubles: 'Teams of two', four: 'Four individual' } as const;
type Format = keyof typeof formatNames;

/**
 * A kind that isn't listed here is played individually only, which formatsOf supplies.
 */
const formatsByKind: Partial<Record<GameKind, Format[]>> = {
  scrabble: ['individual', 'doubles', 'four'],
  'battle-generals': ['four', 'doubles'],
};

/**
 * Maps each format to its label, in the listed order. For scrabble that gives three choices, for a
 * kind without an entry just { individual: '1 vs 1' }.
 */
export const formatsOf = (kind: GameKind): Record<string, string> =>
  Object.fromEntries((formatsByKind[kind] ?? ['individual']).map((format) => [format, formatNames[format]]));

export const entryModes = { all: 'Anyone eligible may join', invited: 'Invited players only' } as const;

export type Settings = {
  format: Format;
  eligibility: string;
  entry_mode: string;
  max_entries: number;
  playoff_limit: number;
  win_points: number;
  draw_points: number;
  loss_points: number;
  turn_minutes: number | null;
  chess_mode: string;
  time_seconds: number;
  managed: boolean;
};

/** How many players can confirm. */
export const placesIn = ({ format, max_entries }: Settings): number =>
  format === 'four' ? Math.min(max_entries, mostInFours) : max_entries * (format === 'doubles' ? 2 : 1);

/**
 * Object.keys is typed as plain strings, so the cast gives back the literal keys that oneOf needs
 * for narrowing.
 */
const keysOf = <Choices extends object>(choices: Choices) =>
  Object.keys(choices) as Extract<keyof Choices, string>[];

/** Numbers may come as the digits that were typed. */
export function readTournament(
  kind: GameKind,
  body: Record<string, unknown>,
): { name: string; scope: Scope; settings: Settings } {
  // The four named fields make up the name and the scope; whatever is left over becomes the
  // settings. A field added to this list therefore lands in the settings unless it is also named
  // here.
  const { name, scope_type, section_id, grade_level_id, ...settings } = readFields(body, {
    name: text(120),
    scope_type: oneOf('subsection', 'section', 'grade', 'school'),
    section_id: optional(id),
    grade_level_id: optional(id),
    format: oneOf(...(keysOf(formatsOf(kind)) as Format[])),
    eligibility: oneOf(...keysOf(eligibilities)),
    entry_mode: oneOf(...keysOf(entryModes)),
    max_entries: wholeNumber(2, mostEntries),
    playoff_limit: wholeNumber(2, 128),
    win_points: wholeNumber(0, 100),
    draw_points: wholeNumber(0, 100),
    loss_points: wholeNumber(0, 100),
    turn_minutes: optional(wholeNumber(1, 60)),
    chess_mode: optional(oneOf('classic', 'blitz', 'timed_turn'), 'classic'),
    time_seconds: optional(wholeNumber(30, 86_400), 300),
  });
  // The field rule text(120) is given only one number, so the lower limit stands here.
  if (name.length < 3) throw invalid({ name: ['Name must have at least 3 characters.'] });
  const isSection = scope_type === 'section' || scope_type === 'subsection';
  if (isSection && !section_id) throw invalid({ section_id: ['Section is required.'] });
  if (scope_type === 'grade' && !grade_level_id) throw invalid({ grade_level_id: ['Grade is required.'] });
  // Ids that don't belong to the chosen scope are dropped: a grade tournament sent with both a
  // section and a grade keeps only the grade. The managed flag is set here and comes last, so the
  // body has no say in it.
  return {
    name,
    scope: {
      scope_type,
      section_id: isSection ? section_id : null,
      grade_level_id: scope_type === 'grade' ? grade_level_id : null,
    },
    settings: { ...settings, managed: true },
  };
}

/** The form with which the match of a tournament is opened. */
export function matchForm(kind: GameKind, settings: Settings): Record<string, unknown> {
  // True for doubles as well, since two teams of two also fill four seats.
  const isFour = settings.format !== 'individual';
  const forms: Partial<Record<GameKind, Record<string, unknown>>> = {
    chess: { mode: settings.chess_mode, time_seconds: settings.time_seconds, first_player: 'random' },
    scrabble: {
      players: isFour ? 4 : 2,
      play_mode: settings.format === 'doubles' ? 'team' : 'individual',
      turn_minutes: settings.turn_minutes,
    },
    'battle-generals': { format: settings.format === 'doubles' ? 'allies' : 'four', opponents: 'online' },
  };
  // Kinds without a form of their own open a game between people, with a random first player.
  return forms[kind] ?? { bot: false, first_player: 'random' };
}
