import { apiClient } from '@/app/http/apiClient';
import { firstOutcome, unwrapResponseData } from '@/app/http/reply';
import type { SentLocation } from './withLocation';

/**
 * Sends what is done at school only. Pressed again after its reply was lost it is still done once, although the device's
 * position differs from that of the first press.
 */
export async function postLocated<Reply = unknown>(
  path: string,
  body: { location: SentLocation },
): Promise<Reply> {
  const about = JSON.stringify({ ...body, location: null });
  try {
    return unwrapResponseData<Reply>(await apiClient.post(path, body, { about }));
  } catch (failure) {
    const first = firstOutcome<Reply>(failure);
    if (first === undefined) throw failure;
    return first;
  }
}
