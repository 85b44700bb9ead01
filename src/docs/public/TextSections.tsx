/*
 * Turns heading and text pairs into sections; headings must differ, since each is the key and
 * gives the id.
 */
import { anchorOf } from './anchorOf';
import type { TextSection } from './pageText';

export function TextSections({ sections }: { sections: readonly TextSection[] }) {
  return sections.map(([heading, text]) => (
    <section key={heading} id={anchorOf(heading)} tabIndex={-1}>
      <h2>{heading}</h2>
      <p>{text}</p>
    </section>
  ));
}
