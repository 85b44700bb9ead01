/*
 * Loads the reader's own family in two steps: the parent records for a school and year, then the
 * family of one of them. The second step waits for the first, because an id from the address
 * counts only if the list has it.
 */
import { useLoad } from '@/app/http/useLoad';
import { getFamilyParents, getParentFamily } from './api';
import { type FamilyLinkSelection, scopeParams } from './familySelection';

export type OwnFamily = ReturnType<typeof useOwnFamily>;

/** The records under which the reader's family is kept, and the chosen one of them: the first unless another is asked for. */
export function useOwnFamily({ schoolId, schoolYearId, parentId: asked }: FamilyLinkSelection) {
  const scope = scopeParams({ schoolId, schoolYearId });
  const list = useLoad(
    (signal) => getFamilyParents({ ...scope, per_page: 50 }, signal),
    [schoolId, schoolYearId],
    { enabled: Boolean(schoolId && schoolYearId), keepAs: 'own family records' },
  );
  const parents = list.data?.parents ?? [];
  // With records 4 and 7, asking for 7 gives 7, while 9 falls back to 4. An empty list gives
  // undefined, which keeps the family from being loaded.
  const parentId = (parents.find(({ id }) => id === asked) ?? parents[0])?.id;
  const family = useLoad(
    (signal) => getParentFamily(Number(parentId), scope, signal),
    [schoolId, schoolYearId, parentId],
    { enabled: parentId !== undefined, keepAs: 'own family' },
  );

  async function reload(): Promise<void> {
    await Promise.all([list.reload(), parentId !== undefined && family.reload()]);
  }
  const selection = { schoolId: Number(schoolId), schoolYearId: Number(schoolYearId), parentId };
  return { list, parents, family, selection, loading: list.loading || family.loading, reload };
}
