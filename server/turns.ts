type Connection = { incoming: { socket: { destroyed: boolean } } };
type Answer = (request: Request, connection: object) => Response | Promise<Response>;
type Waiting = { start: () => void; isGone: () => boolean };

/** What somebody has pressed, what pages read, and what has time. */
type Line = 'pressed' | 'read' | 'later';

const isRead = ({ method }: Request) => method === 'GET' || method === 'HEAD';

function lineOf(request: Request): Line {
  if (request.headers.has('X-Nimbra-Later')) return 'later';
  const { pathname } = new URL(request.url);
  if (pathname.startsWith('/api/v1/games/')) return 'read';
  // The client's own files cost little, and nobody can press anything before they are there.
  return isRead(request) && pathname.startsWith('/api/') ? 'read' : 'pressed';
}

/**
 * Begins one answer after another, however many requests arrive together. In between, the event loop lets new connections
 * in, and notices who has given up.
 */
export function inTurns(answer: Answer) {
  const lines: Record<Line, Waiting[]> = { pressed: [], read: [], later: [] };
  let turn = 0;
  let isBusy = false;

  function next(): void {
    turn += 1;
    // Whoever presses without a pause must not keep the others out.
    const first = turn % 9 === 0 ? lines.later : turn % 4 === 0 ? lines.read : lines.pressed;
    for (const line of [first, ...Object.values(lines)]) {
      while (line[0]?.isGone()) line.shift();
      const waiting = line.shift();
      if (!waiting) continue;
      waiting.start();
      setImmediate(next);
      return;
    }
    isBusy = false;
  }

  function turnOf(request: Request, isGone = () => false): Promise<void> {
    const line = lines[lineOf(request)];
    if (!isBusy) setImmediate(next);
    isBusy = true;
    return new Promise((start) => line.push({ start, isGone }));
  }

  return async (request: Request, connection: Connection): Promise<Response> => {
    // A write begins when its body is here, and is done for those who have left, too: they may have lost only the answer.
    if (!isRead(request)) return answer(request, { ...connection, ownTurn: () => turnOf(request) });
    await turnOf(request, () => connection.incoming.socket.destroyed);
    return answer(request, connection);
  };
}
