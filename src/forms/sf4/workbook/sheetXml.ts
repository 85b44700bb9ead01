/** Works on a worksheet as a spreadsheet file keeps it. */

const namespace = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';

function append(parent: Element, name: string, text?: string): Element {
  const element = parent.ownerDocument.createElementNS(namespace, name);
  if (text !== undefined) element.textContent = text;
  parent.append(element);
  return element;
}

/** AB for AB12 */
export const columnOf = (reference: string | null) => /^[A-Z]+/.exec(reference ?? '')?.[0] ?? 'A';

/** 1 for A, 28 for AB */
export const columnNumber = (column: string) =>
  [...column].reduce((number, letter) => number * 26 + letter.charCodeAt(0) - 64, 0);

/** Spreadsheet programs call a file damaged whose cells don't stand in the order of their columns. */
function cellAt(row: Element, column: string): Element {
  const place = (cell: Element) => columnNumber(columnOf(cell.getAttribute('r')));
  const next = [...row.children].find((cell) => place(cell) >= columnNumber(column));
  if (next && place(next) === columnNumber(column)) return next;
  const cell = row.ownerDocument.createElementNS(namespace, 'c');
  cell.setAttribute('r', `${column}${row.getAttribute('r')}`);
  row.insertBefore(cell, next ?? null);
  return cell;
}

/** Writes a number or a text; the cell keeps its style. */
export function writeSheetCell(
  row: Element,
  column: string,
  value: string | number | null | undefined,
): void {
  const cell = cellAt(row, column);
  cell.replaceChildren();
  if (typeof value === 'number' && Number.isFinite(value)) {
    cell.removeAttribute('t');
    append(cell, 'v', String(value));
    return;
  }
  cell.setAttribute('t', 'inlineStr');
  append(append(cell, 'is'), 't', String(value ?? ''));
}

/** A copy of a row at another place; cleared, it keeps only its looks. */
export function cloneSheetRow(pattern: Element, number: number, clear = true): Element {
  const row = pattern.cloneNode(true) as Element;
  row.setAttribute('r', String(number));
  for (const cell of row.children) {
    cell.setAttribute('r', `${columnOf(cell.getAttribute('r'))}${number}`);
    if (!clear) continue;
    cell.replaceChildren();
    cell.removeAttribute('t');
  }
  return row;
}

/** The first and the last row of A8:B9, or twice the one of A8. */
export function parseRowRange(reference: string): [first: number, last: number] {
  const [first = 0, last = first] = (reference.match(/\d+/g) ?? []).map(Number);
  return [first, last];
}

export const shiftRowNumbers = (reference: string, offset: number) =>
  reference.replace(/\d+/g, (row) => String(Number(row) + offset));

export function writeMerges(merges: Element, references: readonly string[]): void {
  merges.replaceChildren();
  for (const reference of references) append(merges, 'mergeCell').setAttribute('ref', reference);
  merges.setAttribute('count', String(references.length));
}
