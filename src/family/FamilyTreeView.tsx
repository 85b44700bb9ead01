import { FileText, Image } from 'lucide-react';
import { useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { FamilyLinkErrorState, type FamilyLinkFailure } from './FamilyLinkErrorState';
import { FamilyMemberDialog } from './FamilyMemberDialog';
import { type FamilyPerson, FamilyTree } from './FamilyTree';
import type { FamilyRecord } from './familyRecord';
import { familyDetailMatches } from './familySelection';

type Props = {
  state: FamilyLinkFailure & { loading: boolean; detail: FamilyRecord | null };
  /** What the record must be about: another one that arrived late is not shown. */
  selection: { schoolId: number; schoolYearId: number; parentId?: number };
  onRetry: () => void;
  /** On a page instead of in a dialog. */
  inline: true;
};

/** A learner's family: parents and guardians above, the learner and the siblings below. */
export function FamilyTreeView({ state, selection, onRetry }: Props) {
  const { loading, error, detail } = state;
  if (detail && !loading && !error && selection.parentId && familyDetailMatches(detail, selection)) {
    return <Family record={detail} />;
  }
  return (
    <Card>
      {loading ? (
        <StatePanel
          title="Loading family link"
          message="Retrieving only the current scoped relationships and server-approved contacts."
        />
      ) : error ? (
        <FamilyLinkErrorState state={state} resource="detail" onRetry={onRetry} />
      ) : selection.parentId ? (
        <StatePanel
          type="error"
          title="Family record is stale"
          message="The loaded record does not match the selected authorized school, school year, and parent identifier. Refresh to retrieve an authorized result."
          onRetry={onRetry}
        />
      ) : (
        <StatePanel
          type="empty"
          title="No linked family record"
          message="No authorized parent or guardian relationship is recorded for this learner in the selected school year."
        />
      )}
    </Card>
  );
}

function Family({ record }: { record: FamilyRecord }) {
  const [person, setPerson] = useState<FamilyPerson | null>(null);
  const { busy, outcome, run } = useOperation();
  const { parents, summary } = record;

  const save = (kind: 'jpeg' | 'pdf') =>
    run(
      kind,
      async () => (await import('./exportFamilyTreeA1')).exportFamilyTreeA1(record, kind),
      `The A1 family-tree ${kind.toUpperCase()} could not be prepared.`,
    );

  return (
    <Card
      eyebrow="Scoped family record"
      title="Connected family relationships"
      actions={
        <>
          <Button
            size="sm"
            icon={Image}
            aria-label="Download A1 family-tree JPEG"
            busy={busy === 'jpeg'}
            disabled={busy !== null}
            onClick={() => void save('jpeg')}
          >
            JPEG
          </Button>
          <Button
            size="sm"
            icon={FileText}
            aria-label="Download A1 family-tree PDF"
            busy={busy === 'pdf'}
            disabled={busy !== null}
            onClick={() => void save('pdf')}
          >
            PDF
          </Button>
        </>
      }
    >
      <p className="family-tree__note">
        {counted(parents.length, 'parent / guardian record')} · {summary.childrenCount} linked learner ·{' '}
        {counted(summary.siblingsCount, 'sibling')} · A1 landscape
      </p>
      {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
      <FamilyTree record={record} onSelect={setPerson} />
      <p className="family-tree__note" data-print="hide">
        <strong>Role-scoped family tree</strong> Every card is selectable. Contact details appear only when
        this account is authorized to view them.
      </p>
      {person && (
        <FamilyMemberDialog
          person={person}
          mayCall={record.permissions.canViewContacts}
          onClose={() => setPerson(null)}
        />
      )}
    </Card>
  );
}
