/**
 * A refusal may follow from something newer than the page shows, and a write whose reply was lost may be on record: after
 * any failure the report is read anew, under the form that stays open.
 */
export async function savedOrReread<Saved>(
  saving: Promise<Saved>,
  reload: () => Promise<void>,
): Promise<Saved> {
  try {
    return await saving;
  } catch (failure) {
    void reload();
    throw failure;
  }
}
