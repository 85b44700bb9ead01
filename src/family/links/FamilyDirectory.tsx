/*
 * Draws the staff view of family links: filters and search on top, the list of families below, and
 * an opened family over it. The state comes from one hook, which keeps the selection in the
 * address; the controls here only call its functions, and the new selection comes back through the
 * same hook. The body shows one state at a time, tested from the outside in: first the options,
 * then the section, then the list. That order matters because the list isn't asked for until the
 * options are there and the section is known.
 */
import { StatePanel } from '@/app/ui/StatePanel';
import { FamilyLinkErrorState } from '../FamilyLinkErrorState';
import { FamilyTreeView } from '../FamilyTreeView';
import { classifyRequestError, familyTreeState } from '../familyFailure';
import { FamilyDirectoryList } from './FamilyDirectoryList';
import { FamilyLinkFilters } from './FamilyLinkFilters';
import { FamilyLinksShell } from './FamilyLinksShell';
import { FamilySearch } from './FamilySearch';
import { loadDirectory } from './loadFamilyLinks';
import { useFamilyLinks } from './useFamilyLinks';

/** The families of the learners whom the reader may know; one of them opens over the list. */
export function FamilyDirectory({ canEdit }: { canEdit: boolean }) {
  // The filters and the search hang on choices, the body on options.data. While the options of
  // another school or year load, options.data is empty but choices still holds the former ones, so
  // the controls stay in place. A change of filter or search also sets page 1, as page 3 of the
  // old list may not exist in the new one.
  const { options, choices, directory, family, selection, loading, choose, openFamily, closeFamily, reload } =
    useFamilyLinks();
  const { parentId, invalidSection } = selection;
  // A parentId is enough by itself, so a family named in the address is drawn before the list has
  // arrived. With no parentId and 0 parents this is false, and the tree view is left out.
  const hasFamilies = Boolean(parentId || directory.data?.parents.length);
  return (
    <FamilyLinksShell
      eyebrow="Role-scoped family records"
      title="Family Links"
      about="Review connected learner, parent, and guardian relationships in your authorized school scope."
      loading={loading}
      onRefresh={reload}
      choices={
        choices && (
          <FamilyLinkFilters
            options={choices}
            selection={selection}
            loading={!options.data}
            onChange={(change) => choose({ ...change, page: 1 })}
          />
        )
      }
      search={
        choices && (
          <FamilySearch query={selection.query ?? ''} onSearch={(query) => choose({ query, page: 1 })} />
        )
      }
    >
      {options.error ? (
        <FamilyLinkErrorState state={classifyRequestError(options)} onRetry={reload} />
      ) : !options.data ? (
        <StatePanel
          compact
          title="Loading authorized family-link scope"
          message="Resolving global, district, school-records, and active teaching-assignment access."
        />
      ) : invalidSection ? (
        <StatePanel
          type="error"
          title="Requested section unavailable"
          message="The section identifier is not available inside the selected authorized school and school-year scope. Choose an available section or all authorized sections."
        />
      ) : directory.error ? (
        <FamilyLinkErrorState state={classifyRequestError(directory)} resource="directory" onRetry={reload} />
      ) : !directory.data ? (
        <StatePanel
          compact
          title="Loading authorized family links"
          message="Resolving active learner relationships inside the selected school-year, school, and teaching-assignment scope."
        />
      ) : (
        <FamilyDirectoryList
          directory={directory.data}
          onChoose={openFamily}
          onPage={(page) => choose({ page })}
          onLoad={(page, signal) => loadDirectory({ ...selection, page }, signal)}
        />
      )}
      {hasFamilies && options.data && !invalidSection && (
        <FamilyTreeView
          state={familyTreeState(family)}
          selection={selection}
          canEdit={canEdit}
          onRetry={reload}
          onClose={closeFamily}
        />
      )}
    </FamilyLinksShell>
  );
}
