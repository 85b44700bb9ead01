import { type PublicRoutes, Reply, type Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { invalid } from '../core/errors.ts';
import type { PublicCall } from '../core/request.ts';
import { officialSite } from '../directory/legalReferences.ts';
import { textPdf } from './samplePdf.ts';

/** Guests read the legal pages too. */
export const publicDocumentRoutes: PublicRoutes = {
  'GET /legal-documents/preview': officialDocument,
};

export const documentRoutes: Routes = {
  'GET /tavrel/pdf-preview': everyone(officialDocument),
};

const sample = textPdf([
  [
    'Sample copy of an official document',
    'This school server keeps sample copies in place of official documents.',
    'Read the text in force at the publisher: choose "Open official source".',
  ],
  ['Second page', 'Official orders have several pages, so this copy has two.'],
]);
const sampleCopy = new Reply(sample, 200, { 'Content-Type': 'application/pdf' });

/** The department, the privacy commission and the bodies whose standards the school follows, with their subdomains. */
const publishers = [
  new URL(officialSite).hostname.replace(/^www\./, ''),
  'privacy.gov.ph',
  'iso.org',
  'nist.gov',
  'w3.org',
];

/** The address only says which document is meant. Nothing is fetched from it. */
function officialDocument({ query }: PublicCall): Reply {
  const address = URL.canParse(query.url ?? '') ? new URL(query.url ?? '') : null;
  const isKnown =
    address !== null &&
    /^https?:$/.test(address.protocol) &&
    publishers.some((host) => address.hostname === host || address.hostname.endsWith(`.${host}`));
  if (!isKnown) throw invalid({ url: ['Only documents of official publishers can be shown here.'] });
  return sampleCopy;
}
