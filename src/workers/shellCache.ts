/** How the service worker treats a request of the page. */
export type Handling = 'page' | 'file' | 'leave';

/** What the server itself has at an address, such as the app to download: no page of the client may stand in for it. */
const ownOfServer = /^\/download\/|\.\w+$/;

const fileTypes = /\.(js|css|woff2?|png|jpe?g|svg|ico|txt|json|gz)$/i;

export const cachePrefix = 'nimbra-tavrel-shell-';

/** Outlives a release: the word lists of the games are larger than the client, and seldom change. */
export const wordsPrefix = 'nimbra-tavrel-words-';

/** What the client shows and prints offline beside its own scripts and styles; the font draws the board games' pieces. */
export const pictures = [
  '/fonts/board-pieces.woff2',
  '/favicon.png',
  '/tavrel-logo.png',
  '/tavrel-icon-192.png',
  '/division-seal.jpg',
  '/school-seal.png',
];

type Asked = { method: string; mode: string; url: string };

export function handlingOf(request: Asked, origin: string): Handling {
  const url = new URL(request.url);
  if (request.method !== 'GET' || url.origin !== origin || url.pathname.startsWith('/api/')) return 'leave';
  if (request.mode === 'navigate') return ownOfServer.test(url.pathname) ? 'leave' : 'page';
  return fileTypes.test(url.pathname) ? 'file' : 'leave';
}

const typeOf = (reply: Response) => reply.headers.get('content-type') ?? '';

/** A hotspot or a host may answer any address with a page of its own. */
export function isFile(reply: Response): boolean {
  return reply.ok && !reply.redirected && !typeOf(reply).includes('text/html');
}

/** So answers a web server in front of the school's while that one is away. */
export const isSchoolAway = ({ status }: Response) => [502, 503, 504].includes(status);

/** The scripts and styles without which a start page stays white. */
export function filesNamedIn(html: string): string[] {
  return [...html.matchAll(/(?:src|href)="(\/assets\/[^"]+)"/g)].map(([, path]) => path ?? '');
}

/** Whether this is the client's start page, and of the very release whose `files` are stored. */
export function isStartPage(reply: Response, html: string, files: string[]): boolean {
  const named = filesNamedIn(html);
  const isPage = reply.ok && !reply.redirected && typeOf(reply).includes('text/html');
  return isPage && named.length > 0 && named.every((path) => files.includes(path));
}
