import { isCalendarDate } from '../../src/app/dates/calendarDates.ts';
import { manilaDate } from './clock.ts';
import type { SqlValue } from './database.ts';
import { yearOf } from './dates.ts';
import { type FieldErrors, invalid } from './errors.ts';

/**
 * What a field must hold. A value that doesn't fit is answered with how it falls short ("must be a date"), and a list
 * with what is wrong `within`, such as `0.amount`.
 */
export type Check<Value> = (value: unknown) => { value: Value } | { problem: string; within?: FieldErrors };
export type Checks = Record<string, Check<SqlValue>>;
type Checked<C extends Record<string, Check<unknown>>> = {
  [Name in keyof C]: C[Name] extends Check<infer Value> ? Value : never;
};

const required = { problem: 'is required' };

/** Controls, characters without a shape of their own, and those that turn the text around them. */
const unseen = /[\p{Cc}\p{Cf}\p{Co}\p{Cs}\p{Default_Ignorable_Code_Point}\u2800]/gu;
const isEmpty = (value: unknown) =>
  value === undefined ||
  value === null ||
  (typeof value === 'string' && !value.trim().replace(unseen, '').trim());

const tooLong = (longest: number) => ({ problem: `must have at most ${longest} characters` });

export const text =
  (longest = 255): Check<string> =>
  (value) => {
    if (typeof value !== 'string' && typeof value !== 'number') {
      return isEmpty(value) ? required : { problem: 'must be a text' };
    }
    if (isEmpty(value)) return required;
    const trimmed = String(value).trim();
    return trimmed.length > longest ? tooLong(longest) : { value: trimmed };
  };

export const emailAddress: Check<string> = (value) => {
  const found = text(150)(value);
  return 'value' in found && !/^[^\s@,;<>]+@[^\s@,;<>]+$/.test(found.value)
    ? { problem: 'must be an e-mail address' }
    : found;
};

/** A part of someone's name. What nobody sees is left out: no search would find a name by it. */
export const personName =
  (longest = 100): Check<string> =>
  (value) => {
    if (typeof value !== 'string') return text(longest)(value);
    // Putting a hundred thousand accents in order takes seconds, in which nobody else is answered.
    if (value.length > 10 * longest) return tooLong(longest);
    return text(longest)(value.normalize('NFC').replace(/\s/g, ' ').replace(unseen, '').replace(/ +/g, ' '));
  };

export const number =
  (least = 0, most = Number.MAX_SAFE_INTEGER): Check<number> =>
  (value) => {
    if (isEmpty(value)) return required;
    const found = typeof value === 'string' || typeof value === 'number' ? Number(value) : Number.NaN;
    if (Number.isNaN(found)) return { problem: 'must be a number' };
    if (found >= least && found <= most) return { value: found };
    const isOpen = most === Number.MAX_SAFE_INTEGER && found < least;
    return { problem: isOpen ? `must be at least ${least}` : `must be from ${least} to ${most}` };
  };

export const wholeNumber =
  (least = 0, most = Number.MAX_SAFE_INTEGER): Check<number> =>
  (value) => {
    const found = number(least, most)(value);
    return 'value' in found && !Number.isInteger(found.value) ? { problem: 'must be a whole number' } : found;
  };

/** A form sends 0 for a record that nobody has chosen. */
export const id: Check<number> = (value) => (Number(value) === 0 ? required : wholeNumber(1)(value));

/** A calendar date as YYYY-MM-DD; a time behind it is dropped. */
export const date: Check<string> = (value) => {
  if (isEmpty(value)) return required;
  const [, day = ''] = (typeof value === 'string' && /^(\d{4}-\d\d-\d\d)(?:$|[T ])/.exec(value)) || [];
  return isCalendarDate(day) ? { value: day } : { problem: 'must be a date' };
};

/** The day on which something was paid or handed over. One that is stored may stay. */
export const recentDate =
  (now: Date, stored?: string): Check<string> =>
  (value) => {
    const found = date(value);
    if (!('value' in found) || found.value === stored) return found;
    const today = manilaDate(now);
    if (found.value > today) return { problem: 'must not be in the future' };
    const first = `${yearOf(today) - 2}${today.slice(4)}`;
    return found.value < first ? { problem: 'is more than two years ago. Check the year' } : found;
  };

/** A 24-hour time as HH:MM. */
export const clockTime: Check<string> = (value) => {
  if (isEmpty(value)) return required;
  return typeof value === 'string' && /^([01]\d|2[0-3]):[0-5]\d$/.test(value)
    ? { value }
    : { problem: 'must be a time as HH:MM' };
};

