import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { resolveAnecdotalRecord } from '../api';

type Props = { id: number; reference?: string; onResolved: () => void; onClose: () => void };

export function ResolveDialog({ id, reference, onResolved, onClose }: Props) {
  return (
    <SaveDialog
      size="sm"
      title={`Resolve ${reference ?? 'record'}`}
      submitLabel="Resolve"
      busyLabel="Resolving…"
      keepAs={`resolution of anecdotal record ${id}`}
      record={{ summary: '' }}
      save={({ summary }) => resolveAnecdotalRecord(id, summary)}
      onSaved={onResolved}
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
