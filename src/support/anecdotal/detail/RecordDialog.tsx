/*
 * Shows one record in three tabs and offers the steps that its permissions allow. The row from the
 * register fills the dialog at once, and the full detail replaces its values when it arrives;
 * editing, printing, resolving and archiving wait for that detail. Resolving and archiving open a
 * second dialog that is bound to the detail as it stood when asked. A step that succeeds reloads
 * the register and closes the dialog, while one refused because the record moved on leads back to
 * a fresh reading.
 */
import { Archive, Pencil, Printer } from 'lucide-react';
import { useState } from 'react';
import { overtakenText } from '@/app/http/reply';
import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { Tabs } from '@/app/ui/Tabs';
import { useRest } from '@/app/ui/useRest';
import { getAnecdotalRecord } from '../api';
import { printAnecdotalRecord } from '../printAnecdotalRecord';
import type { AnecdotalOptions, AnecdotalRecordDetail, AnecdotalRecordView } from '../records';
import { inWords, placeOf, timeOf } from '../register/registerRules';
import { StatusBadge } from '../register/StatusBadge';
import { ArchiveDialog } from './ArchiveDialog';
import { RecordPeople } from './RecordPeople';
import { RecordSummary } from './RecordSummary';
import { RecordTimeline } from './RecordTimeline';
import { ResolveDialog } from './ResolveDialog';
import { useRecordSteps } from './useRecordSteps';

/**
 * The constant assertion keeps the keys as literal types, so the tab state accepts only these
 * three.
 */
const tabs = [
  { key: 'summary', label: 'Summary' },
  { key: 'workflow', label: 'Workflow' },
  { key: 'people', label: 'People' },
] as const;

type Props = {
  record: AnecdotalRecordView & { id: number };
  options: AnecdotalOptions | null;
  /** The detail is there: without its evidence, a correction would remove what the record has. */
  onEdit: (detail: AnecdotalRecordDetail) => void;
  /** Reads the register anew. */
  onChanged: () => Promise<void>;
  onClose: () => void;
};

