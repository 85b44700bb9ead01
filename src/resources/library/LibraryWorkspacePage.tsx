import { CatalogView } from './catalog/CatalogView';
import { LoansView } from './loans/LoansView';
import { AssignmentsView } from './textbooks/AssignmentsView';
import type { LibraryView } from './views';

const views = { catalog: CatalogView, assignments: AssignmentsView, borrowing: LoansView };

/** The school library; each view has its own filters. */
export function LibraryWorkspacePage({ view }: { view: LibraryView }) {
  const View = views[view];
  return <View />;
}
