/*
 * Renders the grouped references as a numbered list of sections, each with its count and its
 * links. A group's place in the list gives its number, which then goes into the icon choice and
 * the ids of its links. Every link points to its own id on the page and carries the official
 * address, title, group and note in data attributes for whatever opens the document.
 */
import { ArrowRight, BookOpen, FileText, Layers } from 'lucide-react';
import { counted } from '@/app/ui/counted';
import { anchorOf } from '../anchorOf';
import { groupedLegalReferences, type LegalReference } from './legalReferences';
import { systemHitNote } from './systemHitNote';
import './ReferenceGroups.css';

/**
 * Each list item takes its id from the group's name by anchorOf, for example "morvad-orders", the
 * same name that LegalArticle lists as a topic. Its tabIndex of -1 lets it receive focus from such
 * a jump while staying out of the Tab order.
 */
export function ReferenceGroups() {
  return (
    <ol className="reference-groups">
      {groupedLegalReferences.map(([name, references], place) => (
        <li key={name} id={anchorOf(name)} tabIndex={-1}>
          <Group number={place + 1} name={name} references={references} />
        </li>
      ))}
    </ol>
  );
}

/**
 * The number counts from 1, while the index of map counts from 0.
 */
type Props = { number: number; name: string; references: readonly LegalReference[] };

function Group({ number, name, references }: Props) {
  // Chosen by position, not by name: the first group gets the file icon, so reordering the groups
  // moves that icon to another one.
  const Icon = number === 1 ? FileText : Layers;
  return (
    <section aria-label={name}>
      <header>
        <Icon size={24} aria-hidden />
        <div>
          <p className="eyebrow">Official source group</p>
          <h2>{name}</h2>
          <p>{counted(references.length, 'controlling or supporting reference')}</p>
        </div>
      </header>
      {references.map(([title, url], place) => {
        // Built from positions: the first entry of the third group is "legal-document-3-1".
        // Inserting a reference or moving a group therefore shifts the ids after it, and a stored
        // link to one of them then leads to a different document.
        const anchor = `legal-document-${number}-${place + 1}`;
        // The address is the key, so it must be unique within the group. The label says "PDF" when
        // ".pdf" stands anywhere in the address, in either case, and "web document" otherwise, as
        // for the W3C entries.
        return (
          <a
            key={url}
            id={anchor}
            href={`#${anchor}`}
            data-document-url={url}
            data-document-title={title}
            data-document-badge={name}
            data-document-description={systemHitNote(title)}
          >
            <BookOpen size={18} aria-hidden />
            <span data-address={url}>
              {title}
              <small>
                Read the matched context and official {/\.pdf/i.test(url) ? 'PDF' : 'web document'}
              </small>
            </span>
            <ArrowRight size={17} aria-hidden />
          </a>
        );
      })}
    </section>
  );
}
