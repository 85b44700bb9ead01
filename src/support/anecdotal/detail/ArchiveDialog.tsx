/*
 * Asks for the reason and archives the record with it. The request is made from the detail handed
 * in, so a correction since then can be noticed by the server. Success and refusal are passed on
 * to the parent, which decides what becomes of the record's dialog.
 */
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { archiveAnecdotalRecord } from '../api';
import type { AnecdotalRecordDetail } from '../records';

type Props = {
  /**
   * Must stay the detail from the moment of asking; a newer one would hide from the server that
   * the user decided on older content.
   */
  seen: AnecdotalRecordDetail;
  onArchived: () => void;
  onRefused: (failure: unknown) => void;
  onClose: () => void;
};

export function ArchiveDialog({ seen, onArchived, onRefused, onClose }: Props) {
  return (
    <SaveDialog
      size="sm"
      title={`Archive ${seen.record_no}`}
      submitLabel="Archive"
      busyLabel="Archiving…"
      danger
      keepAs={`archiving of anecdotal record ${seen.id}`}
      record={{ reason: '' }}
      save={({ reason }) => archiveAnecdotalRecord(seen, reason)}
      onSaved={onArchived}
      onRefused={onRefused}
      onClose={onClose}
    >
      {(field) => (
        <>
          <p>
            It leaves the register for everyone. The school keeps it, and the audit log shows your reason.
          </p>
          <TextAreaField label="Reason for archiving this record:" required {...field('reason')} />
        </>
      )}
    </SaveDialog>
  );
}
