import { hasTypedForm } from './unfinishedForms';

type MayLeave = () => Promise<boolean>;

/** Pages that know better than their fields whether something would be lost, by the question that each asks then. */
const unsavedPages = new Set<MayLeave>();

/** Returns the function that ends it. */
export function holdUnsavedWork(mayLeave: MayLeave): () => void {
  unsavedPages.add(mayLeave);
  return () => void unsavedPages.delete(mayLeave);
}

export const hasUnfinishedForm = () => unsavedPages.size > 0 || hasTypedForm();

/** For what takes the page away without a change of its address. */
export async function mayLeavePage(): Promise<boolean> {
  for (const mayLeave of unsavedPages) if (!(await mayLeave())) return false;
  return true;
}