/** One record with all that became of it, and the next steps that its reader may take. */
export function RecordDialog({ record, options, onEdit, onChanged, onClose }: Props) {
  // These values of the row serve as a fallback for as long as the detail is loading or could not
  // be loaded.
  const { id, reference, category, status, raw } = record;
  const [tab, setTab] = useState<(typeof tabs)[number]['key']>('summary');
  /** It is about the record as it stood when it was asked, whatever the page reads meanwhile. */
  const [asked, setAsked] = useState<{ what: 'resolve' | 'archive'; seen: AnecdotalRecordDetail } | null>(
    null,
  );
  // The message of a refused resolving or archiving. It is kept here because the question that
  // caused it has been closed by then.
  const [overtaken, setOvertaken] = useState<string | null>(null);
  // Loaded again when the id changes. A failure leaves the dialog usable with the row's values and
  // a button to try again.
  const {
    data: detail,
    loading,
    error,
    reload,
  } = useLoad((signal) => getAnecdotalRecord(id, signal), [id], {
    fallback: 'The complete workflow history could not be loaded.',
  });
  useRest(detail);
  // Waits for the register before closing, so the user doesn't return to a list that still shows
  // the old state.
  const finish = async () => {
    await onChanged();
    onClose();
  };
  // Reads the record and the register side by side, without waiting for either. The summary tab
  // comes to the front, so the user sees the record's current content before deciding again.
  const readAnew = () => {
    setTab('summary');
    void Promise.all([reload(), onChanged()]);
  };
  // Removes the message of an earlier refusal and fixes the detail that the question is about.
  // Without a detail nothing opens, since there would be no former values to send.
  function ask(what: 'resolve' | 'archive') {
    setOvertaken(null);
    if (detail) setAsked({ what, seen: detail });
  }
  /** The record has to be read again first. What was typed is offered when the question comes back. */
  function withdraw(failure: unknown) {
    // Only a failure that means the record was overtaken gives a text here. After any other
    // failure the question stays open, and the record is not read again.
    const text = overtakenText(failure);
    if (!text) return;
    readAnew();
    // The question has to close: it holds the old detail, and sending it again would meet the same
    // refusal. Asking once more takes the newly read one.
    setAsked(null);
    setOvertaken(text);
  }
  // Builds the steps that are a single press, such as endorsing. Their section comes from the
  // register's row and is NaN when the row has none. A refused step reads the record again, as a
  // withdrawn question does.
  const { operation, steps } = useRecordSteps({
    detail,
    options,
    section: Number(raw.section?.id),
    onDone: finish,
    onRefused: readAnew,
  });
  // While something runs, busy holds its name: the label of a step, or 'print'. The button with
  // that label shows progress, and the buttons that change the record are disabled whatever the
  // name is.
  const { busy, outcome } = operation;
  // Undefined until the detail is there, which hides resolving and archiving. For editing,
  // can_update decides where it is given, even when it is false; the general can_manage counts
  // only where it is missing.
  const permissions = detail?.permissions;
  // The detail lists learners as objects and the row lists them as names, so only the first needs
  // mapping before they are joined.
  const learners = detail?.learners.map(({ name }) => name) ?? record.learners;

  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Connected learner record"
      title={reference || 'Record details'}
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>Close</Button>
          {detail && (
            <Button
              icon={Printer}
              onClick={() => void operation.run('print', () => printAnecdotalRecord(detail))}
            >
              Print / PDF
            </Button>
          )}
          {detail && (permissions?.can_update ?? options?.can_manage) && (
            <Button icon={Pencil} disabled={busy !== null} onClick={() => onEdit(detail)}>
              Edit
            </Button>
          )}
          {steps.map(({ label, onPress }) => (
            <Button
              key={label}
              variant="primary"
              busy={busy === label}
              disabled={busy !== null}
              onClick={onPress}
            >
              {label}
            </Button>
          ))}
          {permissions?.can_resolve && (
            <Button variant="primary" disabled={busy !== null} onClick={() => ask('resolve')}>
              Resolve
            </Button>
          )}
          {permissions?.can_archive && (
            <Button icon={Archive} variant="danger" disabled={busy !== null} onClick={() => ask('archive')}>
              Archive
            </Button>
          )}
        </>
      }
    >
      {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
      {overtaken && <Notice tone="danger">{overtaken}</Notice>}
      {error && (
        <Notice tone="danger" title={error}>
          <Button size="sm" busy={loading} onClick={reload}>
            Try again
          </Button>
        </Notice>
      )}
      {!detail && loading ? (
        <StatePanel compact title="Loading complete workflow record" />
      ) : (
        <>
          <header className="anecdotal-hero" data-level={detail?.incident.level ?? record.severity}>
            <div>
              <p className="eyebrow">{inWords(raw.creator_context) || 'Anecdotal report'}</p>
              <h3>{detail?.incident.category ?? category}</h3>
              <p>
                <strong>{learners.join(', ')}</strong>
                {[timeOf(record), placeOf(record)].map((text) => text && ` · ${text}`)}
              </p>
            </div>
            <StatusBadge status={detail?.case.status ?? status} />
          </header>
          <Tabs label="Parts of the record" items={tabs} value={tab} onChange={setTab} />
          {tab === 'summary' && <RecordSummary record={record} detail={detail} />}
          {tab === 'workflow' && <RecordTimeline timeline={detail?.timeline} />}
          {tab === 'people' && <RecordPeople record={record} detail={detail} />}
        </>
      )}
      {asked?.what === 'resolve' && (
        <ResolveDialog
          seen={asked.seen}
          onResolved={finish}
          onRefused={withdraw}
          onClose={() => setAsked(null)}
        />
      )}
      {asked?.what === 'archive' && (
        <ArchiveDialog
          seen={asked.seen}
          onArchived={finish}
          onRefused={withdraw}
          onClose={() => setAsked(null)}
        />
      )}
    </ModalDialog>
  );
}
