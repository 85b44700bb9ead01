/*
 * Checks which links and events ask for a preview, and which addresses a link may open. No click
 * is needed: a link is a plain object, and its address is resolved against one fixed page.
 */
import { expect, test } from 'vitest';
import { type ClickedLink, opensFromLink, previewOfEvent, previewOfLink } from './documentPreview';

/**
 * The folder and the query matter: `files/Order.PDF?v=2` must resolve under `/reports/`, while
 * `/order` starts at the root and nothing of `month` is kept.
 */
const page = 'https://school.example/reports/sf4?month=2026-10';

/**
 * Each row gives only the fields it is about, and the expected object only those that matter. The
 * last rows follow the order of titles: the document's title, the PDF's title, the label, then the
 * caption.
 */
const links: [string, Partial<ClickedLink>, object | null][] = [
  ['an ordinary link', { href: '/students' }, null],
  ['an address that cannot be read', { href: 'http://[', marks: { pdfPreview: 'true' } }, null],
  ['an empty preview mark', { href: '/order', marks: { pdfPreview: '' } }, null],
  [
    'a preview mark',
    { href: '/order', marks: { pdfPreview: 'true' } },
    { url: 'https://school.example/order' },
  ],
  [
    'a PDF in capitals with a query',
    { href: 'files/Order.PDF?v=2' },
    {
      url: 'https://school.example/reports/files/Order.PDF?v=2',
      title: 'PDF preview',
      officialDocument: false,
    },
  ],
  [
    'an official document behind an in-page anchor',
    {
      href: '#order-8',
      marks: { documentUrl: 'https://office.example/order-8', documentTitle: 'Order 8', pdfTitle: 'Other' },
    },
    {
      url: 'https://office.example/order-8',
      sourceUrl: 'https://office.example/order-8',
      title: 'Order 8',
      officialDocument: true,
    },
  ],
  [
    'a name for assistive technology',
    { href: 'a.pdf', label: 'Policy', caption: 'View' },
    { title: 'Policy' },
  ],
  ['a caption only', { href: 'a.pdf', label: null, caption: 'View' }, { title: 'View' }],
];

test.each(links)('%s', (_, link, expected) => {
  const request = previewOfLink({ href: '', marks: {}, ...link }, page);
  if (expected) expect(request).toMatchObject(expected);
  else expect(request).toBeNull();
});

test('an event names its document as it is, and needs an address', () => {
  const request = { url: 'a.pdf', title: 'PDF preview', officialDocument: false };
  // Unlike the address of a link, that of an event isn't resolved: `a.pdf` stays `a.pdf`.
  expect(previewOfEvent({ url: 'a.pdf' })).toEqual(request);
  expect(previewOfEvent({ title: 'Nothing' })).toBeNull();
});

// The scheme decides, not the ending: `javascript:alert(1)//a.pdf` is refused although it ends
// like a PDF. A blob must also have the origin of the page.
test.each([
  ['https://office.example/a.pdf', true],
  ['/a.pdf', true],
  ['blob:https://school.example/1f0c', true],
  ['blob:https://elsewhere.example/1f0c', false],
  ['javascript:alert(1)//a.pdf', false],
  ['data:text/html,<script>alert(1)</script>', false],
  ['file:///etc/a.pdf', false],
  ['http://[', false],
])('a link may open %s: %s', (url, expected) => expect(opensFromLink(url, page)).toBe(expected));
