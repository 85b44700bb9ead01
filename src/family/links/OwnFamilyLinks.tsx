/*
 * Shows students, parents and guardians their own family. The address says which record is asked
 * for, useOwnFamily settles which one that means, and a choice goes back into the address.
 */
import { useEffect } from 'react';
import { OwnFamilyRecord } from '../OwnFamilyTree';
import { useOwnFamily } from '../useOwnFamily';
import { FamilyLinksShell } from './FamilyLinksShell';
import { useFamilyAddress } from './useFamilyAddress';

export function OwnFamilyLinks() {
  const { asked, show } = useFamilyAddress();
  const own = useOwnFamily(asked);
  // This can run after each render because show does nothing once the address matches. Replacing
  // keeps Back from returning to the address as it was before it was filled in.
  useEffect(() => {
    if (own.selection.parentId) show(own.selection, { replace: true });
  });
  return (
    <FamilyLinksShell
      eyebrow="My family relationships"
      title="My Family Tree"
      about="View the family relationships connected to this student, parent, or guardian account."
      loading={own.loading}
      onRefresh={own.reload}
    >
      <OwnFamilyRecord
        own={own}
        onChoose={(parentId) => show({ ...own.selection, parentId })}
        empty={{
          title: 'No family relationships found',
          message: 'No active learner-parent or guardian link is recorded for this account and school year.',
        }}
      />
    </FamilyLinksShell>
  );
}
