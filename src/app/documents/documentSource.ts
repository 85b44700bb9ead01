import { opensFromLink } from './documentPreview';

/** Where the bytes of a document come from. */
export type DocumentSource =
  /** The school server has it, or gets it from the department or the publisher. */
  | { path: string; params?: { url: string }; timeout?: number }
  | { address: string }
  /** A page of the publisher, which is cited and never copied. */
  | 'citation'
  | 'refused';

/** Official orders are long scans, and the lines of schools are slow. */
const patience = 90_000;

const bareHost = (address: string) => new URL(address).hostname.replace(/^www\./, '');

export function sourceOf(
  url: string,
  isOfficial: boolean,
  { page, officialSite }: { page: string; officialSite: string },
): DocumentSource {
  if (!opensFromLink(url, page)) return 'refused';
  const address = new URL(url, page);
  const path = address.pathname.toLowerCase();
  const params = { url: address.href };
  if (isOfficial) {
    return path.endsWith('.pdf')
      ? { path: '/legal-documents/preview', params, timeout: patience }
      : 'citation';
  }
  const [, issuance] = /\/api\/v1\/issuances\/(\d+)\/pdf$/.exec(path) ?? [];
  if (issuance) return { path: `/issuances/${issuance}/pdf`, timeout: patience };
  if (bareHost(address.href) === bareHost(officialSite)) return { path: '/tavrel/pdf-preview', params };
  return { address: address.href };
}

/** What the bytes are by their own word; the reply may declare anything. */
export function kindOfBytes(bytes: ArrayBuffer): 'pdf' | 'html' | null {
  const start = new TextDecoder('latin1').decode(bytes.slice(0, 5));
  if (start === '%PDF-') return 'pdf';
  return /<!doctype\s+html\b|<(html|body)\b/i.test(new TextDecoder().decode(bytes)) ? 'html' : null;
}
