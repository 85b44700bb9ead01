/*
 * Shows one person of a family in a dialog: a learner to read only, a parent or guardian also with
 * forms to change what the reader may change. The facts are gathered by plain functions that leave
 * out what the record doesn't hold. For a parent, the dialog keeps the state that the forms share:
 * whether one is being saved, whether something was saved, and whether it should now close. It
 * closes by itself only when a save has succeeded and no other form still holds unsaved input.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { Badge } from '@/app/ui/Badge';
import { FactList } from '@/app/ui/FactList';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { PersonPhoto } from '@/app/ui/PersonPhoto';
import { UnsavedParts, useHeldParts } from '@/app/ui/unsavedParts';
import { FamilyParentForms } from './FamilyParentForms';
import type { FamilyPerson } from './FamilyTree';
import { classOf, type FamilyMember, statusWords } from './familyMembers';
import type { FamilyParent, FamilyRecord } from './familyRecord';

/**
 * The caller gets exactly one of two answers at the end: onClose when nothing was changed, onSaved
 * when the record it holds is out of date.
 */
type Props = {
  person: FamilyPerson;
  record: FamilyRecord;
  canEditContacts: boolean;
  onClose: () => void;
  /** The record has changed on the server. */
  onSaved: () => void;
};
type Fact = readonly [string, ReactNode];

/** What the reader may know of one person of the family, and change. */
export function FamilyMemberDialog({ person, ...dialog }: Props) {
  return 'parent' in person ? (
    <ParentDialog parent={person.parent} {...dialog} />
  ) : (
    <LearnerDialog member={person.member} onClose={dialog.onClose} />
  );
}

type ParentProps = Omit<Props, 'person'> & { parent: FamilyParent };

function ParentDialog({ parent, record, canEditContacts, onClose, onSaved }: ParentProps) {
  // Shared by all the forms, and it also keeps the dialog from being dismissed while a request is
  // under way.
  const [busy, setBusy] = useState(false);
  // Stays true after the first save, whatever is typed later. Closing by hand then still goes
  // through onSaved, so the caller learns of the change even if another form was abandoned.
  const [isSaved, setSaved] = useState(false);
  /** Only a save closes it: a field may also be emptied to be typed anew. */
  const [closes, setCloses] = useState(false);
  // Each form has a button of its own: what stands in another one stays until that is saved, too.
  const { unsaved, holdPart } = useHeldParts();
  // Whether a form still holds input is reported by the form itself and may change only after its
  // save, so closing waits in an effect for both. Say the status is saved while a new phone number
  // stands in the contact form: closes is true, unsaved too, and the dialog stays with the
  // warning. Once the number is saved, unsaved turns false and onSaved runs. If the reader types
  // again first, closes falls back to false, and undoing that typing doesn't shut the dialog.
  useEffect(() => {
    if (closes && !unsaved) onSaved();
  }, [closes, unsaved, onSaved]);
  return (
    <ModalDialog
      open
      size="sm"
      eyebrow="Parent / guardian"
      title={parent.displayName}
      dismissible={!busy}
      unsaved={unsaved}
      onClose={isSaved ? onSaved : onClose}
    >
      <PersonPhoto
        className="family-tree__portrait"
        parentId={parent.id}
        ready={parent.profilePhotoReady}
        name={parent.displayName}
      />
      {parent.ptaBadges.length > 0 && (
        <p className="family-tree__badges">
          {parent.ptaBadges.map(({ type, position }) => (
            <Badge key={`${type} ${position}`} tone={type === 'GPTA' ? 'success' : 'info'}>
              {type} · {position}
            </Badge>
          ))}
        </p>
      )}
      <FactList facts={parentFacts(parent)} />
      {!record.permissions.canViewContacts && <p>Contact details are hidden for this role.</p>}
      {isSaved && unsaved && (
        <Notice tone="warning">That is saved. What else you have changed here isn’t yet.</Notice>
      )}
      <UnsavedParts value={holdPart}>
        <FamilyParentForms
          parent={parent}
          record={record}
          canEditContacts={canEditContacts}
          busy={busy}
          onBusy={setBusy}
          onTyped={() => setCloses(false)}
          onSaved={() => {
            // Two states for one event, because they end differently: typing takes back the wish
            // to close, but not the fact that the server's record has changed.
            setSaved(true);
            setCloses(true);
          }}
        />
      </UnsavedParts>
    </ModalDialog>
  );
}

