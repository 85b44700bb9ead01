import { AxiosError, type InternalAxiosRequestConfig } from 'axios';
import { apiClient } from './apiClient';

type Answer = { status?: number; data?: unknown } | 'unreachable' | undefined;

/** For tests: answers the client's requests in place of a server, and keeps what was sent, newest last. */
export function startTestServer(
  answer: (request: InternalAxiosRequestConfig) => Answer | Promise<Answer> = () => undefined,
) {
  const requests: InternalAxiosRequestConfig[] = [];
  const server = {
    requests,
    answer,
    urls: () => requests.map(({ url }) => url),
    header: (name: string) => requests.map(({ headers }) => headers.get(name)),
  };
  apiClient.defaults.adapter = async (config) => {
    requests.push(config);
    const reply = await server.answer(config);
    if (reply === 'unreachable') throw new AxiosError('Network Error', 'ERR_NETWORK', config);
    const { status = 200, data = {} } = reply ?? {};
    const response = { status, data, statusText: '', headers: {}, config };
    if (status < 300) return response;
    throw new AxiosError(`Request failed with status code ${status}`, undefined, config, null, response);
  };
  return server;
}
