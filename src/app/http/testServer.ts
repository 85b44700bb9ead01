import { apiClient } from './apiClient';
import { emptyRequestCache } from './requestCache';
import { type ReadyRequest, type Reply, RequestError } from './send';

/** A request as a test sees it: the path and parameters apart, the body as the text that goes over the wire. */
export type SentRequest = Omit<ReadyRequest, 'data' | 'headers'> & { headers: Headers; data?: string };

type Answer = Partial<Reply> | 'unreachable' | undefined;

/** For tests: answers the client's requests in place of a server, and keeps what was sent, newest last. */
export function startTestServer(
  answer: (request: SentRequest) => Answer | Promise<Answer> = () => undefined,
) {
  const requests: SentRequest[] = [];
  emptyRequestCache();
  const server = {
    requests,
    answer,
    urls: () => requests.map(({ url }) => url),
    header: (name: string) => requests.map(({ headers }) => headers.get(name) ?? undefined),
  };
  apiClient.send = async (ready) => {
    const request = { ...ready, headers: new Headers(ready.headers), data: JSON.stringify(ready.data) };
    requests.push(request);
    const reply = await server.answer(request);
    if (reply === 'unreachable') throw new RequestError('The server could not be reached.');
    const response = { status: 200, data: {}, ...reply };
    if (response.status < 300) return response;
    throw new RequestError(`The server answered with ${response.status}.`, response);
  };
  return server;
}
