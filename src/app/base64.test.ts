/*
 * Compares the encoding of 100,000 bytes, which takes four slices, with Node's Buffer, then
 * decodes it again.
 */
import { expect, test } from 'vitest';
import { base64ToBytes, bytesToBase64 } from './base64';

test('turns a large photo into base64 and back', () => {
  const bytes = new Uint8Array(100_000).map((_, index) => index % 251);
  expect(bytesToBase64(bytes)).toBe(Buffer.from(bytes).toString('base64'));
  expect(base64ToBytes(bytesToBase64(bytes))).toEqual(bytes);
});
