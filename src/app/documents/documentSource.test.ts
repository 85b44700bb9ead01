/*
 * Checks from where a document is fetched, and what its bytes are taken for.
 */
import { expect, test } from 'vitest';
import { kindOfBytes, sourceOf } from './documentSource';

const settings = { page: 'https://school.example/legal', officialSite: 'https://office.example' };

test.each<[string, boolean, object | string]>([
  ['https://nist.example/a.PDF', true, { path: '/legal-documents/preview', timeout: 90_000 }],
  ['https://nist.example/standard', true, 'citation'],
  ['https://elsewhere.example/API/v1/issuances/12/pdf', false, { path: '/issuances/12/pdf' }],
  ['/api/v1/issuances/12/pdf', false, { path: '/issuances/12/pdf' }],
  ['/api/v1/issuances/12a/pdf', false, { address: 'https://school.example/api/v1/issuances/12a/pdf' }],
  ['https://www.office.example/order', false, { path: '/tavrel/pdf-preview' }],
  ['https://office.example/a.pdf', false, { params: { url: 'https://office.example/a.pdf' } }],
  ['https://office.example.evil.example/a.pdf', false, { address: expect.any(String) }],
  ['javascript:alert(1)//a.pdf', true, 'refused'],
])('%s (official: %s) comes from %j', (url, isOfficial, expected) => {
  const source = sourceOf(url, isOfficial, settings);
  if (typeof expected === 'string') expect(source).toBe(expected);
  else expect(source).toMatchObject(expected);
});

// A PDF must start at the very first byte, so one space before it is enough for null.
// `<bodyguard>` fails because the tag's name has to end after `body`.
test.each([
  ['%PDF-1.7 <html>', 'pdf'],
  [' %PDF-1.7', null],
  ['\n<!DOCTYPE\nHTML><p>', 'html'],
  ['<Body class="a">', 'html'],
  ['<bodyguard>', null],
  ['', null],
])('%j is %s', (text, kind) => {
  expect(kindOfBytes(new TextEncoder().encode(text).buffer)).toBe(kind);
});
