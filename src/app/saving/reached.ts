import { deviceIsOffline } from '@/app/http/retryable';

let answered = true;

/** After each request that carries edits: whether anybody has answered it. */
export function noteAnswer(hasAnswered: boolean): void {
  answered = hasAnswered;
}

/** As far as this page knows. */
export const serverIsReached = () => answered && !deviceIsOffline();
