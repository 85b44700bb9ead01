/** Puts on the page what belongs on its paper; false when that wasn't to be had. */
type Preparation = () => Promise<boolean>;

const preparations = new Set<Preparation>();

export function prepareForPrinting(prepare: Preparation): () => void {
  preparations.add(prepare);
  return () => void preparations.delete(prepare);
}

/** Prints the page once all that it lists is there, and nothing before that. */
export async function printPage(): Promise<void> {
  for (const prepare of [...preparations]) {
    if (!(await prepare())) return;
  }
  window.print();
}
