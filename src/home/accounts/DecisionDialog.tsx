import { useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { type Decision, decideRegistration } from './api';
import { requestKind } from './RegistrationRequests';
import type { RegistrationRequest } from './records';

type Props = {
  request: RegistrationRequest;
  decision: Decision;
  onDecided: (message: string) => void;
  onClose: () => void;
};

export function DecisionDialog({ request, decision, onDecided, onClose }: Props) {
  const [note, setNote] = useState('');
  const { busy, outcome, run, clear } = useOperation();
  const approves = decision === 'approved';
  const label = approves ? 'Approve registration' : 'Reject registration';
  return (
    <FormDialog
      size="sm"
      eyebrow="Registration review"
      title={`${approves ? 'Approve' : 'Reject'} ${request.full_name || 'registration'}?`}
      submitLabel={busy ? 'Submitting…' : label}
      danger={!approves}
      busy={busy !== null}
      dismissible={!busy}
      onClose={onClose}
      onSubmit={() =>
        void run('decide', async () => onDecided(await decideRegistration(request.id, decision, note)))
      }
    >
      <p>
        {requestKind(request)} for <strong>{request.full_name}</strong>
        {request.section_name && ` · ${request.section_name}`}
      </p>
      <TextAreaField
        label="Review note (optional)"
        rows={4}
        maxLength={1000}
        value={note}
        disabled={busy !== null}
        onChange={(text) => {
          setNote(text);
          clear();
        }}
      />
      {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
    </FormDialog>
  );
}
