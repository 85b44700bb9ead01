import { ShownError } from './reply';

/** What was changed or moved since it was chosen can't be sent, and the browser only says that the request failed. */
export async function requireReadableFiles(data: unknown): Promise<void> {
  if (!(data instanceof FormData)) return;
  for (const [field, file] of data) {
    if (!(file instanceof File)) continue;
    await file
      .slice(0, 1)
      .arrayBuffer()
      .catch(() => {
        throw new ShownError(
          `“${file.name}” was changed or moved since you chose it. Choose it again.`,
          field,
        );
      });
  }
}
