import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { StatePanel } from '@/app/ui/StatePanel';
import { getFamilyParents, getParentFamily } from './api';
import { FamilyTreeView } from './FamilyTreeView';
import { failureOf } from './familyFailure';

type Props = { schoolId?: number; schoolYearId?: number };

/** The family of the signed-in learner, parent or guardian. */
export function OwnFamilyTree({ schoolId, schoolYearId }: Props) {
  const [chosen, choose] = useState<number | null>(null);
  const scope = { school_id: schoolId, school_year_id: schoolYearId };
  const isKnown = Boolean(schoolId && schoolYearId);
  const list = useLoad(
    (signal) => getFamilyParents({ ...scope, per_page: 50 }, signal),
    [schoolId, schoolYearId],
    { enabled: isKnown },
  );
  const parents = list.data?.parents ?? [];
  const parentId = (parents.find(({ id }) => id === chosen) ?? parents[0])?.id;
  const family = useLoad(
    (signal) => getParentFamily(Number(parentId), scope, signal),
    [schoolId, schoolYearId, parentId],
    { enabled: parentId !== undefined },
  );

  function reload() {
    void list.reload();
    if (parentId) void family.reload();
  }

  if (!list.data) {
    return list.error ? (
      <StatePanel type="error" compact message={list.error} onRetry={reload} retrying={list.loading} />
    ) : (
      <StatePanel compact title="Loading your family tree" />
    );
  }
  if (!parentId) return <StatePanel type="empty" compact title="No linked family record" />;
  return (
    <div className="own-family-tree">
      {parents.length > 1 && (
        <ChoiceField
          label="Family record"
          choices={parents.map(({ id, displayName }) => ({ value: String(id), label: displayName }))}
          value={String(parentId)}
          onChange={(id) => choose(Number(id))}
        />
      )}
      <FamilyTreeView
        inline
        state={{ ...failureOf(family), loading: family.loading, detail: family.data }}
        selection={{ schoolId: Number(schoolId), schoolYearId: Number(schoolYearId), parentId }}
        onRetry={reload}
      />
    </div>
  );
}
