import { serve } from '@hono/node-server';
import { inTurns } from '../server/turns.ts';

/** Serves a school on a free port of this machine, until it is closed. */
export function listen(
  answer: Parameters<typeof inTurns>[0],
): Promise<{ address: string; close: () => void }> {
  return new Promise((resolve) => {
    const http = serve({ fetch: inTurns(answer), port: 0, hostname: '127.0.0.1' }, ({ port }) =>
      resolve({ address: `http://127.0.0.1:${port}`, close: () => http.close() }),
    );
  });
}
