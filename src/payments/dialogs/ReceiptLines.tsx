/*
 * Edits a list of allocation lines, each made of a contribution, a learner and an amount. It holds
 * no state: each edit, removal or addition builds a new list and hands it to the caller, who
 * passes it back as the lines to show. The contribution limits which learners are offered, and
 * both together give the remaining balance that guides the amount. In distribution mode the
 * wording differs, and a change of choice keeps the amount.
 */
import { Plus, Trash2 } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { FindField } from '@/app/ui/FindField';
import { IconButton } from '@/app/ui/IconButton';
import { moneyText, pesoText } from '../money';
import type { PaymentLearner, PaymentNotice } from '../records';
import { emptyLine, mostLines, type ReceiptLine } from '../rules/breakdown';
import { covers, remainingBalance } from '../rules/households';
import { AmountField } from './NoticeFields';

type Props = {
  lines: readonly ReceiptLine[];
  /**
   * Receives the complete new list, not just the line that changed.
   */
  onChange: (lines: ReceiptLine[]) => void;
  notices: readonly PaymentNotice[];
  students: readonly PaymentLearner[];
  addLabel: string;
  /** Lines that are on a receipt already keep what still fits when one of their choices changes. */
  isDistribution?: boolean;
};

/** What a receipt covers, line by line. */
export function ReceiptLines(props: Props) {
  const { lines, onChange, notices, students, addLabel, isDistribution = false } = props;
  // Copies the changed line and leaves the others as they are. The copy matters because added
  // lines are all the same emptyLine object; writing into it would change each blank line at once.
  const change = (at: number, changes: Partial<ReceiptLine>) =>
    onChange(lines.map((line, index) => (index === at ? { ...line, ...changes } : line)));
  return (
    <>
      {lines.map((line, index) => {
        // Ids are compared as text because the lines hold the values of form fields. A line
        // without a choice finds no notice.
        const notice = notices.find(({ id }) => String(id) === line.payment_category_id);
        const everyone = isDistribution ? students : [];
        // Once a contribution is chosen, only the learners it covers are offered. Before that, a
        // distribution offers all students, while a claim offers none, which disables the learner
        // field.
        const learners = notice ? students.filter((learner) => covers(notice, learner)) : everyone;
        const learner = students.find(({ id }) => String(id) === line.student_id);
        // Counted in centavos, hence the division by 100 for the limit of the amount field: 12550
        // becomes 125.5 pesos.
        const remaining = remainingBalance(notice, learner);
        // Field names carry the position, such as lines.2.amount, to keep the rows apart. The last
        // line left can't be removed, and adding stops at mostLines.
        return (
          // A line has no identity but its place.
          // biome-ignore lint/suspicious/noArrayIndexKey: see above
          <div className="payment-form__line" key={index}>
            <ChoiceField
              name={`lines.${index}.payment_category_id`}
              label={isDistribution ? 'Payment' : 'Contribution'}
              required
              blank={isDistribution ? 'Select payment' : 'Select contribution'}
              choices={notices.map(({ id, title, amount, is_per_parent }) => ({
                value: String(id),
                label: isDistribution
                  ? `${title} · ${pesoText(amount)} · per ${is_per_parent ? 'parent' : 'student'}`
                  : `${title} · ${pesoText(amount)} / ${is_per_parent ? 'family' : 'student'}`,
              }))}
              value={line.payment_category_id}
              onChange={(payment_category_id) => {
                const next = notices.find(({ id }) => String(id) === payment_category_id);
                // Tested against the newly picked contribution; the notice found above is still
                // the former one.
                const keepsLearner = isDistribution && next && learner && covers(next, learner);
                // All three fields go in one call, because each call starts from the lines of this
                // render and a second would undo the first. On a distribution, a line of 500 moved
                // to a contribution that doesn't cover its learner loses the learner but keeps the
                // 500. On a claim both are emptied.
                change(index, {
                  payment_category_id,
                  student_id: keepsLearner ? line.student_id : '',
                  amount: isDistribution ? line.amount : '',
                });
              }}
            />
            <FindField
              name={`lines.${index}.student_id`}
              label={
                isDistribution
                  ? 'Learner / household representative'
                  : notice?.is_per_parent
                    ? 'Learner in family'
                    : 'Learner'
              }
              required
              placeholder="Type a learner name or LRN"
              disabled={learners.length === 0}
              choices={learners.map(({ id, name, section_name, lrn }) => ({
                value: String(id),
                label: [name, isDistribution && section_name, lrn].filter(Boolean).join(' · '),
              }))}
              value={line.student_id}
              onChange={(student_id) =>
                change(index, { student_id, amount: isDistribution ? line.amount : '' })
              }
            />
            <AmountField
              name={`lines.${index}.amount`}
              label={isDistribution ? 'Amount' : 'Amount allocated'}
              max={remaining ? remaining / 100 : undefined}
              hint={learner && `Remaining: ${moneyText(remaining)}`}
              value={line.amount}
              onChange={(amount) => change(index, { amount })}
            />
            <IconButton
              icon={Trash2}
              label={isDistribution ? 'Remove allocation' : `Remove contribution line ${index + 1}`}
              disabled={lines.length <= 1}
              onClick={() => onChange(lines.filter((_, at) => at !== index))}
            />
          </div>
        );
      })}
      <div>
        <Button
          size="sm"
          icon={Plus}
          disabled={lines.length >= mostLines}
          onClick={() => onChange([...lines, emptyLine])}
        >
          {addLabel}
        </Button>
      </div>
    </>
  );
}
