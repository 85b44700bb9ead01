/*
 * A dialog with two ways to say who came for one learner. Pressing a family member, or the button
 * for nobody, passes an id or null to onChoose and sends nothing from here. The form for anyone
 * else is sent from here by addWalkIn through useSaveForm, and onAdded follows once that is saved.
 * Cancelling or closing the dialog discards the draft.
 */
import { useWorkspace } from '@/app/shell/workspace';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { useSaveForm } from '@/app/ui/useSaveForm';
import { addWalkIn, type WalkInForm } from './api';
import type { RosterLearner } from './attendance';
import { walkInRelationships } from './choices';
import type { PtaMeeting } from './records';

type Props = {
  meeting: PtaMeeting;
  learner: RosterLearner;
  /** Null when nobody came after all. */
  onChoose: (parent: number | null) => void;
  /**
   * Called when the entry is already saved, unlike onChoose, which hands over a choice that the
   * caller has still to record.
   */
  onAdded: () => void;
  onClose: () => void;
};

/**
 * The relationship_other field is shown only while the relationship is 'other'. Choosing a
 * different one empties it in the same change, so text from a field that is no longer shown isn't
 * sent along.
 */
const blank: WalkInForm = { attendee_name: '', relationship: '', relationship_other: '', notes: '' };

/** Who came for a learner: someone of the family with one press, or anyone else by name. */
export function AttendancePicker({ meeting, learner, onChoose, onAdded, onClose }: Props) {
  const { nimbraContext } = useWorkspace();
  const { student_id, section_id, family } = learner;
  // The key names both the meeting and the learner, so what is typed for one learner has a place
  // of its own, apart from other learners and other meetings.
  const { field, draft, change, submit, busy, problem, unsaved, offer, discard } = useSaveForm({
    keepAs: `attendee of meeting ${meeting.id} for learner ${learner.student_id}`,
    record: blank,
    // The ids and the learner's name are added only when saving, so the draft holds just the four
    // fields that are typed or chosen. The school year's id is undefined when the workspace has no
    // year.
    save: (entry, options) =>
      addWalkIn(
        meeting.id,
        {
          ...(entry as WalkInForm),
          student_id,
          section_id,
          learner_name: learner.learner,
          school_year_id: nimbraContext.school_year?.id,
        },
        options,
      ),
    onSaved: onAdded,
  });
  // The Cancel button and the dialog's own closing both come through here, so neither leaves the
  // draft behind.
  function close() {
    discard();
    onClose();
  }
  // Nobody can be chosen only where there is a mark to take back: statuses of null and 'present'
  // offer the button, two nulls don't.
  const isListed = family.some(({ attendance_status }) => attendance_status === 'present');
  return (
    <ModalDialog
      open
      eyebrow="PTA attendance"
      title={`Who attended for ${learner.spoken_name}?`}
      unsaved={unsaved}
      dismissible={!busy}
      onClose={close}
      footer={
        <Button disabled={busy} onClick={close}>
          Cancel
        </Button>
      }
    >
      <div className="pta-family">
        {family.length > 0 && <p>Choose the attending family member. Saving is automatic.</p>}
        {family.map(({ parent_id, parent, relationship, attendance_status }) => (
          <button
            key={parent_id}
            type="button"
            className="pta-family__member"
            disabled={busy}
            onClick={() => onChoose(parent_id)}
          >
            <span>
              <strong>{parent}</strong>
              <small>{relationship}</small>
            </span>
            {attendance_status === 'present' && <Badge tone="success">Present</Badge>}
          </button>
        ))}
        {isListed && (
          <Button disabled={busy} onClick={() => onChoose(null)}>
            Nobody attended
          </Button>
        )}
      </div>
      <form
        onSubmit={(event) => {
          // The first call keeps the browser from loading a new page, and the second keeps the
          // event from a submit handler further up the React tree. The form is read from the event
          // at once, since currentTarget is set only while the event is being handled.
          event.preventDefault();
          event.stopPropagation();
          void submit(event.currentTarget);
        }}
      >
        <h3>Other attendee</h3>
        <p>Use this when the person is not listed above.</p>
        {offer}
        <fieldset className="form-grid" disabled={busy}>
          <TextField
            label="Complete name"
            required
            minLength={3}
            maxLength={180}
            {...field('attendee_name')}
          />
          <ChoiceField
            label="Family relationship"
            required
            blank="Select relationship"
            choices={walkInRelationships}
            {...field('relationship')}
            value={draft.relationship as (typeof walkInRelationships)[number]['value']}
            onChange={(relationship) =>
              change({ relationship, ...(relationship !== 'other' && { relationship_other: '' }) })
            }
          />
          {draft.relationship === 'other' && (
            <TextField
              label="Specify relationship"
              required
              maxLength={80}
              {...field('relationship_other')}
            />
          )}
          <TextAreaField label="Notes (optional)" maxLength={500} {...field('notes')} />
        </fieldset>
        {problem && <Notice tone="danger">{problem}</Notice>}
        <Button type="submit" variant="primary" busy={busy}>
          Mark other attendee present
        </Button>
      </form>
    </ModalDialog>
  );
}
