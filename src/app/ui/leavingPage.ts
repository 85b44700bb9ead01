/** How each page with unsaved work asks whether it may go. */
const questions = new Set<() => Promise<boolean>>();

/** Returns the function that ends it. */
export function askBeforeLeaving(mayLeave: () => Promise<boolean>): () => void {
  questions.add(mayLeave);
  return () => {
    questions.delete(mayLeave);
  };
}

/** For what takes a page away without going to another address, such as another school year or the end of the session. */
export async function mayLeavePage(): Promise<boolean> {
  for (const mayLeave of questions) if (!(await mayLeave())) return false;
  return true;
}
