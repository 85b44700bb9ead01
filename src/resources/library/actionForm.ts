import { addDays } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import type { Choice } from '@/app/ui/ChoiceField';
import type { ReturnCondition } from '../conditions';
import { firstTicks, ticksAfter } from '../slips/conditionChecklist';
import type { LibraryAction, LibraryActionBody, LibraryAssignment, LibraryBorrowing } from './api';

/** What is done with a textbook or a loan, and to which. */
export type RecordAction =
  | { kind: 'assignment'; action: 'request_return' | 'returned'; record: LibraryAssignment }
  | { kind: 'loan'; action: 'release' | 'request_return' | 'returned'; record: LibraryBorrowing };

export const dueInAWeek = () => addDays(manilaDate(), 7);

export function actionChoices({
  kind,
  action,
}: Pick<RecordAction, 'kind' | 'action'>): Choice<LibraryAction>[] {
  if (action === 'release') return [{ value: 'release', label: 'Approve and release' }];
  if (action === 'request_return') {
    const label = kind === 'loan' ? 'Request return verification' : 'Request return';
    return [{ value: 'request_return', label }];
  }
  return [
    { value: 'returned', label: 'Returned' },
    { value: 'lost', label: 'Lost' },
    ...(kind === 'assignment' ? [{ value: 'damaged' as const, label: 'Damaged' }] : []),
  ];
}

/** The day that the reader has asked for, unless it has passed while the request waited. */
const dueDateOf = ({ due_date }: Partial<LibraryBorrowing>) =>
  due_date && due_date >= manilaDate() ? due_date : dueInAWeek();

/** The form as it opens: what is on record or reported of the book stands in it until the library finds otherwise. */
export function actionForm({ kind, action, record }: RecordAction): LibraryActionBody {
  const reported =
    record.return_condition ?? (kind === 'assignment' ? record.student_return_condition : null);
  const state = record.status === 'damaged' ? 'damaged' : reported === 'lost' ? 'lost' : action;
  const found = action === 'release' ? record.release_condition : reported;
  const condition = (found || 'good') as ReturnCondition;
  return {
    action: action === 'returned' ? state : action,
    condition,
    condition_checklist:
      (action === 'returned' && record.return_condition_checklist) || firstTicks(condition, 'book'),
    remarks: '',
    fine_amount: (kind === 'loan' && record.fine_amount) || 0,
    fine_paid: kind === 'loan' && Boolean(record.fine_amount && record.fine_paid),
    book_number: record.book_number ?? '',
    due_date: kind === 'loan' ? dueDateOf(record) : dueInAWeek(),
  };
}

/** What was noted of the book before: whoever takes it back compares it with that. */
export function notesBefore({ kind, record }: RecordAction): string {
  const notes = kind === 'assignment' ? [record.release_remarks, record.student_return_remarks] : [];
  return [...notes, record.remarks].filter(Boolean).join(' · ');
}

/** A book that is lost or damaged can't be in good condition as well. */
export function conditionAfter(action: LibraryAction, condition: ReturnCondition): ReturnCondition {
  if (action === 'lost' || action === 'damaged') return action;
  return condition === 'lost' ? 'good' : condition;
}

export const withCondition = (
  form: Pick<LibraryActionBody, 'condition' | 'condition_checklist'>,
  condition: ReturnCondition,
) => ({
  condition,
  condition_checklist: ticksAfter(form.condition_checklist, [form.condition, condition], 'book'),
});
