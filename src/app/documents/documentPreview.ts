import { parseUrl } from '@/app/config/addresses';

/** A document that the viewer is asked to show. */
export type DocumentPreviewRequest = {
  url: string;
  title: string;
  badge?: string;
  description?: string;
  sourceUrl?: string;
  /** Further details of the document, such as its date. */
  metadata?: readonly { label: string; value?: string | null }[];
  /** Named by a link as an official document, whose address may also be a web page. */
  officialDocument: boolean;
};

/** What a clicked link says of itself; the marks are its `data-` attributes. */
export type ClickedLink = {
  href: string;
  marks: Partial<
    Record<
      'documentUrl' | 'documentTitle' | 'documentBadge' | 'documentDescription' | 'pdfPreview' | 'pdfTitle',
      string
    >
  >;
  label?: string | null;
  caption?: string;
};

const defaultTitle = 'PDF preview';

/** The request that a click on the link makes, or null when the link is an ordinary one. */
export function previewOfLink(
  { href, marks, label, caption }: ClickedLink,
  page: string,
): DocumentPreviewRequest | null {
  const officialDocument = Boolean(marks.documentUrl);
  const address = parseUrl(marks.documentUrl || href, page);
  if (!address) return null;
  const isPdf = address.pathname.toLowerCase().endsWith('.pdf');
  if (!officialDocument && !isPdf && !marks.pdfPreview) return null;
  return {
    url: address.href,
    sourceUrl: address.href,
    title: marks.documentTitle || marks.pdfTitle || label || caption || defaultTitle,
    badge: marks.documentBadge,
    description: marks.documentDescription,
    officialDocument,
  };
}

export function previewOfEvent(detail?: { url?: string; title?: string }): DocumentPreviewRequest | null {
  if (!detail?.url) return null;
  return { url: detail.url, title: detail.title || defaultTitle, officialDocument: false };
}

/** Others have written the links: only the web and what this page has made itself may open from one. */
export function opensFromLink(url: string, page: string): boolean {
  const address = parseUrl(url, page);
  if (address?.protocol === 'blob:') return address.origin === new URL(page).origin;
  return address !== null && ['http:', 'https:'].includes(address.protocol);
}
