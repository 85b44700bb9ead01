/*
 * Shows one payment notice with its progress, facts and approval data, plus the learner register
 * for those who may see it. The register rows and filters are created here and handed down, so
 * that printing uses the same filtered rows as the table. The footer buttons follow the rights
 * carried by the notice, and most of them hand over to another dialog through the store. A
 * family's own balances are summed up in a separate notice above the register.
 */
import { momentText } from '@/app/dates/clock';
import { describeRequestError } from '@/app/http/reply';
import { useWorkspace } from '@/app/shell/workspace';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { grouped } from '@/app/ui/counted';
import { FactList } from '@/app/ui/FactList';
import { MetricTile } from '@/app/ui/MetricTile';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { moneyText, pesoText, sumOf } from '../money';
import { reviewPaymentNotice } from '../operations/notices';
import { printPaymentRegister } from '../operations/printRegister';
import { change, openDialog, useLoadedWorkspace, usePayments, usePaymentsStore } from '../operations/store';
import { payerCount, withHeldCash } from '../payers';
import type { MyBalance, PaymentNotice } from '../records';
import { approverText, dueDateText, noticePill, titleCaseCode } from '../rules/labels';
import { classesAsked } from '../rules/notices';
import { classesInRegister, registerRows } from '../rules/register';
import { LearnerPaymentRegister, type StatusChoice, useRegisterFilters } from './LearnerPaymentRegister';

/**
 * The status choice is owned by the caller, so it can stay in force when another contribution is
 * opened; the search text starts blank each time.
 */
type Props = { notice: PaymentNotice; registerStatus: StatusChoice; onClose: () => void };

