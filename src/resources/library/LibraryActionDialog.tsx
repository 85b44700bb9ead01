/*
 * Shows the dialog in which a book is released, asked back or taken back, and saves what was
 * noted. The action that opened it decides the headings and the fields, and actionForm supplies
 * the starting values. SaveDialog holds the draft; changes of action or condition pass through
 * withCondition, so that the fields depending on the condition follow in the same change.
 */
import { useState } from 'react';
import type { SaveOptions } from '@/app/http/recordsAt';
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { ChecklistField } from '../ChecklistField';
import type { ReturnCondition } from '../conditions';
import {
  actionChoices,
  actionForm,
  conditionAfter,
  notesBefore,
  type RecordAction,
  withCondition,
} from './actionForm';
import type { LibraryActionBody } from './api';
import { releaseConditions, returnConditions } from './vocabulary';

/**
 * Keyed by the action that opened the dialog, not by the one chosen later in its field.
 */
const headings = {
  release: { eyebrow: 'Borrowing approval', verb: 'Approve' },
  request_return: { eyebrow: 'Learner return request', verb: 'Request return' },
  returned: { eyebrow: 'Accountable return', verb: 'Process' },
};

type Props = {
  about: RecordAction;
  save: (body: LibraryActionBody, options: SaveOptions) => Promise<unknown>;
  onSaved: () => void;
  onRefused: () => void;
  onClose: () => void;
};

/** A book changes hands: its condition is noted, and who answers for it from now on. */
export function LibraryActionDialog({ about, save, onSaved, onRefused, onClose }: Props) {
  const { kind, action, record } = about;
  // Built once, on the first render: a new about doesn't reset the form, so another record needs a
  // newly mounted dialog.
  const [form] = useState(() => actionForm(about));
  // Shown as the hint under the remarks, and left out when there is nothing from before.
  const noted = notesBefore(about);
  const { eyebrow, verb } = headings[action];
  // Taken from about, so the layout stays put when another action is picked in the draft. A
  // release asks for the book number and due date and offers the release conditions; the others
  // offer the return conditions.
  const isRelease = action === 'release';
  // keepAs combines action, kind and id, such as "returned loan 7", so that drafts for different
  // actions on one record stay apart. For a lost book the checklist is hidden and sent as {},
  // while the draft itself isn't touched by that. The fine fields appear only when a loan is
  // returned, and "Fine paid" can be ticked only above zero: an empty amount counts as 0 and
  // disables it, 2.50 enables it.
  return (
    <SaveDialog
      eyebrow={eyebrow}
      title={`${verb} — ${record.book_title}`}
      submitLabel="Save and notify"
      keepAs={`${action} ${kind} ${record.id}`}
      record={form}
      // Nobody has looked at a book that is lost.
      save={(body, options) =>
        save(body.condition === 'lost' ? { ...body, condition_checklist: {} } : body, options)
      }
      onSaved={onSaved}
      onRefused={onRefused}
      onClose={onClose}
    >
      {(field, { draft, change }) => (
        <>
          <p className="form-grid__wide">
            <strong>{record.student_name || 'Learner'}</strong>
            {record.section_name && ` · ${record.section_name}`}
            {record.book_number && ` · Copy ${record.book_number}`}
          </p>
          <ChoiceField
            label="Action"
            {...field('action')}
            choices={actionChoices(about)}
            onChange={(chosen) =>
              change({ action: chosen, ...withCondition(draft, conditionAfter(chosen, draft.condition)) })
            }
          />
          {isRelease && (
            <>
              <TextField label="Book number" required maxLength={60} {...field('book_number')} />
              <DateField label="Due date" type="date" required {...field('due_date')} />
            </>
          )}
          <ChoiceField<ReturnCondition>
            label="Condition"
            choices={isRelease ? releaseConditions : returnConditions}
            {...field('condition')}
            onChange={(condition) => change(withCondition(draft, condition))}
          />
          {draft.condition !== 'lost' && (
            <ChecklistField
              label={isRelease ? 'Release condition checklist' : 'Return condition checklist'}
              kind="book"
              {...field('condition_checklist')}
            />
          )}
          {kind === 'loan' && action === 'returned' && (
            <>
              <TextField label="Fine amount" type="number" min={0} step={0.01} {...field('fine_amount')} />
              <Checkbox
                label="Fine paid"
                {...field('fine_paid')}
                value={draft.fine_paid && Number(draft.fine_amount) > 0}
                disabled={!(Number(draft.fine_amount) > 0)}
              />
            </>
          )}
          <TextAreaField
            className="form-grid__wide"
            label="Remarks"
            hint={noted && `Noted before: ${noted}`}
            rows={4}
            {...field('remarks')}
          />
        </>
      )}
    </SaveDialog>
  );
}
