/*
 * Shows the family on record for an account and, where there are several parent records, a field
 * to choose between them. OwnFamilyTree keeps the chosen id and gives it to useOwnFamily;
 * OwnFamilyRecord draws the result and reports a new choice through onChoose, which leads to
 * another reading.
 */
import { useState } from 'react';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { StatePanel } from '@/app/ui/StatePanel';
import { FamilyLinkErrorState } from './FamilyLinkErrorState';
import { FamilyTreeView } from './FamilyTreeView';
import { classifyRequestError, familyTreeState } from './familyFailure';
import { type OwnFamily, useOwnFamily } from './useOwnFamily';

type Props = { schoolId?: number; schoolYearId?: number };

/** The family of the signed-in learner, parent or guardian. */
export function OwnFamilyTree(scope: Props) {
  // Null means that the user has not chosen yet; the parent in use is read from own.selection,
  // which can name one even then.
  const [parentId, choose] = useState<number | null>(null);
  const own = useOwnFamily({ ...scope, parentId });
  return <OwnFamilyRecord own={own} onChoose={choose} empty={{ title: 'No linked family record' }} />;
}

type RecordProps = {
  own: OwnFamily;
  onChoose: (parentId: number) => void;
  /** What is said when no family is on record. */
  empty: { title: string; message?: string };
};

export function OwnFamilyRecord({ own, onChoose, empty }: RecordProps) {
  const { list, parents, family, selection, reload } = own;
  // Data is tested before the error, so a list once read stays in use if it comes with an error.
  if (!list.data) {
    return list.error ? (
      <FamilyLinkErrorState state={classifyRequestError(list)} resource="directory" onRetry={reload} />
    ) : (
      <StatePanel
        compact
        title="Loading your family tree"
        message="Retrieving the family relationships linked to this account."
      />
    );
  }
  if (!selection.parentId) return <StatePanel type="empty" compact {...empty} />;
  // The field works with strings, so the id 7 goes in as "7" and comes back through Number.
  return (
    <div className="own-family-tree">
      {parents.length > 1 && (
        <ChoiceField
          label="Family record"
          choices={parents.map(({ id, displayName }) => ({ value: String(id), label: displayName }))}
          value={String(selection.parentId)}
          onChange={(id) => onChoose(Number(id))}
        />
      )}
      <FamilyTreeView inline state={familyTreeState(family)} selection={selection} onRetry={reload} />
    </div>
  );
}
