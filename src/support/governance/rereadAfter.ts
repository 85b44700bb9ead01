/**
 * Whatever comes of a write, the report is read anew under its form: a refusal may follow from something newer than the
 * page shows, and a write whose reply was lost may be on record.
 */
export const rereadAfter = <Saved>(saving: Promise<Saved>, reload: () => Promise<void>): Promise<Saved> =>
  saving.finally(() => void reload());
