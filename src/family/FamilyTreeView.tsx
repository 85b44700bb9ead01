/*
 * Shows one family record, in a dialog or on the page, or else a panel that says why there is
 * none. FamilyTreeView decides whether the loaded record may be drawn; Family then draws it with
 * its downloads and the dialog of a person, while NoFamily picks the message for the other cases.
 * A pressed card sets the person held in Family. A saved change clears that person and calls
 * onRetry, so the new data comes back in through the state prop.
 */
import { FileText, Image } from 'lucide-react';
import { useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { FamilyLinkErrorState } from './FamilyLinkErrorState';
import { FamilyMemberDialog } from './FamilyMemberDialog';
import type { FamilyPerson } from './FamilyTree';
import { FamilyTreeDocument } from './FamilyTreeDocument';
import type { FamilyTreeState } from './familyFailure';
import type { FamilyRecord } from './familyRecord';
import { familyDetailMatches } from './familySelection';

type Props = {
  state: FamilyTreeState;
  /** What the record must be about: another one that arrived late is not shown. */
  selection: { schoolId?: number | null; schoolYearId?: number | null; parentId?: number | null };
  /** Reads the record again, also after a change to it. */
  onRetry: () => void;
  /** Offers to change how parents can be reached. */
  canEdit?: boolean;
  /** On a page instead of in a dialog. */
  inline?: boolean;
  /** Of the dialog. */
  onClose?: () => void;
};

/** A learner's family: parents and guardians above, the learner and the siblings below. */
export function FamilyTreeView({ inline = false, onClose = () => undefined, ...props }: Props) {
  const { state, selection } = props;
  const { detail, loading, error } = state;
  // A refusal withholds a record that is still in the state. Other errors leave it on view under a
  // warning that it may be out of date.
  const isRefused = state.unauthorized || state.forbidden || state.notFound;
  // While loading is true the earlier record is not drawn either, so Family is unmounted and a
  // person opened in it is forgotten. A parentId of null, undefined or 0 counts as nothing chosen.
  const record =
    detail && !loading && !isRefused && selection.parentId && familyDetailMatches(detail, selection)
      ? detail
      : null;
  const family = record ? (
    <>
      {error && (
        <Notice tone="warning" title="This family record may be out of date.">
          {error}
        </Notice>
      )}
      <Family record={record} canEdit={props.canEdit} onChanged={props.onRetry} />
    </>
  ) : (
    <NoFamily {...props} inline={inline} />
  );
  // With no parent chosen there is no dialog, even when inline is false; the prompt to choose one
  // appears on the page. A record is returned without a Card because Family brings its own.
  if (inline || !selection.parentId) return record ? family : <Card>{family}</Card>;
  return (
    <ModalDialog
      open
      size="xl"
      className="family-dialog"
      eyebrow="Authorized family relationships"
      title={record ? `Family tree · ${record.parent.displayName}` : 'Family tree'}
      onClose={onClose}
    >
      {family}
    </ModalDialog>
  );
}

/**
 * The order of the tests matters. Loading comes first, so an error left from the last reading
 * isn't shown during the next. An error comes before the stale message, which is meant for a
 * chosen parent whose record is absent or about something else. What remains is that nothing is
 * chosen, worded for a page or for the directory.
 */
function NoFamily({ state, selection, onRetry, inline }: Props) {
  if (state.loading) {
    return (
      <StatePanel
        title="Loading family link"
        message="Retrieving only the current scoped relationships and server-approved contacts."
      />
    );
  }
  if (state.error) return <FamilyLinkErrorState state={state} resource="detail" onRetry={onRetry} />;
  if (selection.parentId) {
    return (
      <StatePanel
        type="error"
        title="Family record is stale"
        message="The loaded record does not match the selected authorized school, school year, and parent identifier. Refresh to retrieve an authorized result."
        onRetry={onRetry}
      />
    );
  }
  return inline ? (
    <StatePanel
      type="empty"
      title="No linked family record"
      message="No authorized parent or guardian relationship is recorded for this learner in the selected school year."
    />
  ) : (
    <StatePanel
      type="empty"
      compact
      title="Choose a family record"
      message="Select an authorized parent or guardian from the directory."
    />
  );
}

type FamilyProps = { record: FamilyRecord; canEdit?: boolean; onChanged: () => void };

/**
 * Who may edit contacts is passed on to the person's dialog only; the tree itself looks the same
 * either way.
 */
function Family({ record, canEdit = false, onChanged }: FamilyProps) {
  // Holds the object that was pressed, not an id, so it doesn't follow a record that is read anew.
  const [person, setPerson] = useState<FamilyPerson | null>(null);
  // Both downloads share one operation: busy names the kind under way, which marks that button as
  // busy and disables the two of them.
  const { busy, outcome, run } = useOperation();
  const { parents, summary } = record;

  // The export code is loaded when a download is first asked for, not with the page. Its import
  // stands inside the operation, so a failure to load it rejects the same promise as a failure to
  // export, and the one message covers both.
  const save = (kind: 'jpeg' | 'pdf') =>
    run(
      kind,
      async () => (await import('./exportFamilyTreeA1')).exportFamilyTreeA1(record, kind),
      `The A1 family-tree ${kind.toUpperCase()} could not be prepared.`,
    );

  return (
    <Card
      className="family-card"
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
      <p className="family-card__note">
        {counted(parents.length, 'parent / guardian record')} · {summary.childrenCount} linked learner ·{' '}
        {counted(summary.siblingsCount, 'sibling')} · A1 landscape
      </p>
      {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
      <FamilyTreeDocument record={record} onSelect={setPerson} />
      <p className="family-card__note" data-print="hide">
        <strong>Role-scoped family tree</strong> Every card is selectable. Contact details appear only when
        this account is authorized to view them.
      </p>
      {person && (
        <FamilyMemberDialog
          person={person}
          record={record}
          canEditContacts={canEdit}
          onClose={() => setPerson(null)}
          onSaved={() => {
            // The person comes from the record before the change, so it is let go before the new
            // one is asked for.
            setPerson(null);
            onChanged();
          }}
        />
      )}
    </Card>
  );
}
