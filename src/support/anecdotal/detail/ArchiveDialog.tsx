import { useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { archiveAnecdotalRecord } from '../api';

type Props = { id: number; reference?: string; onArchived: () => void; onClose: () => void };

export function ArchiveDialog({ id, reference, onArchived, onClose }: Props) {
  const [reason, setReason] = useState('');
  const { run, busy, outcome } = useOperation();
  return (
    <FormDialog
      size="sm"
      title={`Archive ${reference ?? 'record'}`}
      submitLabel="Archive"
      danger
      busy={busy !== null}
      onClose={onClose}
      onSubmit={async () => {
        if (await run('archive', async () => void (await archiveAnecdotalRecord(id, reason)))) onArchived();
      }}
    >
      {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
      <p>It leaves the register for everyone. The school keeps it, with your reason.</p>
      <TextAreaField
        label="Reason for archiving this record:"
        required
        rows={3}
        value={reason}
        onChange={setReason}
      />
    </FormDialog>
  );
}
