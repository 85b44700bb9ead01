import { apiClient } from '@/app/http/apiClient';
import type { SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import type { SentLocation } from './withLocation';

/**
 * Sends what is done at school only. Pressed again after its reply was lost it is still the same write, although the
 * device's position differs from that of the first press. What a form sends, by its options, is done once also if it was
 * changed meanwhile: then this fails, with what became of the first press.
 */
export async function postLocated<Reply = unknown>(
  path: string,
  body: { location: SentLocation },
  { about, form, headers }: SaveOptions = {},
): Promise<Reply> {
  const content = JSON.stringify({ ...body, location: null });
  const options = { about: about ?? content, content, form, headers };
  return unwrapResponseData(await apiClient.post(path, body, options));
}
