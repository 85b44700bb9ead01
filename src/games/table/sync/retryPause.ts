import { RequestError } from '@/app/http/send';

const first = 1200;
/** A weak signal comes back any moment; a server in trouble needs its time. */
const longest = { unreached: 4_000, refused: 15_000 };

/** As often, the server itself has failed at a request that it may never take. */
const hopeless = 4;

/** Pauses between tries that grow: a server in trouble isn't asked every second by every board. */
export function createRetryPause() {
  let length = 0;
  let until = 0;
  let breakdowns = 0;
  return {
    isOver: () => performance.now() >= until,
    isStuck: () => breakdowns >= hopeless,
    end(): void {
      breakdowns = 0;
      length = 0;
      until = 0;
    },
    begin(failure: unknown): void {
      const reply = failure instanceof RequestError ? failure.response : undefined;
      if (reply?.status === 500) breakdowns += 1;
      length = Math.min(length ? length * 2 : first, longest[reply ? 'refused' : 'unreached']);
      until = performance.now() + Math.max(length, (reply?.retryAfter ?? 0) * 1000);
    },
  };
}
