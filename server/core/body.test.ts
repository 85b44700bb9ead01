/*
 * Sends forms with differently worded Content-Type headers through `readForm`, to show which
 * boundary it takes and that a body of thousands of fields is refused with 422 rather than parsed.
 */
import { expect, it } from 'vitest';
import { megabyte, readForm } from './body.ts';

const read = (type: string, body: string) =>
  readForm(
    new Request('http://school.test', { method: 'POST', headers: { 'Content-Type': type }, body }),
    megabyte,
  );
const part = '--b\r\nContent-Disposition: form-data; name="x"\r\n\r\n1\r\n';

it.each(['boundary=b', 'charset=utf-8; Boundary="b"; x=y', 'xboundary=other; boundary=b'])(
  'reads a form whose header says %s',
  async (said) => {
    expect(await read(`multipart/form-data; ${said}`, `${part}--b--\r\n`)).toEqual({ x: '1' });
  },
);

it.each([
  'multipart/form-data; boundary=b',
  'multipart/form-data; xboundary=other; boundary=b',
  'multipart/form-data; boundary="other", multipart/form-data; boundary=b',
  'multipart/form-data; boundary="\\b"',
  'application/x-www-form-urlencoded',
])('never reads thousands of fields, whatever the header says: %s', async (type) => {
  // 5,000 parts of 52 bytes stay far below the megabyte, so the refusal comes from the number or
  // the form, not from the size.
  const body = type.startsWith('multipart') ? `${part.repeat(5_000)}--b--\r\n` : 'x=1&'.repeat(5_000);
  await expect(read(type, body)).rejects.toMatchObject({ status: 422 });
});
