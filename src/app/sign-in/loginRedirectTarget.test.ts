/*
 * Pins down where a user may be sent after signing in: a path on this site is kept with its query
 * and hash, and whatever could lead to another origin becomes the start page.
 */
import { expect, test } from 'vitest';
import { loginRedirectTarget } from './loginRedirectTarget';

/**
 * Encoding keeps "#", tabs and line breaks within the parameter.
 */
const query = (from: string) => `?from=${encodeURIComponent(from)}`;

test.each([
  ['/attendance?day=1#top', '/attendance?day=1#top'],
  ['/', '/'],
  ['/%2F%2Fevil.example', '/%2F%2Fevil.example'],
  ['/search?next=//evil.example', '/search?next=//evil.example'],
  ['', '/'],
  ['attendance', '/'],
  ['//evil.example/a', '/'],
  ['/\\evil.example', '/'],
  ['/\t/evil.example', '/'],
  ['/\n\\evil.example', '/'],
  ['/.//evil.example', '/'],
  ['/a/..//evil.example', '/'],
  ['//', '/'],
  ['/\\[', '/'],
  ['https://evil.example/', '/'],
  ['https://records.example/attendance', '/'],
  ['javascript:alert(1)', '/'],
])('%j leads to %s', (from, target) => {
  expect(loginRedirectTarget(from, '')).toBe(target);
  expect(loginRedirectTarget(undefined, query(from))).toBe(target);
});

test('the page that sent the user here goes before the address, even when it is refused', () => {
  expect(loginRedirectTarget('/a', query('/b'))).toBe('/a');
  // A refused text does not fall back to the address; a value that is empty or no text does.
  expect(loginRedirectTarget('//evil.example', query('/b'))).toBe('/');
  expect(loginRedirectTarget({ pathname: '/a' }, query('/b'))).toBe('/b');
  expect(loginRedirectTarget('', query('/b'))).toBe('/b');
});
