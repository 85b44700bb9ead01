import type { KeyboardEvent } from 'react';
import { cellAfterKey, focusCell } from '@/app/ui/grid/moveInGrid';

/** The arrow keys walk through a sheet's cells. */
export function moveByKey(event: KeyboardEvent<HTMLElement>): void {
  const next = event.target instanceof HTMLElement && cellAfterKey(event.target, event.key);
  if (!next) return;
  event.preventDefault();
  focusCell(next);
}
