import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { RequestError, send } from './send';

let answer: (request: IncomingMessage, reply: ServerResponse, body: string) => void;

const server = createServer(async (request, reply) => {
  const parts = await request.toArray();
  answer(request, reply, Buffer.concat(parts).toString());
});
let api = '';

beforeAll(async () => {
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  api = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => server.close());

const ask = (request: Partial<Parameters<typeof send>[0]> = {}) =>
  send({ method: 'get', url: `${api}/sections`, params: {}, timeout: 2000, ...request });

test('sends a record and reads one', async () => {
  answer = ({ method, url, headers }, reply, body) => {
    reply.end(JSON.stringify([method, url, headers['content-type'], headers['idempotency-key'], body]));
  };
  const written = await ask({
    method: 'delete',
    params: { search: 'Peña & co', page: 0, grade: undefined },
    headers: { 'Idempotency-Key': 'key-1' },
    data: { id: 3 },
  });
  const path = '/sections?search=Pe%C3%B1a+%26+co&page=0';
  expect(written.data).toEqual(['DELETE', path, 'application/json', 'key-1', '{"id":3}']);
  expect((await ask()).data).toEqual(['GET', '/sections', null, null, '']);

  const form = new FormData();
  form.set('reason', 'moved');
  const [, , type, , body] = (await ask({ method: 'post', data: form })).data as string[];
  expect(type).toContain('multipart/form-data; boundary=');
  expect(body).toContain('moved');
});

test.each<[string, number, string, object | undefined]>([
  ['a refusal, with its reason', 422, '{"message":"No."}', { status: 422, data: { message: 'No.' } }],
  ['a failure without a record', 502, '<h1>Bad gateway</h1>', { status: 502, data: null }],
  ['a log-in page of the network, which is no reply', 200, '<h1>Free Wi-Fi</h1>', undefined],
])('fails on %s', async (_what, status, body, response) => {
  answer = (_request, reply) => void reply.writeHead(status).end(body);
  for (const responseType of response ? (['json', 'blob'] as const) : (['json'] as const)) {
    const failure = await ask({ responseType }).catch((error) => error);
    expect(failure).toBeInstanceOf(RequestError);
    expect(failure.response).toEqual(response);
  }
});

test('gives up on a reply that stops half-way, and when its caller has left', async () => {
  answer = (_request, reply) => void reply.writeHead(200).write('{"data":');
  await expect(ask({ timeout: 50 })).rejects.toThrow(RequestError);
  const left = new AbortController();
  setTimeout(() => left.abort(), 50);
  await expect(ask({ signal: left.signal })).rejects.toThrow(RequestError);
  await expect(ask({ signal: left.signal })).rejects.toThrow(RequestError);
});
