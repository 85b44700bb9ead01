/*
 * Leads the client's `fetch` into a school server in the same process and signs in there. A test
 * sets `weather` on the returned line at any moment, and the next write meets it; GET requests
 * always get through. `close` shuts the server and takes the stubs away.
 */
import { vi } from 'vitest';
import { demoPassword, openTestSchool } from '../../../server/testSchool';
import { apiClient, setAuthToken } from './apiClient';

/** For tests: the client with the school server itself behind it, on a line that loses what is written. */
export async function openLineToSchool(identifier: string) {
  const school = openTestSchool();
  const line = { weather: 'fine' as 'fine' | 'request lost' | 'reply lost', db: school.server.db, close };
  const stored = new Map<string, string>();
  const localStorage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => void stored.set(key, text),
  };
  vi.stubGlobal('window', Object.assign(new EventTarget(), { localStorage }));
  vi.stubGlobal('fetch', async (address: URL, { keepalive: _outlives, ...request }: RequestInit) => {
    const weather = request.method === 'GET' ? 'fine' : line.weather;
    // A lost reply still changes the database, a lost request doesn't. The client gets the same
    // TypeError for both and can't tell them apart.
    const reply =
      weather === 'request lost' ? null : await school.server.fetch(new Request(address, request));
    if (!reply || weather === 'reply lost') throw new TypeError('Failed to fetch');
    return reply;
  });
  const { data } = await school.send('POST', '/auth/login', { identifier, password: demoPassword });
  setAuthToken(data.access_token);
  // Every page asks for it first.
  await apiClient.get('/context');

  function close(): void {
    school.server.close();
    vi.unstubAllGlobals();
  }
  return line;
}