/** A time field stays at AM for whoever types only the hour. What is stored at night may stay. */
export const dayTime =
  (stored?: string | null): Check<string> =>
  (value) => {
    const found = clockTime(value);
    return 'value' in found && found.value < '05:00' && found.value !== stored
      ? { problem: 'is at night. Choose PM for the afternoon' }
      : found;
  };

/** One that is missing is never taken for "no". */
export const flag: Check<boolean> = (value) => {
  if (isEmpty(value)) return required;
  if ([true, 1, '1', 'true'].some((yes) => yes === value)) return { value: true };
  if ([false, 0, '0', 'false'].some((no) => no === value)) return { value: false };
  return { problem: 'must be true or false' };
};

export const oneOf =
  <Choice extends string>(...choices: Choice[]): Check<Choice> =>
  (value) => {
    if (isEmpty(value)) return required;
    const found = choices.find((choice) => choice === value);
    return found === undefined ? { problem: `must be one of ${choices.join(', ')}` } : { value: found };
  };

/** What may be left out; null stands for it, or the value given here. */
export function optional<Value>(check: Check<Value>): Check<Value | null>;
export function optional<Value>(check: Check<Value>, otherwise: Value): Check<Value>;
export function optional<Value>(check: Check<Value>, otherwise: Value | null = null): Check<Value | null> {
  return (value) => (isEmpty(value) ? { value: otherwise } : check(value));
}

/** Tells what is left out, which stays as it is, from what is emptied. */
export const ifGiven =
  <Value>(check: Check<Value>): Check<Value | null | undefined> =>
  (value) =>
    value === undefined ? { value } : optional(check)(value);

export const idsUpTo =
  (most: number): Check<number[]> =>
  (value) => {
    if (Array.isArray(value) && value.length > most) return { problem: `must have at most ${most} entries` };
    const entries = Array.isArray(value) ? value.map(id) : [{ problem: '' }];
    const found = entries.flatMap((entry) => ('value' in entry ? [entry.value] : []));
    return found.length === entries.length ? { value: found } : { problem: 'must be a list of records' };
  };

/** More than a large school has learners. */
export const ids = idsUpTo(5_000);

/** A list whose entries are records; the fields of each are checked in turn. */
export const listOf =
  <C extends Record<string, Check<unknown>>>(checks: C, most = 2_000): Check<Checked<C>[]> =>
  (value) => {
    if (!Array.isArray(value)) return { problem: 'must be a list' };
    if (value.length > most) return { problem: `must have at most ${most} entries` };
    const entries: Checked<C>[] = [];
    const within: FieldErrors = {};
    for (const [index, entry] of value.entries()) {
      const { values, errors } = examine(isRecord(entry) ? entry : {}, checks);
      for (const [name, texts] of Object.entries(errors)) within[`${index}.${name}`] = texts;
      entries.push(values);
    }
    return Object.keys(within).length
      ? { problem: 'has entries that don’t fit', within }
      : { value: entries };
  };

/** The checked values of a request's body or query; a 422 with the text of every field that doesn't fit. */
export function readFields<C extends Record<string, Check<unknown>>>(
  body: Record<string, unknown>,
  checks: C,
): Checked<C> {
  const { values, errors } = examine(body, checks);
  if (Object.keys(errors).length) throw invalid(errors);
  return values;
}

function examine<C extends Record<string, Check<unknown>>>(body: Record<string, unknown>, checks: C) {
  const values: Record<string, unknown> = {};
  const errors: FieldErrors = {};
  for (const [name, check] of Object.entries(checks)) {
    const result = check(body[name]);
    if ('value' in result) values[name] = result.value;
    else if (!result.within) errors[name] = [`${labelOf(name)} ${result.problem}.`];
    else for (const [place, texts] of Object.entries(result.within)) errors[`${name}.${place}`] = texts;
  }
  return { values: values as Checked<C>, errors };
}

function labelOf(name: string): string {
  const words = name
    .replace(/_id$/, '')
    .replace(/^(first|middle|last)name$/, '$1 name')
    .replace(/^(start|end)s_at$/, '$1 time')
    .replaceAll('_', ' ')
    .replace(/\b(lrn|lms)\b/, (letters) => letters.toUpperCase());
  return words.charAt(0).toUpperCase() + words.slice(1);
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