/**
 * Nothing can be typed here, so it needs none of the care for unsaved input that the parent's
 * dialog takes.
 */
function LearnerDialog({ member, onClose }: { member: FamilyMember; onClose: () => void }) {
  return (
    <ModalDialog open size="sm" eyebrow={member.kind} title={member.displayName} onClose={onClose}>
      <LearnerPhoto
        className="family-tree__portrait"
        studentId={member.id}
        ready={member.profilePhotoReady}
        name={member.displayName}
      />
      <FactList facts={memberFacts(member)} />
    </ModalDialog>
  );
}

/**
 * The order in which the facts are pushed is the order in which they are listed. The role is
 * always there; the rest depends on what the record holds for this reader.
 */
function parentFacts({ relationshipLabels, profile, contacts }: FamilyParent): Fact[] {
  const facts: Fact[] = [['Role', 'Parent / guardian']];
  if (relationshipLabels.length > 0) facts.push(['Relationship', relationshipLabels.join(' · ')]);
  // Without a profile the whole group is left out, instead of rows that have only a label.
  if (profile) {
    // The && keeps a missing family status away from statusWords, and the filter below drops
    // whichever part is empty, so that no separator is left dangling beside a single one.
    const status = [profile.status, profile.familyStatus && statusWords(profile.familyStatus)];
    facts.push(
      ['Sex', profile.sex],
      ['Occupation', profile.occupation],
      ['Education level', profile.educationLevel],
      ['Monthly income', profile.monthlyIncome],
      ['Status', status.filter(Boolean).join(' · ')],
      ['Address', profile.address],
    );
  }
  // Label and address scheme for each type. "as const" keeps each entry a pair, so that taking it
  // apart below gives two strings for certain.
  const links = { phone: ['Phone', 'tel:'], email: ['Email', 'mailto:'] } as const;
  // The loop fixes the order, phone before email, however the contacts are sorted. All contacts of
  // a type share one fact: two numbers and one email make two rows, the first with two links.
  for (const type of ['phone', 'email'] as const) {
    const own = contacts.filter((contact) => contact.type === type);
    const [label, scheme] = links[type];
    if (own.length > 0) {
      facts.push([
        label,
        own.map(({ value }) => (
          <a key={value} href={`${scheme}${value}`}>
            {value}
          </a>
        )),
      ]);
    }
  }
  return facts;
}

/**
 * Serves members of different shapes: some carry a relationship or a list of school years, others
 * don't. The "in" checks ask for the field before reading it and narrow the type at the same time.
 */
function memberFacts(member: FamilyMember): Fact[] {
  const { kind, schoolYear, isActive, enrollmentStatus } = member;
  const facts: Fact[] = [['Role', kind]];
  if ('relationship' in member) facts.push(['Relationship', member.relationship.label]);
  facts.push(['Class', classOf(member)]);
  if (schoolYear) facts.push(['Latest school year', schoolYear.label]);
  // An active learner is shown as "Active" whatever the status says; otherwise the status appears
  // in its own words. Without any status the row is left out, even for an active learner.
  if (enrollmentStatus) facts.push(['Learner status', isActive ? 'Active' : enrollmentStatus]);
  // The field may be absent or an empty list, and in both cases the row is left out.
  if ('schoolYears' in member && member.schoolYears.length > 0) {
    facts.push(['Enrollment history', member.schoolYears.map(({ label }) => label).join(' · ')]);
  }
  return facts;
}
