import { expect, test } from 'vitest';
import { handlingOf, isStartPage } from './shellCache';

const origin = 'https://school.example';

test.each([
  ['GET', 'navigate', '/attendance', 'page'],
  ['GET', 'navigate', '/api/v1/releases/current', 'leave'],
  ['POST', 'navigate', '/attendance', 'leave'],
  ['GET', 'cors', '/assets/index-1a2b.JS', 'file'],
  ['GET', 'no-cors', '/scrabble/enable1.txt?v=2', 'file'],
  ['GET', 'no-cors', '/downloads/nimbra.apk', 'leave'],
  ['GET', 'no-cors', 'https://elsewhere.example/x.js', 'leave'],
])('%s %s %s: %s', (method, mode, path, handling) => {
  expect(handlingOf({ method, mode, url: new URL(path, origin).href }, origin)).toBe(handling);
});

const startPage = '<html><body><div id="root"></div></body></html>';

test.each([
  ['the client', 200, 'text/html; charset=utf-8', startPage, true],
  ['a failing server', 503, 'text/html', startPage, false],
  ['the download page', 200, 'text/html', '<html><a href="/nimbra.apk">Download</a></html>', false],
  ['a document', 200, 'application/pdf', '%PDF <div id="root">', false],
])('keeps only the client as start page: %s', (_what, status, type, body, kept) => {
  const reply = new Response(body, { status, headers: { 'content-type': type } });
  expect(isStartPage(reply, body)).toBe(kept);
});
