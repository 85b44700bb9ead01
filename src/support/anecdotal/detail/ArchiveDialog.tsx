import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { archiveAnecdotalRecord } from '../api';

type Props = { id: number; reference?: string; onArchived: () => void; onClose: () => void };

export function ArchiveDialog({ id, reference, onArchived, onClose }: Props) {
  return (
    <SaveDialog
      size="sm"
      title={`Archive ${reference ?? 'record'}`}
      submitLabel="Archive"
      busyLabel="Archiving…"
      danger
      keepAs={`archiving of anecdotal record ${id}`}
      record={{ reason: '' }}
      save={({ reason }) => archiveAnecdotalRecord(id, reason)}
      onSaved={onArchived}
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
