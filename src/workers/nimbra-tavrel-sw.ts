/// <reference lib="webworker" />
import { openFromNotification, readPushPayload, showPushNotification } from './notifications';
import { cachePrefix, handlingOf, isStartPage, precachedPaths } from './shellCache';

declare const self: ServiceWorkerGlobalScope;
/** The build writes in what it has made: the name of the release, and the client's scripts, styles and fonts. */
declare const __SHELL_RELEASE__: string;
declare const __CLIENT_FILES__: string[];

const cacheName = `${cachePrefix}${__SHELL_RELEASE__}`;

const notificationDefaults = {
  title: 'Nimbra School Records',
  body: 'A class-record or application update is available.',
  icon: '/tavrel-icon-192.png',
  badge: '/favicon.png',
  tag: 'nimbra-tavrel',
  url: '/class-record',
};

async function openPage(request: Request): Promise<Response> {
  try {
    const reply = await fetch(request);
    const isHtml = reply.headers.get('content-type')?.includes('text/html');
    if (isHtml && isStartPage(reply, await reply.clone().text())) await keep('/', reply.clone());
    return reply;
  } catch (failure) {
    const startPage = await caches.match('/', { cacheName });
    if (startPage) return startPage;
    throw failure;
  }
}

async function openFile(request: Request): Promise<Response> {
  const stored = await caches.match(request, { cacheName });
  if (stored) return stored;
  const reply = await fetch(request);
  if (reply.ok) await keep(request, reply.clone());
  return reply;
}

/** A full cache must not keep the user from the page that has just arrived. */
async function keep(request: RequestInfo, reply: Response): Promise<void> {
  try {
    await (await caches.open(cacheName)).put(request, reply);
  } catch {
    // The page works without the copy.
  }
}

self.addEventListener('install', (event) => {
  event.waitUntil(
    caches
      .open(cacheName)
      .then((cache) => cache.addAll([...precachedPaths, ...__CLIENT_FILES__]))
      .then(() => self.skipWaiting()),
  );
});

self.addEventListener('activate', (event) => {
  const removeOlder = caches
    .keys()
    .then((names) => names.filter((name) => name.startsWith(cachePrefix) && name !== cacheName))
    .then((names) => Promise.all(names.map((name) => caches.delete(name))));
  event.waitUntil(removeOlder.then(() => self.clients.claim()));
});

self.addEventListener('fetch', (event) => {
  const handling = handlingOf(event.request, self.location.origin);
  if (handling === 'page') event.respondWith(openPage(event.request));
  if (handling === 'file') event.respondWith(openFile(event.request));
});

self.addEventListener('push', (event) => {
  event.waitUntil(showPushNotification(readPushPayload(event.data), notificationDefaults));
});

self.addEventListener('notificationclick', (event) => {
  event.waitUntil(openFromNotification(event.notification, notificationDefaults.url));
});
