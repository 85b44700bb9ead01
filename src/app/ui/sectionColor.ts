import type { CSSProperties } from 'react';
import { pickByHash } from './pickByHash';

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
  const [accent, background] = pickByHash(text || 'Record', sectionColorPairs);
  return { '--section-color': accent, '--section-bg': background };
}
