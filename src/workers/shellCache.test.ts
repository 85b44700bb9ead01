/*
 * Pins down in two tables which requests the worker answers itself and which reply may be stored
 * as the start page. The functions under test take plain values, so no worker or cache has to be
 * set up.
 */
import { expect, test } from 'vitest';
import { handlingOf, isFile, isStartPage } from './shellCache';

const origin = 'https://school.example';

test.each([
  ['GET', 'navigate', '/attendance', 'page'],
  ['GET', 'navigate', '/api/v1/releases/current', 'leave'],
  ['GET', 'navigate', '/downloads/nimbra.apk', 'leave'],
  ['GET', 'navigate', '/download/', 'leave'],
  ['POST', 'navigate', '/attendance', 'leave'],
  ['GET', 'cors', '/assets/index-1a2b.JS', 'file'],
  ['GET', 'no-cors', '/scrabble/enable1.txt.gz', 'file'],
  ['GET', 'no-cors', '/downloads/nimbra.apk', 'leave'],
  ['GET', 'no-cors', 'https://elsewhere.example/x.js', 'leave'],
])('%s %s %s: %s', (method, mode, path, handling) => {
  expect(handlingOf({ method, mode, url: new URL(path, origin).href }, origin)).toBe(handling);
});

const startPage = '<html><script src="/assets/index-a1.js"></script><div id="root"></div></html>';
const files = ['/assets/index-a1.js', '/assets/Page-b2.js'];

// The next release's page names `/assets/index-c3.js`, which `files` lacks. The sign-in page names
// no asset at all, and an empty list must not pass for a complete one.
test.each([
  ['the client', 200, 'text/html; charset=utf-8', startPage, true],
  ['the client of the next release', 200, 'text/html', startPage.replace('a1', 'c3'), false],
  ['a failing server', 503, 'text/html', startPage, false],
  ["a hotspot's sign-in page", 200, 'text/html', '<html><a href="/sign-in">Free Wi-Fi</a></html>', false],
])('keeps only its own client as start page: %s', (_what, status, type, body, kept) => {
  const reply = new Response(body, { status, headers: { 'content-type': type } });
  expect(isStartPage(reply, body, files)).toBe(kept);
  // Even the right start page is no file, because its type is HTML.
  expect(isFile(reply)).toBe(false);
});
