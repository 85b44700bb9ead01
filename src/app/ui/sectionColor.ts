import type { CSSProperties } from 'react';

const sectionColorPairs = [
  ['#2475b8', '#e7f2fc'],
  ['#19846a', '#e4f6ef'],
  ['#7155b5', '#f0ebfb'],
  ['#b87812', '#fff3dc'],
  ['#16808a', '#e2f5f6'],
  ['#ad4f7c', '#faeaf2'],
] as const;

/** The colours of a section: its name alone decides, so they are the same on every screen and device. */
export function sectionColorStyle(text: string | null | undefined): CSSProperties {
  let hash = 7;
  for (const character of text || 'Record') hash = (hash * 31 + character.charCodeAt(0)) % 2 ** 32;
  const [accent, background] = sectionColorPairs[hash % 6] ?? sectionColorPairs[0];
  return { '--section-color': accent, '--section-bg': background };
}
