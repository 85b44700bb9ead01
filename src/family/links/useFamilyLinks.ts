import { useLayoutEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { useLoad } from '@/app/http/useLoad';
import {
  type FamilyLinkSelection,
  familyLinkSearchParams,
  resolveFamilyLinkSelection,
} from '../familySelection';
import { loadDirectory, loadFamily, loadOptions } from './loadFamilyLinks';
import { useFamilyAddress, useOverList } from './useFamilyAddress';

/** The directory's filters, its list and the family that is open; the address keeps what is chosen. */
export function useFamilyLinks() {
  const { asked, show } = useFamilyAddress();
  const { open, close } = useOverList(show);
  const { search } = useLocation();
  const options = useLoad((signal) => loadOptions(asked, signal), [asked.schoolYearId, asked.schoolId], {
    keepAs: 'family options',
    fallback: 'The authorized family-link options could not be loaded.',
  });
  // While those of another year load, the former ones stay in their place.
  const [choices, setChoices] = useState(options.data);
  if (options.data && options.data !== choices) setChoices(options.data);

  const selection = options.data ? resolveFamilyLinkSelection(options.data, asked) : asked;
  const { schoolYearId, schoolId, sectionId, relationship, query, page, parentId } = selection;

  const isKnown = options.data !== null && !selection.invalidSection;
  const directory = useLoad(
    (signal) => loadDirectory(selection, signal),
    [schoolYearId, schoolId, sectionId, relationship, query, page],
    {
      enabled: isKnown,
      keepAs: 'families',
      fallback: 'The authorized family-link directory could not be loaded.',
    },
  );
  const hasFamily = isKnown && Boolean(parentId);
  const family = useLoad((signal) => loadFamily(selection, signal), [schoolYearId, schoolId, parentId], {
    enabled: hasFamily,
    keepAs: 'family',
    fallback: 'The authorized family record could not be loaded.',
  });

  // The address may ask for more pages than there are by now.
  const served = directory.data?.pagination.page ?? page;
  const settled = served === page ? selection : { ...selection, page: served, parentId: null };
  const address = options.data && familyLinkSearchParams(settled).toString();
  // With what is drawn, and once: later, it would take back what has been chosen since.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the address tells what has changed
  useLayoutEffect(() => {
    if (address !== null) show(settled, { replace: true });
  }, [address, search]);

  async function reload(): Promise<void> {
    await Promise.all([options.reload(), isKnown && directory.reload(), hasFamily && family.reload()]);
  }
  return {
    options,
    choices,
    directory,
    family,
    selection,
    loading: options.loading || directory.loading || family.loading,
    choose: (change: FamilyLinkSelection) => show({ ...selection, parentId: null, ...change }),
    openFamily: (parent: number) => open({ ...selection, parentId: parent }),
    closeFamily: () => close({ ...selection, parentId: null }),
    reload,
  };
}
