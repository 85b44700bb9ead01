import { RequestError } from '@/app/http/send';

const first = 1200;
const longest = 15_000;

/** Pauses between tries that grow: a server in trouble isn't asked every second by every board. */
export function createRetryPause() {
  let length = 0;
  let until = 0;
  return {
    isOver: () => performance.now() >= until,
    end(): void {
      length = 0;
      until = 0;
    },
    begin(failure: unknown): void {
      const asked = failure instanceof RequestError ? (failure.response?.retryAfter ?? 0) * 1000 : 0;
      length = Math.min(length ? length * 2 : first, longest);
      until = performance.now() + Math.max(length, asked);
    },
  };
}
