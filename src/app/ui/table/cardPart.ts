/**
 * What a cell is on the card that a phone makes of its row; by it the styles place it. A named fact shows the name of
 * its column, of any other a screen reader says it.
 */
export type CardPart = 'name' | 'select' | 'number' | 'actions' | 'fact' | 'fact named' | 'nothing';

/** A number, a date or a "Not yet" tells nothing without its column's name; a section or an e-mail address does. */
const needsName = /^\P{L}|^\p{L}{3} \d{1,2}\b|^(yes|none|not?)\b/iu;
/** Nor does a second person beside the first. */
const isDoer = / by$/;

/** A row's number is neither what it is about nor worth a place on its card. */
export const isRowNumber = (label: string) => /^(#|rank)$/i.test(label);

/** The column of the boxes that choose a row. */
export const isSelection = (label: string) => /^(select|include)$/i.test(label);

/** `text` is what the cell says; a field in it says nothing of itself. */
export function cardPart(label: string, text: string, hasField = false): Exclude<CardPart, 'name'> {
  if (isSelection(label)) return 'select';
  if (isRowNumber(label)) return 'number';
  if (/^actions?$/i.test(label)) return 'actions';
  if (/^[-–—]$/.test(text)) return 'nothing';
  return hasField || needsName.test(text) || isDoer.test(label) ? 'fact named' : 'fact';
}
