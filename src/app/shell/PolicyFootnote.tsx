/*
 * Looks up the footnote that belongs to a path and shows its title beside a link that previews the
 * document. A path without a footnote gets no footer at all, and the footer is marked to be hidden
 * on paper.
 */
import { BookOpen } from 'lucide-react';
import { PreviewLink } from '@/app/documents/PreviewLink';
import { policyFootnoteFor } from './policyFootnotes';
import './PolicyFootnote.css';

/** Names the order that a page follows, with its text one press away. */
export function PolicyFootnote({ path }: { path: string }) {
  const footnote = policyFootnoteFor(path);
  if (!footnote) return null;
  return (
    <footer className="policy-footnote" data-print="hide">
      <span>{footnote.title}. Current official issuances and school-approved policy prevail.</span>
      <PreviewLink href={footnote.url} documentTitle={footnote.title}>
        <BookOpen size={15} aria-hidden />
        View official PDF
      </PreviewLink>
    </footer>
  );
}
