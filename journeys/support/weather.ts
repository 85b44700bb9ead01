import type { BrowserContext, Route } from 'playwright';
import { expect } from 'vitest';

/** What can become of a request on the way to the school and back. */
const events = {
  fine: (route: Route) => route.continue(),
  /** Answered, but only after the user has gone on. */
  late: async (route: Route) => {
    await new Promise((resolve) => setTimeout(resolve, 2_500));
    await route.continue();
  },
  /** The server has done it; the reply never arrives. */
  lost: async (route: Route) => {
    await route.fetch();
    await route.abort('connectionreset');
  },
  /** No signal: it never leaves the phone. */
  silent: (route: Route) => route.abort('internetdisconnected'),
  failing: (route: Route) =>
    route.fulfill({
      status: 500,
      headers: { 'X-Nimbra-School': 'The school server itself answers.' },
      json: { message: 'The server could not complete this request.' },
    }),
  /** A network's own log-in page, or a hosting page during a release. */
  foreign: (route: Route) =>
    route.fulfill({ status: 200, contentType: 'text/html', body: '<h1>Welcome to Free Wi-Fi</h1>' }),
  /** The same for apps: it looks like an answer of the school. */
  portal: (route: Route) => route.fulfill({ json: { message: 'Welcome to Free Wi-Fi' } }),
};

export type WeatherEvent = keyof typeof events;

const storm: WeatherEvent[] = ['silent', 'lost', 'failing', 'fine', 'late', 'foreign', 'portal', 'fine'];

/**
 * Bad weather for everything that a device writes, in an order that is the same each time; `reads` takes in what it
 * reads. `met` is what the device has met so far; `clear` ends it, and answers that.
 */
export async function badWeather(
  device: BrowserContext,
  { order = storm, reads = false }: { order?: WeatherEvent[]; reads?: boolean } = {},
) {
  const met: WeatherEvent[] = [];
  const isServer = (url: URL) => url.pathname.startsWith('/api/');
  const handle = async (route: Route) => {
    const writes = route.request().method() !== 'GET';
    if (!writes && !reads) return route.continue();
    const event = order[met.length % order.length] ?? 'fine';
    met.push(event);
    // A page that was closed meanwhile no longer waits for its request.
    await events[event](route).catch(() => undefined);
  };
  await device.route(isServer, handle);
  return {
    met,
    async clear(): Promise<WeatherEvent[]> {
      await device.unroute(isServer, handle);
      return met;
    },
  };
}

/** What is sent still arrives, but nothing comes back, until it is mended. */
export async function cutLine(device: BrowserContext) {
  let reads = 0;
  const isServer = (url: URL) => url.pathname.startsWith('/api/');
  const handle = async (route: Route) => {
    const isRead = route.request().method() === 'GET';
    await events[isRead ? 'silent' : 'lost'](route).catch(() => undefined);
    if (isRead) reads += 1;
  };
  await device.route(isServer, handle);
  return {
    /** Waits until the page has asked in vain. */
    isTried: () => expect.poll(() => reads).toBeGreaterThan(0),
    mend: () => device.unroute(isServer, handle),
  };
}
