import { serve } from '@hono/node-server';

/** Serves a school on a free port of this machine, until it is closed. */
export function listen(
  fetch: Parameters<typeof serve>[0]['fetch'],
): Promise<{ address: string; close: () => void }> {
  return new Promise((resolve) => {
    const http = serve({ fetch, port: 0, hostname: '127.0.0.1' }, ({ port }) =>
      resolve({ address: `http://127.0.0.1:${port}`, close: () => http.close() }),
    );
  });
}
