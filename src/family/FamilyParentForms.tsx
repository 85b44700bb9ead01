import { type ComponentProps, type FormEvent, type ReactNode, useState } from 'react';
import type { Operation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { nameGuardian, saveFamilyStatus, saveParentContact } from './api';
import { familyStatuses, type GuardianRelationship, guardianRelationships } from './familyChoices';
import { contactChange, contactFieldsOf, familyStatusOf, partnerOf } from './familyForms';
import { isMotherOrFather } from './familyMembers';
import type { FamilyChild, FamilyParent, FamilyRecord } from './familyRecord';

type Props = {
  parent: FamilyParent;
  record: FamilyRecord;
  canEditContacts: boolean;
  /** The dialog's own: its forms save one at a time. */
  operation: Operation;
  onSaved: () => void;
};

type Frame = Omit<ComponentProps<typeof SavingForm>, 'children'>;
type FormProps = Pick<Props, 'parent' | 'record'> & {
  frame: (action: string, fallback: string, save: () => Promise<void>) => Frame;
};

/** What the reader may change about a parent or guardian. */
export function FamilyParentForms({ parent, record, canEditContacts, operation, onSaved }: Props) {
  const { busy, outcome, run } = operation;
  const [last, setLast] = useState('');
  const frame: FormProps['frame'] = (action, fallback, save) => ({
    action,
    busy: busy !== null,
    error: outcome?.failed && last === action ? outcome.text : '',
    onSubmit: async () => {
      setLast(action);
      if (await run(action, save, fallback)) onSaved();
    },
  });
  const { canUpdateFamilyStatus } = record.permissions;
  const form = { parent, record, frame };
  const { canEdit = true } = parent;
  // The guardian of a brother in another class can become this learner's too.
  const learners = record.children.filter((child) => child.canEdit ?? true);
  return (
    <>
      {canEdit && canUpdateFamilyStatus && <StatusForm {...form} />}
      {canUpdateFamilyStatus && !isMotherOrFather(parent) && learners.length > 0 && (
        <GuardianForm {...form} learners={learners} />
      )}
      {canEdit && canEditContacts && <ContactForm {...form} />}
    </>
  );
}

type SavingFormProps = {
  action: string;
  busy: boolean;
  error: string;
  onSubmit: () => void;
  children: ReactNode;
};

function SavingForm({ action, busy, error, onSubmit, children }: SavingFormProps) {
  function submit(event: FormEvent) {
    event.preventDefault();
    onSubmit();
  }
  return (
    <form className="family-form" onSubmit={submit}>
      {error && <Notice tone="danger">{error}</Notice>}
      {children}
      <Button type="submit" busy={busy}>
        {busy ? 'Saving…' : action}
      </Button>
    </form>
  );
}

const scopeOf = ({ scope }: FamilyRecord) => ({
  scope: { school_id: scope.school.id, school_year_id: scope.schoolYear.id },
});
const choiceOf = ({ id, displayName }: { id: number; displayName: string }) => ({
  value: String(id),
  label: displayName,
});

function StatusForm({ parent, record, frame }: FormProps) {
  const [status, setStatus] = useState(familyStatusOf(parent));
  const [partner, setPartner] = useState(String(partnerOf(parent, record) ?? ''));
  const save = () =>
    saveFamilyStatus(parent.id, { status, related_parent_id: partner || null }, scopeOf(record));
  return (
    <SavingForm {...frame('Save family status', 'The family status could not be updated.', save)}>
      <ChoiceField label="Family status" choices={familyStatuses} value={status} onChange={setStatus} />
      <ChoiceField
        label="Other parent, when applicable"
        blank="Not applicable"
        choices={record.parents.filter(({ id }) => id !== parent.id).map(choiceOf)}
        value={partner}
        onChange={setPartner}
      />
    </SavingForm>
  );
}

function GuardianForm({ parent, record, learners, frame }: FormProps & { learners: FamilyChild[] }) {
  const [learner, setLearner] = useState(learners.length === 1 ? String(learners[0]?.id) : '');
  const [relationship, setRelationship] = useState<GuardianRelationship>('relative');
  const guardian = { parent_id: parent.id, guardian_relationship: relationship };
  const save = () => nameGuardian(Number(learner), guardian, scopeOf(record));
  return (
    <SavingForm {...frame('Mark as my guardian', 'The guardian relationship could not be saved.', save)}>
      <ChoiceField
        label="Learner"
        required
        blank="Select learner"
        choices={learners.map(choiceOf)}
        value={learner}
        onChange={setLearner}
      />
      <ChoiceField
        label="Guardian relationship"
        required
        hint="A mother or father cannot be marked as guardian. New adult identities must first be verified by the school."
        choices={guardianRelationships}
        value={relationship}
        onChange={setRelationship}
      />
    </SavingForm>
  );
}

function ContactForm({ parent, record, frame }: FormProps) {
  const shown = contactFieldsOf(parent);
  const [fields, setFields] = useState(shown);
  const save = async () => {
    const change = contactChange(shown, fields);
    if (Object.keys(change).length > 0) await saveParentContact(parent.id, change, scopeOf(record));
  };
  return (
    <SavingForm {...frame('Update contact', 'The parent contact could not be updated.', save)}>
      <TextField
        label="Contact number"
        type="tel"
        maxLength={30}
        value={fields.contact_number}
        onChange={(contact_number) => setFields({ ...fields, contact_number })}
      />
      <TextField
        label="Email"
        type="email"
        maxLength={150}
        hint={!record.permissions.canViewContacts && 'What you leave empty stays as it is on record.'}
        value={fields.email}
        onChange={(email) => setFields({ ...fields, email })}
      />
    </SavingForm>
  );
}
