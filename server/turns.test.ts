/*
 * Checks how `inTurns` shares out turns: the order between its lines, one write at a time on a
 * real school server, and what happens to requests whose sender has left. The first and last test
 * use a small answer function that notes what it was given, so the order can be compared directly.
 */
import { setImmediate } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { demoPassword, openTestSchool } from './testSchool.ts';
import { inTurns } from './turns.ts';

const here = { incoming: { socket: { destroyed: false } } };
const later = { 'X-Nimbra-Later': '1' };

it('answers first what was pressed, and nobody waits for ever', async () => {
  const order: string[] = [];
  const fetch = inTurns(async (request, connection) => {
    // Only writes bring `ownTurn`; a read has had its turn before it gets here. Either way, the
    // push below happens in the order of turns.
    if ('ownTurn' in connection) await (connection.ownTurn as () => Promise<void>)();
    order.push(new URL(request.url).pathname.replace('/api/v1', ''));
    return new Response();
  });
  const send = (times: number, method: string, path: string, headers = {}) =>
    Array.from({ length: times }, () =>
      fetch(new Request(`http://school.test${path}`, { method, headers }), here),
    );
  await Promise.all([
    ...send(2, 'GET', '/api/v1/download', later),
    ...send(1, 'POST', '/api/v1/games/chess/1/actions'),
    ...send(3, 'GET', '/api/v1/page'),
    ...send(1, 'GET', '/assets/index.js'),
    ...send(7, 'PUT', '/api/v1/mark'),
  ]);
  // Turns 4, 8 and 12 go to reads and turn 9 to what can wait. The game action is a POST but
  // stands in the read line, so it comes fourth. By turn 13 nothing pressed is left, and the last
  // page and download follow.
  expect(order.join(' ')).toBe(
    '/assets/index.js /mark /mark /games/chess/1/actions /mark /mark /mark /page /download /mark /mark /page /page /download',
  );
});

it('does the work of one write at a time, though the bodies of many are here', async () => {
  const school = openTestSchool();
  const { data } = await school.send('POST', '/auth/login', {
    identifier: 'registrar',
    password: demoPassword,
  });
  let turn = 0;
  const fetch = inTurns(school.server.fetch);
  const socket: { destroyed: boolean; remoteAddress?: string } = {
    destroyed: false,
    remoteAddress: '203.0.113.5',
  };
  // All five requests are under way before the address is cleared below, and none has had its turn
  // yet. Each one notes the value of `turn` when its reply arrives.
  const written = Array.from({ length: 5 }, async (_, at) => {
    const request = new Request('http://school.test/api/v1/tavrel/rooms', {
      method: 'POST',
      headers: { Authorization: `Bearer ${data.access_token}` },
      body: JSON.stringify({ room_name: `Room 9-${at}` }),
    });
    expect((await fetch(request, { incoming: { socket } })).status).toBe(200);
    return turn;
  });
  // As when the phone gives up: where it was is on record all the same.
  socket.remoteAddress = undefined;
  for (; turn < 20; turn += 1) await setImmediate();
  // Five different values mean that no two writes were finished in the same round of the event
  // loop.
  expect(new Set(await Promise.all(written)).size).toBe(5);
  const from = "SELECT 1 FROM audit_events WHERE ip_address = '203.0.113.5'";
  expect(school.server.db.all(from)).toHaveLength(5);
  school.server.close();
});

it('answers no read of who has gone, but does what they have sent', async () => {
  const answered: string[] = [];
  const fetch = inTurns(({ method }) => {
    answered.push(method);
    return new Response();
  });
  const gone = { incoming: { socket: { destroyed: true } } };
  // The GET is dropped and its promise never settles, so awaiting it would hang the test.
  for (const method of ['GET', 'POST'])
    void fetch(new Request('http://school.test/api/v1/page', { method }), gone);
  // Stands behind the dropped GET in the same line, so its answer shows that the GET has been
  // passed over.
  await fetch(new Request('http://school.test/api/v1/page', { method: 'HEAD' }), here);
  expect(answered).toEqual(['POST', 'HEAD']);
});
