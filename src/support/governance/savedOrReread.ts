import { RequestError } from '@/app/http/send';

/**
 * Whatever the server refuses may follow from something newer than the page shows, so the report is read anew. Where the
 * server can't be reached, that would only take the page away, and the open form with it.
 */
export async function savedOrReread<Saved>(
  saving: Promise<Saved>,
  reload: () => Promise<void>,
): Promise<Saved> {
  try {
    return await saving;
  } catch (failure) {
    if (failure instanceof RequestError && failure.response && failure.response.status < 500) void reload();
    throw failure;
  }
}
