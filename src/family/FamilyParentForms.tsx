/*
 * Offers up to three separate forms about a parent or guardian: family status, guardianship of a
 * learner, and contact details. Which of them appear depends on the permissions of the record, of
 * the parent and of the children. All three are built on one frame, which handles submitting, the
 * error notice, the busy state and the report of unsaved input; each form adds its fields, its
 * starting values and its request. The calls onBusy, onTyped and onSaved carry what happens in a
 * form up to the dialog around it.
 */
import type { ReactNode } from 'react';
import type { Draft } from '@/app/http/recordsAt';
import { phoneHint } from '@/app/phoneHint';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { useUnsavedPart } from '@/app/ui/unsavedParts';
import { type FieldOf, type SaveFormOptions, useSaveForm } from '@/app/ui/useSaveForm';
import { nameGuardian, saveFamilyStatus, saveParentContact } from './api';
import {
  familyStatuses,
  type GuardianRelationship,
  guardianRelationships,
  notTheGuardian,
} from './familyChoices';
import { contactChange, contactFieldsOf, familyStatusOf, partnerOf } from './familyForms';
import { isMotherOrFather } from './familyMembers';
import type { FamilyChild, FamilyParent, FamilyRecord } from './familyRecord';

type FormProps = {
  parent: FamilyParent;
  record: FamilyRecord;
  /** One of the forms is being saved: the others wait. */
  busy: boolean;
  /**
   * Called with true before a request and with false after it, whether it succeeded or failed.
   */
  onBusy: (busy: boolean) => void;
  /**
   * Any change in a field calls this, even one that leads back to the stored value.
   */
  onTyped: () => void;
  onSaved: () => void;
};

