/// <reference lib="webworker" />
declare const self: ServiceWorkerGlobalScope;

export type PushPayload = {
  title?: string;
  body?: string;
  icon?: string;
  badge?: string;
  tag?: string;
  url?: string;
};

export function readPushPayload(data: PushMessageData | null): PushPayload {
  if (!data) return {};
  try {
    const payload: unknown = data.json();
    return payload && typeof payload === 'object' ? payload : { body: data.text() };
  } catch {
    return { body: data.text() };
  }
}

export function showPushNotification(payload: PushPayload, defaults: Required<PushPayload>): Promise<void> {
  const options: NotificationOptions & { vibrate: number[] } = {
    body: payload.body || defaults.body,
    icon: payload.icon || defaults.icon,
    badge: payload.badge || defaults.badge,
    tag: payload.tag || defaults.tag,
    data: { url: payload.url || defaults.url },
    vibrate: [120, 60, 120],
  };
  return self.registration.showNotification(payload.title || defaults.title, options);
}

/** Brings an open page of the client to the address, or opens one. */
export async function openFromNotification(notification: Notification, defaultUrl: string): Promise<void> {
  notification.close();
  const origin = self.location.origin;
  const address = new URL(notification.data?.url || defaultUrl, origin).href;
  // Only these can be led elsewhere: one that was loaded past the worker, as by a hard reload, refuses.
  const pages = await self.clients.matchAll({ type: 'window' });
  const open = pages.find((page) => new URL(page.url).origin === origin);
  if (open) {
    await open.focus();
    await open.navigate(address);
  } else {
    await self.clients.openWindow(address);
  }
}
