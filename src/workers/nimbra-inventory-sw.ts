/// <reference lib="webworker" />
import { openFromNotification, readPushPayload, showPushNotification } from './notifications';

declare const self: ServiceWorkerGlobalScope;

/**
 * Taken field by field: a push that leaves a field out, or sends it empty, gets the one here.
 * `url` serves a second time, for a tapped notification that carries no address.
 */
const notificationDefaults = {
  title: 'Nimbra Inventory',
  body: 'An inventory workflow was updated.',
  icon: '/nimbra-mark.png',
  badge: '/favicon.png',
  tag: 'nimbra-inventory',
  url: '/notifications',
};

self.addEventListener('push', (event) => {
  event.waitUntil(showPushNotification(readPushPayload(event.data), notificationDefaults));
});

self.addEventListener('notificationclick', (event) => {
  event.waitUntil(openFromNotification(event.notification, notificationDefaults.url));
});