/** What the reader may change about a parent or guardian. */
export function FamilyParentForms({ canEditContacts, ...form }: FormProps & { canEditContacts: boolean }) {
  const { parent, record } = form;
  const { canUpdateFamilyStatus } = record.permissions;
  // A missing canEdit counts as permission, here and for the children below; only an explicit
  // false takes the forms away.
  const { canEdit = true } = parent;
  // The guardian of a brother in another class can become this learner's too.
  const learners = record.children.filter((child) => child.canEdit ?? true);
  // The guardian form doesn't ask for the parent's canEdit, only for at least one learner who may
  // be edited. A guardian whose own data is closed to the reader can so still be named for a
  // learner. Mothers and fathers don't get this form at all.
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

/**
 * The onSaved of useSaveForm is taken out and replaced by that of FormProps, which takes no
 * arguments. The rest of its options pass through unchanged, so a form can use them without this
 * type naming them.
 */
type SavingFormProps<Item> = Pick<FormProps, 'busy' | 'onBusy' | 'onTyped' | 'onSaved'> &
  Omit<SaveFormOptions<Item, void>, 'onSaved'> & {
    /**
     * A function gets the current draft, for a button whose words depend on what is chosen.
     */
    action: string | ((draft: Draft<Item>) => string);
    children: (field: FieldOf<Item>) => ReactNode;
  };

/**
 * The item type is inferred from the record that a form hands in, which ties the names given to
 * field() to the fields of that record.
 */
function SavingForm<Item extends object>({
  action,
  busy,
  onBusy,
  onTyped,
  save,
  onSaved,
  children,
  ...options
}: SavingFormProps<Item>) {
  const form = useSaveForm<Item, void>({
    ...options,
    onSaved,
    // Wraps the request of the form in the busy state. finally also runs after a failure, so the
    // buttons don't stay locked, and it passes the error on, so that useSaveForm still learns of
    // it.
    save: async (draft, sent) => {
      onBusy(true);
      await save(draft, sent).finally(() => onBusy(false));
    },
  });
  // Reports this form to the UnsavedParts around it. The dialog depends on that to know whether
  // another form still holds something when one has been saved.
  useUnsavedPart(form.unsaved);
  return (
    <form
      className="family-form"
      onChange={onTyped}
      onSubmit={(event) => {
        // Without this the browser would send the form itself and load the page anew, and what
        // stands in the other forms would be lost.
        event.preventDefault();
        void form.submit(event.currentTarget);
      }}
    >
      {form.offer}
      {form.problem && <Notice tone="danger">{form.problem}</Notice>}
      {children(form.field)}
      <Button type="submit" busy={busy}>
        {busy ? 'Saving…' : typeof action === 'string' ? action : action(form.draft)}
      </Button>
    </form>
  );
}

/**
 * Wrapped in a scope key so that it can be spread into the options of a request. It names the
 * school and year of the record on display, so a change goes to the one that the reader has in
 * view.
 */
const scopeOf = ({ scope }: FamilyRecord) => ({
  scope: { school_id: scope.school.id, school_year_id: scope.schoolYear.id },
});
/**
 * Choices hold text, so the id is turned into a string here; whoever needs the number has to
 * convert it back, as the guardian form does.
 */
const choiceOf = ({ id, displayName }: { id: number; displayName: string }) => ({
  value: String(id),
  label: displayName,
});

/**
 * Saves the status and the other parent together. The choices leave out the parent being edited,
 * who can't be their own partner.
 */
function StatusForm({ parent, record, ...frame }: FormProps) {
  // No partner becomes an empty string, which is the blank choice "Not applicable". On saving, the
  // empty string is turned back into null.
  const partner = String(partnerOf(parent, record) ?? '');
  return (
    <SavingForm
      {...frame}
      action="Save family status"
      keepAs={`status of parent ${parent.id}`}
      fallback="The family status could not be updated."
      record={{ status: familyStatusOf(parent), related_parent_id: partner }}
      save={({ status, related_parent_id }, options) =>
        saveFamilyStatus(
          parent.id,
          { status, related_parent_id: related_parent_id || null },
          { ...options, ...scopeOf(record) },
        )
      }
    >
      {(field) => (
        <>
          <ChoiceField label="Family status" choices={familyStatuses} {...field('status')} />
          <ChoiceField
            label="Other parent, when applicable"
            blank="Not applicable"
            choices={record.parents.filter(({ id }) => id !== parent.id).map(choiceOf)}
            {...field('related_parent_id')}
          />
        </>
      )}
    </SavingForm>
  );
}

/**
 * Names this person as the guardian of one learner, or takes them off that learner's record. Both
 * go through the same request and differ only in the relationship sent. If there is just one
 * learner, that one is chosen from the start; with several the field begins empty and has to be
 * filled.
 */
function GuardianForm({ parent, record, learners, ...frame }: FormProps & { learners: FamilyChild[] }) {
  // The choice to be taken off is offered only for learners listed in mayLeave. The field's value
  // is text, hence Number: "12" finds 12 in the list, while an empty field gives 0. Without a
  // list, only the usual relationships are offered.
  const choicesFor = (learner: unknown) =>
    parent.mayLeave?.includes(Number(learner))
      ? [...guardianRelationships, notTheGuardian]
      : guardianRelationships;
  return (
    <SavingForm
      {...frame}
      action={({ guardian_relationship }) =>
        guardian_relationship === notTheGuardian.value
          ? 'Take off this learner’s record'
          : 'Mark as my guardian'
      }
      keepAs={`guardian ${parent.id} of learners ${learners.map(({ id }) => id)}`}
      fallback="The guardian relationship could not be saved."
      record={{
        learner: learners.length === 1 ? String(learners[0]?.id) : '',
        guardian_relationship: 'relative' as GuardianRelationship | typeof notTheGuardian.value,
      }}
      save={({ learner, guardian_relationship }) =>
        nameGuardian(Number(learner), { parent_id: parent.id, guardian_relationship }, scopeOf(record))
      }
    >
      {(field) => {
        // Both fields are fetched before the markup because they depend on each other: the learner
        // decides which relationships can be chosen.
        const learner = field('learner');
        const relationship = field('guardian_relationship');
        return (
          <>
            <ChoiceField
              label="Learner"
              required
              blank="Select learner"
              choices={learners.map(choiceOf)}
              {...learner}
              onChange={(chosen) => {
                // The learner is set first, then a choice that may no longer be on offer is taken
                // back. If "not the guardian" was chosen for learner 3 and the reader switches to
                // learner 5, the relationship returns to "relative", so a removal meant for one
                // child isn't sent for another. Other relationships stay as chosen.
                learner.onChange(chosen);
                // It was said of the other one.
                if (relationship.value === notTheGuardian.value) relationship.onChange('relative');
              }}
            />
            <ChoiceField
              label="Guardian relationship"
              required
              hint="A mother or father cannot be marked as guardian. New adult identities must first be verified by the school."
              choices={choicesFor(learner.value)}
              {...relationship}
            />
          </>
        );
      }}
    </SavingForm>
  );
}

/**
 * Works in two ways, depending on whether the reader may see the contacts. Who sees them edits the
 * full set; who doesn't can only add or replace something.
 */
function ContactForm({ parent, record, ...frame }: FormProps) {
  // Used twice: as the starting values of the form, and as the base against which a change is
  // measured on saving.
  const shown = contactFieldsOf(parent);
  const { canViewContacts } = record.permissions;
  return (
    <SavingForm
      {...frame}
      action="Update contact"
      keepAs={`contact of parent ${parent.id}`}
      fallback="The parent contact could not be updated."
      record={shown}
      save={async (fields, options) => {
        // The fields show what is on record here, so all of them are sent, and an emptied one is
        // meant as such.
        if (canViewContacts) return saveParentContact(parent.id, fields, { ...options, ...scopeOf(record) });
        // This reader can't see what is on record, so an empty field says nothing about it, and
        // the hint promises that it stays. Only the result of contactChange is sent, not the whole
        // form.
        const change = contactChange(shown, fields);
        // With nothing to change no request is made. The function still ends normally, so the form
        // doesn't treat it as a failure.
        if (Object.keys(change).length > 0) await saveParentContact(parent.id, change, scopeOf(record));
      }}
    >
      {(field) => (
        <>
          <TextField
            label="Contact number"
            type="tel"
            maxLength={30}
            hint={phoneHint(field('contact_number').value)}
            {...field('contact_number')}
          />
          <TextField
            label="Email"
            type="email"
            maxLength={150}
            hint={!canViewContacts && 'What you leave empty stays as it is on record.'}
            {...field('email')}
          />
        </>
      )}
    </SavingForm>
  );
}
