/*
 * Builds the log text of an import from the outcome of its registers. logOf puts the counts of
 * each class first, then the remarks in four lists, and last the hints on what to do next; a list
 * or hint with nothing to say is left out. Refused registers have a line with their reason but no
 * lists, so they are filtered out before the lists are drawn.
 */
import { firstPassword } from '../../app/learnerAccounts.ts';
import type { ClassOutcome, Remark } from './enrollClass.ts';

/** What became of one register: of a refused one, why. */
export type ImportedClass = { sheet: string; name: string } & (ClassOutcome | { refusal: string });

export function logOf(classes: ImportedClass[], chosenGrade: number | null): string {
  const done = classes.flatMap((entry) => ('refusal' in entry ? [] : [entry]));
  const listed = (title: string, of: 'fromToday' | 'differing' | 'errors' | 'skipped') => {
    const lines = done.flatMap((entry) =>
      entry[of].map((remark) => lineOf(remark, classes.length > 1 && entry.sheet)),
    );
    return lines.length > 0 ? ['', title, ...lines] : [];
  };
  const isToMend = classes.some(
    (entry) => 'refusal' in entry || entry.errors.length > 0 || entry.skipped.length > 0,
  );
  const hasClosedAccounts = !firstPassword() && done.some(({ accounts }) => accounts > 0);
  return [
    ...(chosenGrade ? [`Grade ${chosenGrade} was chosen in place of the grade on the form.`] : []),
    ...classes.map(countsOf),
    ...listed('Enrolled from today on', 'fromToday'),
    ...listed('Otherwise on record', 'differing'),
    ...listed('Errors', 'errors'),
    ...listed('Skipped', 'skipped'),
    ...(isToMend || hasClosedAccounts ? [''] : []),
    ...(isToMend ? ['Mend the form and import it again; who is enrolled stays as they are.'] : []),
    ...(done.some(({ hasOthers }) => hasOthers)
      ? ['Who was put into another class by mistake can be removed there first.']
      : []),
    ...(hasClosedAccounts ? ['The new accounts open once the school has given them a password.'] : []),
  ].join('\n');
}

/**
 * Learners already in the class count as skipped as well: 4 skipped rows and 1 already there read
 * “5 skipped, 1 of them in the class already”.
 */
function countsOf(entry: ImportedClass): string {
  if ('refusal' in entry) return `${entry.name}: nothing was stored. ${entry.refusal}`;
  const { imported, errors, skipped, alreadyThere } = entry;
  const there = alreadyThere > 0 ? `, ${alreadyThere} of them in the class already` : '';
  return `${entry.name}: ${imported} enrolled · ${errors.length} errors · ${skipped.length + alreadyThere} skipped${there}`;
}

/**
 * A single register gives “Row 7 · …”; with several the sheet is named, as in “Rosal, row 7 · …”.
 */
const lineOf = ({ row, name, reason }: Remark, sheet: string | false) =>
  `${sheet ? `${sheet}, row` : 'Row'} ${row} · ${name}: ${reason}`;
