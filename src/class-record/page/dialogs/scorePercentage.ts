import type { Score } from '../../scores';

export function scorePercentage(score: Score, highestPossible: number | null | undefined): string {
  if (score === '') return '—';
  return `${Math.round((score * 10_000) / (highestPossible || 1)) / 100}%`;
}
