/*
 * Names the figures of the library summary and works out the number for each.
 */
import type { LibrarySummary } from './api';

export type SummaryKey = 'titles' | 'copies' | 'available' | 'released';

export const summaryCards: { key: SummaryKey; label: string }[] = [
  { key: 'titles', label: 'Active titles' },
  { key: 'copies', label: 'Catalogued copies' },
  { key: 'available', label: 'Available copies' },
  { key: 'released', label: 'Released / borrowed' },
];

export function summaryCount(summary: Partial<LibrarySummary> | undefined, key: SummaryKey): number {
  // A missing summary or field counts as 0. With 40 assigned and 5 borrowed, `released` gives 45.
  const count = (name: keyof LibrarySummary) => Number(summary?.[name]) || 0;
  return key === 'released' ? count('assigned') + count('borrowed') : count(key);
}
