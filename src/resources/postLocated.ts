import { apiClient } from '@/app/http/apiClient';
import type { SaveOptions } from '@/app/http/recordsAt';
import { firstOutcome, unwrapResponseData } from '@/app/http/reply';
import { mayPass } from '@/app/http/retryable';
import type { SentLocation } from './withLocation';

/** What forms have sent first and got no answer to, by what it is about and without the position. */
const unanswered = new Map<string, string>();

/**
 * Sends what is done at school only. Pressed again after its reply was lost it is still done once, although the device's
 * position differs from that of the first press. What a form sends, by its options, is done once also if it was changed
 * meanwhile: then this fails, with what became of the first press.
 */
export async function postLocated<Reply = unknown>(
  path: string,
  body: { location: SentLocation },
  { about, form }: Pick<SaveOptions, 'about' | 'form'> = {},
): Promise<Reply> {
  const content = JSON.stringify({ ...body, location: null });
  const subject = about ?? content;
  const isSame = subject === content || unanswered.get(subject) === content;
  if (!unanswered.has(subject)) unanswered.set(subject, content);
  try {
    const reply = await apiClient.post(path, body, { about: subject, form });
    unanswered.delete(subject);
    return unwrapResponseData(reply);
  } catch (failure) {
    if (!mayPass(failure)) unanswered.delete(subject);
    const first = firstOutcome<Reply>(failure);
    if (first === undefined || !isSame) throw failure;
    return first;
  }
}
