/// <reference lib="webworker" />
import { openFromNotification, readPushPayload, showPushNotification } from './notifications';
import {
  cachePrefix,
  filesNamedIn,
  handlingOf,
  isFile,
  isSchoolAway,
  isStartPage,
  pictures,
  wordsPrefix,
} from './shellCache';

declare const self: ServiceWorkerGlobalScope;
/** The build writes in what it has made: the name of the release, and the client's scripts, styles and fonts. */
declare const __SHELL_RELEASE__: string;
declare const __CLIENT_FILES__: string[];
declare const __WORDS_RELEASE__: string;
declare const __WORD_LISTS__: string[];

const shellCache = `${cachePrefix}${__SHELL_RELEASE__}`;
const wordsCache = `${wordsPrefix}${__WORDS_RELEASE__}`;
const cacheOf = (path: string) => (__WORD_LISTS__.includes(path) ? wordsCache : shellCache);

const notificationDefaults = {
  title: 'Nimbra School Records',
  body: 'A class-record or application update is available.',
  icon: '/tavrel-icon-192.png',
  badge: '/favicon.png',
  tag: 'nimbra-tavrel',
  url: '/class-record',
};

/** Goes on where an earlier try had stopped. */
async function store(path: string): Promise<void> {
  const cache = await caches.open(cacheOf(path));
  if (await cache.match(path)) return;
  // The build puts a digest into these names: what an earlier release has stored under them is the same.
  const isAsset = path.startsWith('/assets/');
  const known = isAsset ? await caches.match(path) : undefined;
  const isUsable = known && isFile(known);
  const reply = isUsable ? known : await fetch(path, { cache: isAsset ? 'default' : 'no-cache' });
  if (!isFile(reply)) throw new Error(`${path} is not here.`);
  await cache.put(path, reply);
}

/** Few files at a time: the page that is open has the first claim to the line. */
async function storeAll(paths: string[]): Promise<void> {
  const left = [...paths];
  const next = async (): Promise<void> => {
    const path = left.shift();
    if (path) await store(path).then(next);
  };
  await Promise.all([next(), next(), next()]);
}

/** The start page comes last and is never replaced: it stands here with all that it needs, or not at all. */
async function storeClient(): Promise<void> {
  await storeAll([...__CLIENT_FILES__, ...pictures]);
  const page = await fetch('/', { cache: 'no-cache' });
  if (!isStartPage(page, await page.clone().text(), __CLIENT_FILES__)) {
    throw new Error('The start page is not that of this release.');
  }
  await (await caches.open(shellCache)).put('/', page);
}

const patience = 3_000;

/** After a release the page names files that aren't on the device yet: it is shown once they have come. */
async function withItsFiles(reply: Response): Promise<Response> {
  if (isSchoolAway(reply)) throw new Error('The school server is away.');
  const isHtml = reply.headers.get('content-type')?.includes('text/html');
  const files = isHtml && reply.ok ? filesNamedIn(await reply.clone().text()) : [];
  const opened = await Promise.all(files.map((path) => openFile(new Request(path))));
  if (!opened.every(isFile)) throw new Error('The release is not complete.');
  return reply;
}

/** The page from the server, or the stored one when that doesn't come soon. */
async function openPage(request: Request): Promise<Response> {
  const reply = fetch(request);
  const tooLate = new Promise<null>((resolve) => {
    setTimeout(resolve, patience, null);
  });
  const inTime = await Promise.race([reply.then(withItsFiles), tooLate]).catch(() => null);
  return inTime ?? (await caches.match('/', { cacheName: shellCache })) ?? reply;
}

async function openFile(request: Request): Promise<Response> {
  const cacheName = cacheOf(new URL(request.url).pathname);
  const stored = await caches.match(request, { cacheName });
  if (stored) return stored;
  const reply = await fetch(request);
  if (isFile(reply)) await keep(cacheName, request, reply.clone());
  return reply;
}

/** A full cache must not keep the user from the file that has just arrived. */
async function keep(cacheName: string, request: Request, reply: Response): Promise<void> {
  try {
    await (await caches.open(cacheName)).put(request, reply);
  } catch {
    // The page works without the copy.
  }
}

self.addEventListener('install', (event) => {
  event.waitUntil(storeClient().then(() => self.skipWaiting()));
});

self.addEventListener('activate', (event) => {
  const isOlder = (name: string) =>
    (name.startsWith(cachePrefix) && name !== shellCache) ||
    (name.startsWith(wordsPrefix) && name !== wordsCache);
  const removeOlder = caches
    .keys()
    .then((names) => Promise.all(names.filter(isOlder).map((name) => caches.delete(name))));
  event.waitUntil(removeOlder.then(() => self.clients.claim()));
});

self.addEventListener('fetch', (event) => {
  const handling = handlingOf(event.request, self.location.origin);
  if (handling === 'page') event.respondWith(openPage(event.request));
  if (handling === 'file') event.respondWith(openFile(event.request));
});

self.addEventListener('message', (event) => {
  // The client asks for them when all else is done; without them only the word games have to wait.
  if (event.data === 'store word lists') event.waitUntil(storeAll(__WORD_LISTS__).catch(() => undefined));
});

self.addEventListener('push', (event) => {
  event.waitUntil(showPushNotification(readPushPayload(event.data), notificationDefaults));
});

self.addEventListener('notificationclick', (event) => {
  event.waitUntil(openFromNotification(event.notification, notificationDefaults.url));
});
