type Settle = () => Promise<boolean>;

const owners = new Set<Settle>();

/** An open page that holds unsent edits offers how to settle them. Returns the function that withdraws it. */
export function offerToSettle(settle: Settle): () => void {
  owners.add(settle);
  return () => void owners.delete(settle);
}

/**
 * Sends what open pages hold before the user signs out, changes school or year, or the page starts anew. False means
 * that something could not be sent and the user chose to stay.
 */
export async function settleUnsavedWork(): Promise<boolean> {
  for (const settle of owners) if (!(await settle())) return false;
  return true;
}
