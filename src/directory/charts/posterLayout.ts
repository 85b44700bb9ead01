import { a1Sheet } from '@/app/export/paperFormats';
import { balancedColumnCount } from './chartRules';

/** Where a card stands in its row, for the line above it. */
export function rowEnds(index: number, count: number, columns: number): string {
  const isFirst = index % columns === 0;
  const isLast = index % columns === columns - 1 || index === count - 1;
  return `${isFirst ? 'is-first' : ''} ${isLast ? 'is-last' : ''}`.trim();
}

export const sheetWidth = 2380;
const sheetEdges = 72;
const cardAndGap = 284;

const widths = Array.from({ length: 11 }, (_, index) => Math.round(sheetWidth * (1 + index / 10)));

/** More people to a row, as a wider sheet has room for. */
function spread(chart: HTMLElement, width: number): void {
  chart.style.width = `${width}px`;
  chart.style.minHeight = `${Math.round(width / Math.SQRT2)}px`;
  for (const row of chart.querySelectorAll<HTMLElement>('.chart-tier, .chart-grid--balanced')) {
    const count = row.childElementCount;
    const columns = row.classList.contains('chart-tier')
      ? Math.min(count, Math.floor((width - sheetEdges + 14) / cardAndGap))
      : balancedColumnCount(count, Math.floor((12 * width) / sheetWidth));
    row.style.setProperty('--chart-columns', String(columns));
    [...row.children].forEach((seat, index) => {
      seat.classList.remove('is-first', 'is-last');
      seat.classList.add(...rowEnds(index, count, columns).split(' ').filter(Boolean));
    });
  }
}

/**
 * Gives a crowded chart the width at which its people come out largest on the paper: at its usual width it would be a
 * narrow strip with names that nobody can read.
 */
export function spreadOnPaper(chart: HTMLElement): void {
  const room = { width: a1Sheet.width - 2 * a1Sheet.margin, height: a1Sheet.height - 2 * a1Sheet.margin };
  const scales = widths.map((width) => {
    spread(chart, width);
    return Math.min(room.width / width, room.height / chart.offsetHeight);
  });
  const best = widths[scales.indexOf(Math.max(...scales))] ?? sheetWidth;
  spread(chart, best);
  // What is still too tall gets the room beside it, for its background.
  chart.style.width = `${Math.max(best, Math.floor(chart.offsetHeight * Math.SQRT2))}px`;
}
