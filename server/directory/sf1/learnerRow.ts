import { plainText } from '../../../src/app/textSearch.ts';
import { capitalizeName } from '../../../src/papers/learnerOrder.ts';
import type { Name } from '../../app/samePerson.ts';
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
  const [last = '', first = '', ...middle] = parts;
  if (!last || isNone(first)) return null;
  const middlename = middle.filter((part) => !isNone(part)).join(' ');
  return {
    // Some have one name only.
    lastname: isNone(last) ? 'N/A' : written(last),
    firstname: written(first),
    middlename: written(middlename) || null,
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

export type Remarks = {
  hasLeft: boolean;
  /** Of who came in during the year; the day, if the form gives it. */
  entry: { isTransfer: boolean; day: string | null } | null;
};

/** The official codes, each with a note and often a date: "T/I Lipa NHS 08/17/2026". */
export function readRemarks(cell: Cell | undefined): Remarks {
  const text = textOf(cell);
  const [, code] = /\b([Tt] ?\/ ?[Ii]|LE)\b/.exec(text) ?? [];
  const day = readDate(text.slice(code ? text.indexOf(code) : 0));
  return {
    hasLeft: /\b([Tt] ?\/ ?[Oo]|DRP)\b/.test(text),
    entry: code ? { isTransfer: code !== 'LE', day } : null,
  };
}
