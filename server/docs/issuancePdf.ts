/*
 * Lays out a stored issuance as plain lines, with long texts broken at 75 characters, and hands
 * them to textPdf with a closing note that this is only a sample.
 */
import { fullDateLabel } from '../../src/app/dates/calendarDates.ts';
import { textPdf } from '../app/samplePdf.ts';
import type { StoredIssuance } from './issuances.ts';

/** The text in lines that fit across a page. */
function wrapped(text: string, width: number): string[] {
  // The empty first line gives the loop something to extend. A word longer than the width is not
  // cut but gets its own line.
  const lines = [''];
  for (const word of text.split(' ')) {
    const line = `${lines.at(-1)} ${word}`.trim();
    if (line.length > width) lines.push(word);
    else lines[lines.length - 1] = line;
  }
  return lines;
}

/** A sample copy in place of the official document. */
export function issuancePdf({ title, source, issued_at, document_text }: StoredIssuance) {
  // "A - B - C" gives the number "A" and the subject "B - C".
  const [number = '', ...subject] = title.split(' - ');
  return textPdf([
    [
      number,
      ...wrapped(subject.join(' - '), 75),
      '',
      source,
      ...(issued_at ? [fullDateLabel(issued_at)] : []),
      '',
      ...document_text.split('\n').flatMap((paragraph) => [...wrapped(paragraph, 75), '']),
      ...wrapped(
        'This is a sample copy of this school server. Only the text at the publisher is in force.',
        75,
      ),
    ],
  ]);
}
