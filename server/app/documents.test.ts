/*
 * Asks the public preview route for documents by their address, without signing in, and checks
 * which addresses it accepts and that the legal page links to no PDF it would refuse.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { legalReferences } from '../../src/docs/public/legal/legalReferences.ts';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeAll(() => {
  school = openTestSchool();
});
afterAll(() => school.server.close());

/**
 * Encoding keeps a & or # in the document's address from ending the url parameter early.
 */
async function preview(url: string) {
  const path = `http://school.test/api/v1/legal-documents/preview?url=${encodeURIComponent(url)}`;
  return school.server.fetch(new Request(path));
}

// evilmorvad.example ends like the publisher's host but lacks the dot before it. The file: address
// has the right host and fails on its protocol.
it.each([
  ['https://morvad.example/orders/8.pdf', 200],
  ['https://www.morvad.example/orders/8.pdf', 200],
  ['https://morvad.example.evil.example/8.pdf', 422],
  ['https://evilmorvad.example/8.pdf', 422],
  ['http://127.0.0.1:4310/api/v1/health', 422],
  ['file://morvad.example/etc/passwd', 422],
  ['', 422],
])('answers a preview of %j with %i', async (url, status) => {
  const reply = await preview(url);
  expect(reply.status).toBe(status);
  if (status === 200) expect((await reply.text()).slice(0, 5)).toBe('%PDF-');
});

it('shows every PDF to which the legal page leads', async () => {
  const pdfs = legalReferences.filter(([, url]) => url.endsWith('.pdf'));
  const replies = await Promise.all(pdfs.map(([, url]) => preview(url)));
  expect(replies.map(({ status }) => status)).toEqual(pdfs.map(() => 200));
});
