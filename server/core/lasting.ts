import { Reply } from './api.ts';
import { type Call, digest } from './request.ts';

/**
 * The reply of a long list, put together again only when one of its records has changed. It must follow from the records,
 * the viewer, the query and `time`: what it takes from the present moment, such as the last day that it counts.
 */
export function lasting(
  name: string,
  answer: (call: Call) => unknown,
  time: (call: Call) => { until?: string; [name: string]: unknown } = () => ({}),
): (call: Call) => Reply {
  return (call) => {
    const { db, params, query, site, viewer } = call;
    const moment = time(call);
    const asked = [name, params, query, site, moment, { ...viewer, tokenHash: null }];
    const key = digest(JSON.stringify(asked, (_key, value) => (value instanceof Set ? [...value] : value)));
    const write = () => new TextEncoder().encode(JSON.stringify({ data: answer(call) }));
    return new Reply(db.remembered(key, write, moment.until));
  };
}