/** One contribution: what it is, how far it is paid, and by whom. */
export function PaymentDetailsDialog({ notice, registerStatus, onClose }: Props) {
  const store = usePaymentsStore();
  const workspace = useLoadedWorkspace();
  const busy = usePayments((state) => state.busy !== null);
  // The message is shared through the store, so a failed operation elsewhere in the payments area
  // can show up here as well as a failed printout.
  const problem = usePayments((state) => state.problem);
  const { nimbraContext } = useWorkspace();
  const filters = useRegisterFilters(registerStatus);
  // Holds the rows before any filter. The register needs them that way to tell an empty search
  // result from a notice without learners.
  const rows = registerRows(notice, workspace.students);
  // A family account sees no register unless it may also collect for this notice; every other
  // account sees it. The print button follows the same rule.
  const showsRegister = notice.can_collect || !workspace.is_family;
  const { text, tone } = noticePill(notice);
  const { collected_count = 0, collected_total } = withHeldCash(notice);

  // Prints the rows that pass the current filters, while the total counts them all: with 40
  // learners of whom 12 match, 12 rows are printed along with a total of 40. Failures are caught
  // here because the button does not wait for the promise.
  async function print() {
    // Clears the earlier message first, so that it does not remain on view after a printout that
    // succeeds.
    change(store, { problem: '' });
    try {
      await printPaymentRegister(notice, filters.apply(rows), {
        school: nimbraContext.school,
        sections: classesInRegister(notice, workspace),
        total: rows.length,
      });
    } catch (failure) {
      change(store, { problem: describeRequestError(failure) });
    }
  }

  // Null, undefined and an empty string all give a dash, for example the approval date of a notice
  // that has not been approved.
  const moment = (iso: string | null | undefined) => (iso ? momentText(iso) : '—');
  // Only the approve button is blocked while an operation is running; the others stay usable. The
  // rights are checked one by one, so somebody may be able to collect without being able to edit
  // or archive. Facts about a package or a subgroup are left out altogether when the notice has
  // none.
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Class payment details"
      title={notice.title || 'Payment details'}
      onClose={onClose}
      footer={
        <>
          {showsRegister && <Button onClick={() => void print()}>Print official register</Button>}
          <Button onClick={onClose}>Close</Button>
          {notice.can_approve && (
            <Button variant="primary" disabled={busy} onClick={() => void reviewPaymentNotice(store, notice)}>
              Approve payment
            </Button>
          )}
          {notice.can_collect && (
            <Button
              variant="primary"
              onClick={() => openDialog(store, { kind: 'collect', notice: notice.id })}
            >
              Collect payment
            </Button>
          )}
          {notice.can_manage && (
            <>
              <Button onClick={() => openDialog(store, { kind: 'edit', notice: notice.id })}>
                Edit payment
              </Button>
              <Button
                variant="danger"
                onClick={() => openDialog(store, { kind: 'archive', notice: notice.id })}
              >
                Archive payment
              </Button>
            </>
          )}
        </>
      }
    >
      {problem && <Notice tone="danger">{problem}</Notice>}
      <div className="metric-strip">
        <MetricTile
          label={notice.is_per_parent ? 'Amount per family' : 'Amount per learner'}
          value={pesoText(notice.amount)}
        />
        <MetricTile label="Due date" value={dueDateText(notice.due_date)} />
        <MetricTile
          label="Collection progress"
          value={`${grouped(collected_count)} of ${grouped(payerCount(notice))}`}
        />
      </div>
      {notice.my_balances && notice.my_balances.length > 0 && <OwnBalance balances={notice.my_balances} />}
      {showsRegister && <LearnerPaymentRegister notice={notice} rows={rows} filters={filters} />}
      <h3>Description</h3>
      <p>{notice.description?.trim() || 'No description was provided for this payment.'}</p>
      <FactList
        facts={[
          ['Payment type', titleCaseCode(notice.category_type)],
          ...(notice.package_title
            ? ([['Contribution package', notice.package_title]] as [string, string][])
            : []),
          ...(notice.subgroup_title ? ([['Subgroup', notice.subgroup_title]] as [string, string][]) : []),
          [
            'Approval status',
            <Badge key="status" tone={tone}>
              {text}
            </Badge>,
          ],
          ['Created by', notice.created_by?.name ?? 'Nimbra user'],
          ['Approved by', approverText(notice)],
          ['Approval date', moment(notice.approved_at)],
          ['Date created', moment(notice.created_at)],
          ['Involved section(s)', classesAsked(notice, workspace).join(', ') || 'Linked class section'],
          ['Payment requirement', notice.mandatory ? 'Mandatory' : 'Voluntary / as authorized'],
          ['Total received', pesoText(collected_total)],
        ]}
      />
    </ModalDialog>
  );
}

/**
 * Adds up all balances of the viewer, and is rendered only when there is at least one. Official
 * figures come first, and the plain ones step in only where the official ones are null or
 * undefined, so an official balance of 0 stays 0.
 */
function OwnBalance({ balances }: { balances: readonly MyBalance[] }) {
  // Cash handed over but not yet approved keeps the official balance open. If 500 pesos are
  // pending with an official balance of 500 and a plain balance of 0, the title still says 500 and
  // the tone stays info, while the text adds that 500 awaits approval and 0 is left to pay.
  const pending = sumOf(balances, ({ pending_remittance_amount }) => pending_remittance_amount);
  const left = sumOf(balances, ({ balance }) => balance);
  const open = sumOf(balances, ({ official_balance, balance }) => official_balance ?? balance);
  const paid = sumOf(
    balances,
    ({ official_amount_paid, amount_paid }) => official_amount_paid ?? amount_paid,
  );
  // The tone follows the official balance alone, so it turns to success only when nothing is
  // officially open, even if there is nothing left to hand over.
  return (
    <Notice
      tone={open > 0 ? 'info' : 'success'}
      title={`Your official contribution balance ${moneyText(open)}`}
    >
      Officially paid: {moneyText(paid)}
      {pending > 0 &&
        ` · Cash recorded, awaiting GPTA treasurer approval: ${moneyText(pending)} · Left to pay: ${moneyText(left)}`}
    </Notice>
  );
}
