/*
 * Lets a learner name the parents and guardian who aren't on record yet, and ask for a new surname
 * for a mother who is. Both go through `submit`, which sends a list of members, marks the request
 * as pending on the screen, then reloads and tells the parent component. While a request is
 * pending neither form is shown. The rows come from `edited` once something has changed, and from
 * the loaded record before that; text left unsent is kept per learner and offered again.
 */
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { type Operation, useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { bringIntoView } from '@/app/ui/bringIntoView';
import { Form } from '@/app/ui/Form';
import { StatePanel } from '@/app/ui/StatePanel';
import { useUnsavedPart } from '@/app/ui/unsavedParts';
import { useUnfinishedText } from '@/app/ui/useUnfinishedText';
import {
  type FamilyMember,
  type FamilyRelationship,
  getFamilyProfile,
  type SubmittedMember,
  submitFamily,
} from './api';
import { FamilyMemberFields } from './FamilyMemberFields';
import { blankFamilyMember, correctedMother, isFilledIn, trimmedMember } from './familyMembers';
import { SurnameCorrection } from './SurnameCorrection';
import './LearnerForms.css';

/**
 * Loading needs the learner and the school year; the school goes along only with a submission.
 */
export type LearnerOfFamily = { student_id: number; school_id: number; school_year_id: number };
/**
 * `onSubmitted` runs after the reload has ended, so a dialog that closes on it stays open until
 * then.
 */
type Props = { profile: LearnerOfFamily; onSubmitted?: () => void };

/**
 * The order in which the buttons for adding someone appear.
 */
const relationships: FamilyRelationship[] = ['mother', 'father', 'guardian'];

/** Learners name their parents and guardian; the school approves them. */
export function FamilyDetailsForm({ profile, onSubmitted }: Props) {
  const { student_id, school_id, school_year_id } = profile;
  const { data, error, loading, reload, change } = useLoad(
    (signal) => getFamilyProfile(student_id, school_year_id, signal),
    [student_id, school_year_id],
    { fallback: 'Family details could not be loaded.' },
  );
  const [edited, setMembers] = useState<FamilyMember[] | null>(null);
  // `edited` is null until a row is changed, added or removed, so the blank mother shown at the
  // start doesn't count as typed.
  const isTyped = Boolean(edited?.some(isFilledIn));
  const isPending = data?.request?.status === 'pending';
  // The text stays, since the submission may be returned; but leaving the page loses nothing.
  useUnsavedPart(isTyped && !isPending);
  const known = data?.relationships ?? [];
  const unfinished = useUnfinishedText({
    keepAs: `family of learner ${student_id}`,
    text: isTyped ? { edited } : null,
    // Some may be on record by now.
    goOn: (text) =>
      setMembers(text.edited?.filter(({ relationship }) => !known.includes(relationship)) ?? null),
  });
  // Two operations, so that each form shows its own outcome. `submit` also tells by them which
  // form was sent.
  const naming = useOperation();
  const correcting = useOperation();
  // Only a submission made here scrolls the notice into view; a request that was already pending
  // when the page loaded doesn't.
  const [isSentNow, setSentNow] = useState(false);
  // Null means untouched, and the field then shows the surname on record. An emptied field is ''
  // and stays empty, since `??` passes over null and undefined only.
  const [surname, setSurname] = useState<string | null>(null);

  // The hooks stand above this return because React needs the same ones in every render.
  if (!data) {
    return error ? (
      <StatePanel type="error" compact message={error} onRetry={reload} retrying={loading} />
    ) : (
      <p role="status">Loading family details…</p>
    );
  }

  const missing = relationships.filter((relationship) => !known.includes(relationship));
  // A mother who isn't on record gets a blank row without being asked for. If she is, the list
  // starts empty and the submit button waits for a first member.
  const members = edited ?? (known.includes('mother') ? [] : [blankFamilyMember('mother')]);
  const { mother } = data;
  // One submission at a time: while either form is being sent, both are disabled.
  const isBusy = naming.busy !== null || correcting.busy !== null;
  const typedSurname = surname ?? mother?.lastname ?? '';
  // An emptied field corrects nothing, and would have the others refused.
  const corrected =
    mother && !['', mother.lastname].includes(typedSurname.trim())
      ? [correctedMother(mother, typedSurname)]
      : [];

  // The naming form sends its rows first and a corrected mother last, so each row's index in
  // `sent` is the `place` its fields are named by. The correction form sends the mother alone.
  async function submit(operation: Operation, sent: SubmittedMember[], fallback: string) {
    const isSent = await operation.run(
      'submit',
      () => submitFamily(student_id, { school_id, school_year_id, members: sent }).then(() => undefined),
      fallback,
    );
    // After a failure nothing is cleared, so the same text can be sent again.
    if (!isSent) return;
    // The reply with what is on record may take a while, or get lost.
    change((was) => ({ ...was, request: { status: 'pending' } }));
    // Back to null, so that the field follows the record again.
    setSurname(null);
    // With the surname alone, the others wait for the school's decision.
    if (operation === naming) {
      unfinished.end();
      setMembers(null);
    }
    setSentNow(true);
    // The pending status set above already hides the forms while this runs.
    await reload();
    onSubmitted?.();
  }
  // It maps `members`, not `edited`, so the first change to the blank mother puts her row into the
  // state. The relationship can serve as the key because a button for adding one is shown only
  // while no row has it.
  const replace = (changed: FamilyMember) =>
    setMembers(members.map((member) => (member.relationship === changed.relationship ? changed : member)));

  return (
    <section className="learner-form">
      <div>
        <p className="eyebrow">Verified family record</p>
        <h3>Manage parents and guardian</h3>
      </div>
      <p>
        Complete these details for PTA, payments, and the parent directory. Your adviser and school records
        staff will review new family links before they appear.
      </p>
      {data.request && (
        <p>
          Latest submission: <strong>{data.request.status}</strong>
          {data.request.review_note && ` · ${data.request.review_note}`}
        </p>
      )}
      {isPending && (
        <p ref={isSentNow ? bringIntoView : undefined}>
          Your adviser has been notified. The family tree will update after approval.
          {isTyped &&
            ' Whoever else you have named was not sent. You find them here again once the surname is decided on.'}
        </p>
      )}
      {!isPending && missing.length > 0 && (
        <Form
          outcome={naming.outcome}
          onSubmit={() =>
            void submit(
              naming,
              [...members.map(trimmedMember), ...corrected],
              'Family details could not be submitted.',
            )
          }
        >
          {unfinished.offer}
          {members.map((member, index) => (
            <FamilyMemberFields
              key={member.relationship}
              member={member}
              place={index}
              disabled={isBusy}
              onChange={replace}
              onRemove={() => setMembers(members.filter((other) => other !== member))}
            />
          ))}
          <div className="learner-form__actions">
            {missing
              .filter(
                (relationship) =>
                  relationship !== 'mother' &&
                  !members.some((member) => member.relationship === relationship),
              )
              .map((relationship) => (
                <Button
                  key={relationship}
                  disabled={isBusy}
                  onClick={() => setMembers([...members, blankFamilyMember(relationship)])}
                >
                  Add {relationship}
                </Button>
              ))}
            <Button type="submit" variant="primary" disabled={isBusy || members.length === 0}>
              {naming.busy ? 'Submitting…' : 'Submit for school approval'}
            </Button>
          </div>
        </Form>
      )}
      {!isPending && mother && (
        <SurnameCorrection
          surname={mother.lastname}
          value={typedSurname}
          onChange={setSurname}
          disabled={isBusy}
          outcome={correcting.outcome}
          onRequest={() =>
            void submit(correcting, corrected, 'The surname correction could not be submitted.')
          }
        />
      )}
    </section>
  );
}
