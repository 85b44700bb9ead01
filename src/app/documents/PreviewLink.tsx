import type { ComponentProps } from 'react';
import { opensFromLink } from './documentPreview';

type Props = ComponentProps<'a'> & { href: string; documentTitle?: string | null };

/** A link to a PDF, which opens in the document viewer. An address that may not open leaves only its text. */
export function PreviewLink({ href, documentTitle, children, ...attributes }: Props) {
  if (!opensFromLink(href, window.location.href)) return <span>{children}</span>;
  return (
    <a {...attributes} href={href} data-pdf-preview="true" data-pdf-title={documentTitle ?? undefined}>
      {children}
    </a>
  );
}
