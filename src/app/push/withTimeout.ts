import { ShownError } from '@/app/http/reply';

const longest = 8_000;

/** Browsers may leave a push call unanswered for good; the user must hear of it. */
export function withTimeout<T>(promise: Promise<T>, message: string, patience = longest): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new ShownError(message)), patience);
    promise.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
