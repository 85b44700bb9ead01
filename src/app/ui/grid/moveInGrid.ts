/**
 * Every place of a grid that the keyboard can reach carries `data-cell` with the key of its column. One that becomes a
 * field when it takes the focus also carries `data-field`. One that Enter passes over, as seldom anything is typed into
 * it, carries `data-passed`; arrows reach it.
 */
const anyCell = '[data-cell]';

const steps: Record<string, [down: number, right: number]> = {
  Enter: [1, 0],
  ArrowDown: [1, 0],
  ArrowUp: [-1, 0],
  ArrowLeft: [0, -1],
  ArrowRight: [0, 1],
};

const isShown = (row: Element) => !(row as HTMLElement).hidden;

function nextRow(row: Element, down: number): Element | null {
  let next = down > 0 ? row.nextElementSibling : row.previousElementSibling;
  while (next && !isShown(next)) next = down > 0 ? next.nextElementSibling : next.previousElementSibling;
  return next;
}

/** While a text is being changed, the arrows to the sides move within it. */
function staysInText(field: HTMLInputElement, right: number): boolean {
  const { selectionStart: start, selectionEnd: end, value } = field;
  if (right === 0 || start === null || end === null) return false;
  const allSelected = start === 0 && end === value.length;
  if (allSelected) return false;
  return right < 0 ? start !== 0 || end !== 0 : end !== value.length;
}

/** The place to which a key leads from `from`, or null when the key isn't the grid's. */
export function cellAfterKey(from: HTMLElement, key: string): HTMLElement | null {
  const step = steps[key];
  const row = from.closest('[role="row"], tr');
  if (!row) return null;
  if (key === 'Home' || key === 'End') {
    if (from instanceof HTMLInputElement && from.type !== 'checkbox') return null;
    return [...row.querySelectorAll<HTMLElement>(anyCell)].at(key === 'Home' ? 0 : -1) ?? null;
  }
  if (!step) return null;
  const [down, right] = step;
  const field = from instanceof HTMLInputElement ? from : null;
  if (field ? staysInText(field, right) : key === 'Enter') return null;
  if (right) {
    const cells = [...row.querySelectorAll<HTMLElement>(anyCell)];
    return cells[cells.indexOf(from) + right] ?? null;
  }
  // Who types down a column passes over what can't be typed into.
  const kind = `${field ? ':is(input:not(:disabled), [data-field])' : ''}${key === 'Enter' ? ':not([data-passed])' : ''}`;
  const sameColumn = `${kind}[data-cell="${CSS.escape(from.dataset.cell ?? '')}"]`;
  for (let next = nextRow(row, down); next; next = nextRow(next, down)) {
    const cell = next.querySelector<HTMLElement>(sameColumn);
    if (cell) return cell;
  }
  return acrossTheHead(row, down, from.dataset.cell ?? '');
}

/** Above the first row stands the column's head, if that can be pressed. */
function acrossTheHead(row: Element, down: number, column: string): HTMLElement | null {
  const isHead = row.closest('.grid__head') !== null;
  if (isHead !== down > 0) return null;
  const pane = row.closest('.grid')?.querySelector(isHead ? '.grid__body' : '.grid__head');
  return pane?.querySelector(`:not([hidden]) > * > [data-cell="${CSS.escape(column)}"]`) ?? null;
}

/** Browsers leave a cell where it is if some of it is in sight, though what is pinned lies over that. */
export function uncover(place: HTMLElement): void {
  const cell = place.closest('.grid-cell:not(.grid-cell--start, .grid-cell--end)');
  const pane = cell?.closest('.grid__head, .grid__body');
  if (!cell || !pane) return;
  const pinned = (side: string) =>
    cell.parentElement?.querySelector(`.grid-cell--${side}`)?.getBoundingClientRect();
  const frame = pane.getBoundingClientRect();
  const { left, right } = cell.getBoundingClientRect();
  const hiddenBefore = (pinned('start')?.right ?? frame.left) - left;
  const hiddenAfter = right - Math.min(pinned('end')?.left ?? frame.right, frame.right);
  pane.scrollLeft += Math.min(-hiddenBefore, Math.max(0, hiddenAfter));
}

export function focusCell(cell: HTMLElement): void {
  // Focusing the text first and then its field would lay the page out once more.
  if (cell.dataset.field && !(cell instanceof HTMLInputElement)) {
    cell.click();
    return;
  }
  cell.focus();
  if (cell instanceof HTMLInputElement) cell.select();
}
