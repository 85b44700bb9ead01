/*
 * Asks for the summary with which a record is resolved, and sends it together with the detail that
 * the reader has open. SaveDialog runs the save and reports to the callbacks given here.
 */
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { resolveAnecdotalRecord } from '../api';
import type { AnecdotalRecordDetail } from '../records';

type Props = {
  /**
   * Handed whole to the save call. Its id is also part of `keepAs`, which gives each record a key
   * of its own.
   */
  seen: AnecdotalRecordDetail;
  onResolved: () => void;
  onRefused: (failure: unknown) => void;
  onClose: () => void;
};

export function ResolveDialog({ seen, onResolved, onRefused, onClose }: Props) {
  return (
    <SaveDialog
      size="sm"
      title={`Resolve ${seen.record_no}`}
      submitLabel="Resolve"
      busyLabel="Resolving…"
      keepAs={`resolution of anecdotal record ${seen.id}`}
      record={{ summary: '' }}
      save={({ summary }) => resolveAnecdotalRecord(seen, summary)}
      onSaved={onResolved}
      onRefused={onRefused}
      onClose={onClose}
    >
      {(field) => (
        <>
          <p>The learners, their families and the staff concerned are told, and read this in the record.</p>
          <TextAreaField label="What was agreed" required {...field('summary')} />
        </>
      )}
    </SaveDialog>
  );
}
