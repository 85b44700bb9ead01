/**
 * A paper's own element says in this attribute what it is, of whom and when. No browser but Chromium prints that above
 * each page by itself, and none of them numbers the pages there.
 */
const named = '[data-running-head]';

const isInline = (part: Element) => getComputedStyle(part).display.startsWith('inline');

/** Whether it consists of parts between which a sheet may end. */
function mayBeCut(part: Element, room: number): boolean {
  const { display, breakInside } = getComputedStyle(part);
  return (
    /^(block|flow-root|table|table-row-group)$/.test(display) &&
    (breakInside !== 'avoid' || part.getBoundingClientRect().height > room) &&
    part.childElementCount > 0 &&
    [...part.childNodes].every((node) =>
      node instanceof (node.ownerDocument?.defaultView ?? window).Element
        ? !isInline(node)
        : !node.textContent?.trim(),
    )
  );
}

const ownParts = (parent: Element) =>
  [...parent.children].filter((part) => !part.matches('thead, colgroup, caption'));

/** The rows, lines and blocks that stay whole, in their order. */
const piecesOf = (parent: Element, room: number): Element[] =>
  ownParts(parent).flatMap((part) => (mayBeCut(part, room) ? piecesOf(part, room) : [part]));

/** A table's first row takes the table along. */
function withFrame(piece: Element, paper: Element): Element {
  const { parentElement: frame } = piece;
  return frame && frame !== paper && ownParts(frame)[0] === piece ? withFrame(frame, paper) : piece;
}

const tableCutBy = (piece: Element) => piece.parentElement?.closest('table');

/** With what each further sheet begins. */
function beginnings(paper: Element, room: number, headHeight: number): Element[] {
  const pieces = piecesOf(paper, room).map((piece) => ({
    piece,
    bottom: piece.getBoundingClientRect().bottom,
    staysWithNext: getComputedStyle(piece).breakAfter === 'avoid',
  }));
  const found: Element[] = [];
  let first = 0;
  let top = paper.getBoundingClientRect().top;
  pieces.forEach(({ bottom }, index) => {
    if (bottom - top <= room || index === first) return;
    let next = index;
    while (next > first + 1 && pieces[next - 1]?.staysWithNext) next -= 1;
    const start = pieces[next];
    const before = pieces[next - 1];
    if (!start || !before) return;
    const beginning = withFrame(start.piece, paper);
    const columnHeads = tableCutBy(beginning)?.tHead?.getBoundingClientRect().height ?? 0;
    found.push(beginning);
    first = next;
    top = before.bottom - headHeight - columnHeads;
  });
  return found;
}

/** Each part of a table would else find widths of its own. */
function keepWidths(table: HTMLTableElement): void {
  if (getComputedStyle(table).tableLayout === 'fixed') return;
  const heads = [...(table.tHead?.rows[0]?.cells ?? [])];
  const widths = heads.map((head) => head.getBoundingClientRect().width);
  heads.forEach((head, index) => {
    head.style.width = `${widths[index]}px`;
  });
  table.style.tableLayout = 'fixed';
}

/** Moves what stands from there on to a sheet of its own, under the same column heads. */
function cutBefore(beginning: Element, paper: HTMLElement): HTMLElement {
  const table = tableCutBy(beginning);
  const rest = paper.ownerDocument.createRange();
  rest.setStartBefore(beginning);
  rest.setEnd(paper, paper.childNodes.length);
  const sheet = paper.cloneNode(false) as HTMLElement;
  sheet.append(rest.extractContents());
  const heads = table ? [...table.querySelectorAll(':scope > :is(colgroup, thead)')] : [];
  sheet.querySelector('table')?.prepend(...heads.map((head) => head.cloneNode(true)));
  paper.after(sheet);
  return sheet;
}

function headOf(paper: HTMLElement, number: string, text = ''): HTMLElement {
  const head = paper.ownerDocument.createElement('p');
  head.className = text ? 'running-head' : 'running-head running-head--first';
  for (const content of [text, number]) {
    head.append(Object.assign(paper.ownerDocument.createElement('span'), { textContent: content }));
  }
  return head;
}

/**
 * Cuts each paper that is longer than its page into numbered sheets that say what they belong to. `pageHeight` is the
 * room within the margins, in pixels; a sheet that fills its page knows its own. Call it when all pictures are there.
 */
export function cutIntoSheets(papers: ParentNode, pageHeight: number): void {
  for (const paper of papers.querySelectorAll<HTMLElement>(named)) {
    // Rounded up, a full sheet would run on to a further page.
    const room = (Number.parseFloat(getComputedStyle(paper).minHeight) || pageHeight) - 2;
    const text = paper.dataset.runningHead;
    const sample = headOf(paper, '1', text);
    paper.prepend(sample);
    // Else the foot of a short paper stands at the very end of its page.
    const { minHeight } = paper.style;
    paper.style.minHeight = '0';
    const { marginBottom } = getComputedStyle(sample);
    const headHeight = sample.offsetHeight + Number.parseFloat(marginBottom) + gapOf(paper);
    sample.remove();

    const starts = beginnings(paper, room, headHeight);
    paper.style.minHeight = minHeight;
    if (starts.length === 0) continue;
    for (const table of new Set(starts.map(tableCutBy))) if (table) keepWidths(table);
    const sheets = starts.reverse().map((beginning) => cutBefore(beginning, paper));
    const count = sheets.length + 1;
    for (const [index, sheet] of [paper, ...sheets.reverse()].entries()) {
      sheet.prepend(headOf(sheet, `Sheet ${index + 1} of ${count}`, index > 0 ? text : ''));
    }
  }
}

const gapOf = (paper: Element) => Number.parseFloat(getComputedStyle(paper).rowGap) || 0;
