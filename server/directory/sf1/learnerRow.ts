import { plainText } from '../../../src/app/textSearch.ts';
import { capitalizeName } from '../../../src/papers/learnerOrder.ts';
import type { Name } from '../../app/samePerson.ts';
import type { Span } from '../../scheduling/yearLimits.ts';
import type { Cell } from './workbook.ts';

/** What School Form 1 says of one learner, read cell by cell. What can't be read is a problem of the row. */

export const textOf = (cell: Cell | undefined): string =>
  String(cell ?? '')
    .trim()
    .replace(/\s+/g, ' ');

const suffixes: Record<string, string> = { jr: 'Jr.', sr: 'Sr.', ii: 'II', iii: 'III', iv: 'IV' };
const suffixOf = (word: string) => suffixes[word.toLowerCase().replace(/[.,]/g, '')];
const isNone = (text: string) => /^([-–—.]*|n\/?a\.?|none)$/i.test(text);

/** As the records have it; a name that isn't all in capitals was written with care. */
const written = (text: string) => (/\p{Ll}/u.test(text) ? text : capitalizeName(text));

/** "ISAGANI G.": behind the first name stands the initial of the middle name. */
const withInitial = /^(.+) (\p{L}\.?|(?:\p{L}\.){2,3})$/u;

/** "DELA CRUZ, JUAN, JR., SANTOS", in one cell or in a cell for each part. */
export function readName(cells: readonly Cell[]): Name | null {
  const texts = cells.map(textOf);
  const isApart = texts.slice(1).some(Boolean);
  let suffix: string | null = null;
  const parts = (isApart ? texts : textOf(cells[0]).split(','))
    .map((part) => {
      const words = part.split(/[\s,]+/).filter(Boolean);
      suffix ??= words.map(suffixOf).find(Boolean) ?? null;
      return { isSuffix: words.length > 0 && words.every(suffixOf), words };
    })
    .filter(({ isSuffix }) => !isSuffix)
    .map(({ words }) => words.filter((word) => !suffixOf(word)).join(' '));
  const [last = '', second = '', ...others] = parts;
  const middle = others.filter((part) => !isNone(part)).join(' ');
  // Some have one name only, and dashes for the others.
  const isOnly = second !== '' && isNone(second) && !isNone(last) && !middle;
  const given = isOnly ? last : second;
  if (!last || isNone(given)) return null;
  const [, first = given, initial = ''] = (!middle && withInitial.exec(given)) || [];
  return {
    lastname: isOnly || isNone(last) ? 'N/A' : written(last),
    firstname: written(first),
    middlename: written(middle || initial) || null,
    suffix,
  };
}

