import { afterAll, beforeAll, expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeAll(() => {
  school = openTestSchool();
});
afterAll(() => school.server.close());

it.each([
  ['https://morvad.example/orders/8.pdf', 200],
  ['https://www.morvad.example/orders/8.pdf', 200],
  ['https://morvad.example.evil.example/8.pdf', 422],
  ['https://evilmorvad.example/8.pdf', 422],
  ['http://127.0.0.1:4310/api/v1/health', 422],
  ['file://morvad.example/etc/passwd', 422],
  ['', 422],
])('answers a preview of %j with %i', async (url, status) => {
  const path = `http://school.test/api/v1/legal-documents/preview?url=${encodeURIComponent(url)}`;
  const reply = await school.server.fetch(new Request(path));
  expect(reply.status).toBe(status);
  if (status === 200) expect((await reply.text()).slice(0, 5)).toBe('%PDF-');
});
