/*
 * Turns the address of a document into the bytes of a PDF, or into `pdf: null` for a page that is
 * only cited. `sourceOf` sorts the address before anything is requested; only a path or an address
 * is then fetched, and `kindOfBytes` judges what came by its content.
 */
import { buildConfig } from '@/app/config/config';
import { apiClient } from '@/app/http/apiClient';
import { ShownError } from '@/app/http/reply';
import { RequestError } from '@/app/http/send';
import { type DocumentSource, kindOfBytes, sourceOf } from './documentSource';

/** A PDF with its bytes, or a page that the viewer only cites. */
type LoadedDocument = { pdf: ArrayBuffer } | { pdf: null };

async function bytesFrom(source: Exclude<DocumentSource, string>, signal: AbortSignal): Promise<ArrayBuffer> {
  if ('path' in source) {
    const { path, ...options } = source;
    return (await apiClient.get<ArrayBuffer>(path, { ...options, responseType: 'raw', signal })).data;
  }
  try {
    // `fetch` also resolves for a status such as 404, so the body of an error page gets as far as
    // the check of its bytes.
    return await (await fetch(source.address, { signal })).arrayBuffer();
  } catch {
    throw new RequestError('The document could not be reached.');
  }
}

export async function loadDocument(
  url: string,
  isOfficial: boolean,
  signal: AbortSignal,
): Promise<LoadedDocument> {
  const { officialSite } = buildConfig;
  const source = sourceOf(url, isOfficial, { page: window.location.href, officialSite });
  if (source === 'refused') {
    throw new ShownError('This link does not lead to a document that can be opened here.');
  }
  if (source === 'citation') return { pdf: null };
  const bytes = await bytesFrom(source, signal);
  const kind = kindOfBytes(bytes);
  if (kind === 'pdf') return { pdf: bytes };
  // An official address gets here only if its path ends in `.pdf`. If a web page comes back all
  // the same, it is cited instead of failing.
  if (!isOfficial) throw new ShownError('The document source did not return a valid PDF.');
  if (kind === 'html') return { pdf: null };
  throw new ShownError('The official source did not return a supported document.');
}