/** A number counts by its value; a text such as 1.08E+11 has lost its last digits. */
export function readLrn(cell: Cell | undefined): string {
  const text = typeof cell === 'number' ? String(cell) : textOf(cell).replace(/^'|[\s-]/g, '');
  return isNone(text) ? '' : text;
}

export function readSex(cell: Cell | undefined): 'Male' | 'Female' | null {
  const text = plainText(textOf(cell));
  if (text === 'm' || text === 'male') return 'Male';
  return text === 'f' || text === 'female' ? 'Female' : null;
}

const months = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'];
const numbered = /\b(\d{1,2})[-/. ](\d{1,2})[-/. ](\d{4})\b/;
const named = /\b(?:(\d{1,2}) )?([a-z]{3})[a-z]*\.?,? (?:(\d{1,2}),? )?(\d{4})\b/i;
const standard = /\b(\d{4})[-/.](\d{1,2})[-/.](\d{1,2})\b/;
const dayZero = Date.UTC(1899, 11, 30);

/** The first date in a cell, month first. */
export function readDate(cell: Cell | undefined): string | null {
  // A number without the look of a date is still the number of a day.
  if (typeof cell === 'number') {
    const isDay = cell > 20_000 && cell < 80_000;
    return isDay ? new Date(dayZero + Math.floor(cell) * 86_400_000).toISOString().slice(0, 10) : null;
  }
  const text = textOf(cell);
  const [, year, month, day] = standard.exec(text) ?? [];
  if (year) return dateOf(Number(year), Number(month), Number(day));
  const [, first, second, last] = numbered.exec(text) ?? [];
  if (last) return dateOf(Number(last), Number(first), Number(second));
  const [, before, name = '', after = before, ofYear] = named.exec(text) ?? [];
  return dateOf(Number(ofYear), months.indexOf(name.toLowerCase()) + 1, Number(after));
}

function dateOf(year: number, month: number, day: number): string | null {
  const date = new Date(Date.UTC(year, month - 1, day));
  const isReal = year > 1900 && date.getUTCMonth() === month - 1 && date.getUTCDate() === day;
  return isReal ? date.toISOString().slice(0, 10) : null;
}

const shortNumbered = /\b(\d{1,2})[-/.](\d{1,2})(?:[-/.](\d{2}))?\b/;
const shortNamed = new RegExp(`\\b(${months.join('|')})[a-z]*\\.? (\\d{1,2})\\b`, 'i');

/** The day in a remark. Many leave out its year, or half of it: then it is that of the school year. */
function readDay(text: string, { start, end }: Span): string | null {
  const full = readDate(text);
  if (full) return full;
  const [, month, day, ofYear = ''] = shortNumbered.exec(text) ?? [];
  const [, name = '', dayOfMonth] = shortNamed.exec(text) ?? [];
  const days = [start, end].map((date) => {
    const year = date.slice(0, 4);
    if (month) return year.endsWith(ofYear) ? dateOf(Number(year), Number(month), Number(day)) : null;
    return dateOf(Number(year), months.indexOf(name.toLowerCase()) + 1, Number(dayOfMonth));
  });
  return days.find((date) => date && date >= start && date <= end) ?? null;
}

export type Remarks = {
  hasLeft: boolean;
  /** "Transferred", and not which way. */
  isUnclear: boolean;
  /** Of who came in during the year; the day, if the form gives it. */
  entry: { isTransfer: boolean; day: string | null } | null;
};

/** The official codes and the words for them, each with a note and often a date: "T/I Lipa NHS 08/17/2026". */
const indicators = {
  // "To follow" is said of papers.
  transferredOut: /\bt ?[/.-] ?o(ut)?\b|^to\W*(\d|$)|\b(trans(f\w*)?|moved)\W+(out|to)\b/i,
  dropped: /\bdrp\b|\bdrop(ped)?(\W?out)?\b|\bnl(s|pa)\b|\bno longer (in school|participating)\b/i,
  transferredIn: /\bt ?[/.-] ?i(n)?\b|^ti\b|\btrans(f\w*)?\W+(in|from)\b|\btransferees?\b/i,
  late: /\bl[/.]?e\b|\blate\W+enrol|\benrolled late\b/i,
  balikAral: /\bb ?[/.-] ?a\b|\bbalik\W?aral\b/i,
};

/** `year` is the school year up to today. */
export function readRemarks(cell: Cell | undefined, year: Span): Remarks {
  const text = textOf(cell);
  const { transferredOut, dropped, transferredIn, late, balikAral } = indicators;
  const dayBeside = ({ index }: RegExpExecArray) =>
    readDay(text.slice(index), year) ?? readDay(text.slice(0, index), year);
  const isBack = balikAral.test(text);
  const exit = dropped.exec(text);
  // Who is back had dropped out in a former year.
  const hasDropped =
    exit !== null && (!isBack || (readDay(text.slice(exit.index), year) ?? '') >= year.start);
  const hasLeft = transferredOut.test(text) || hasDropped;
  const transfer = transferredIn.exec(text);
  const entry = transfer ?? late.exec(text);
  return {
    hasLeft,
    isUnclear: !hasLeft && !entry && !isBack && /\btransfer(red)?\b/i.test(text),
    entry: entry && { isTransfer: transfer !== null, day: dayBeside(entry) },
  };
}
