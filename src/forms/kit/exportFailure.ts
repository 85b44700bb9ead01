import { ShownError } from '@/app/http/reply';
import { RequestError } from '@/app/http/send';

/** What the user reads when papers couldn't be made into files: no browser's own words. */
export function exportFailure(failure: unknown, text: string): Error {
  if (failure instanceof ShownError || failure instanceof RequestError) return failure;
  return new ShownError(text);
}
