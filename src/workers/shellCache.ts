/** How the service worker treats a request of the page. */
export type Handling = 'page' | 'file' | 'leave';

const fileTypes = /\.(js|css|woff2?|png|jpe?g|svg|ico|txt|json)$/i;

export const cachePrefix = 'nimbra-tavrel-shell-';

/** What the client needs offline beside its own scripts, the two word lists of the games included. */
export const precachedPaths = [
  '/',
  '/favicon.png',
  '/tavrel-logo.png',
  '/tavrel-icon-192.png',
  '/scrabble/enable1.txt',
  '/scrabble/wordnet.json',
];

type Asked = { method: string; mode: string; url: string };

export function handlingOf(request: Asked, origin: string): Handling {
  const url = new URL(request.url);
  if (request.method !== 'GET' || url.origin !== origin || url.pathname.startsWith('/api/')) return 'leave';
  if (request.mode === 'navigate') return 'page';
  return fileTypes.test(url.pathname) ? 'file' : 'leave';
}

/** Only the client's own start page may be kept as such: not a download, nor another HTML file of the site. */
export function isStartPage(reply: Response, html: string): boolean {
  const type = reply.headers.get('content-type') ?? '';
  return reply.ok && !reply.redirected && type.includes('text/html') && /<div id="root">/.test(html);
}
