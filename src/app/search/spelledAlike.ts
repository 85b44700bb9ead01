import { plainText } from '../textSearch.ts';
import type { SearchSuggestion } from './api.ts';

/** The query with each unknown word replaced by the known one that is nearest to it. */
export function spelledAlike(terms: string[], known: string[]): SearchSuggestion[] {
  const words = [...new Set(known.flatMap((name) => name.toLowerCase().split(/[\s,]+/)))];
  const nearest = terms.map((term) => {
    if (words.some((word) => plainText(word).includes(term))) return term;
    // Of two letters or digits, nothing says that they are misspelt.
    const allowed = Math.min(2, Math.floor((term.length - 1) / 2));
    let best: { word: string; distance: number } | null = null;
    for (const word of words) {
      const distance = editDistance(term, plainText(word), allowed);
      if (distance <= allowed && (!best || distance < best.distance)) best = { word, distance };
    }
    return best?.word;
  });
  if (nearest.some((word) => word === undefined)) return [];
  const query = nearest.join(' ');
  return query === terms.join(' ') ? [] : [{ query, label: query }];
}

/** How many letters must be changed, added or left out; beyond `most` it only says that there are more. */
function editDistance(one: string, other: string, most: number): number {
  if (Math.abs(one.length - other.length) > most) return most + 1;
  let above = Array.from({ length: other.length + 1 }, (_, column) => column);
  for (const [row, letter] of [...one].entries()) {
    const line = [row + 1];
    for (const [column, counterpart] of [...other].entries()) {
      const kept = (above[column] ?? 0) + (letter === counterpart ? 0 : 1);
      line.push(Math.min(kept, (above[column + 1] ?? 0) + 1, (line[column] ?? 0) + 1));
    }
    if (Math.min(...line) > most) return most + 1;
    above = line;
  }
  return above.at(-1) ?? 0;
}
