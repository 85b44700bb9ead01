/*
 * Runs the learner's borrowing page: the list of own loans, the request form and the return. A
 * single dialog state says which dialog is open, so opening one replaces another. Each load brings
 * loans and options together; the options settle the class in the form and set off the location
 * check. Both writes go through perform and get their location from withLocation, and on success
 * they change the dialog and reload the list.
 */
import { PackagePlus, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { useUnfinishedText } from '@/app/ui/useUnfinishedText';
import { WorkPage } from '@/app/ui/WorkPage';
import { selfBorrowFormDefaults } from '../../inventory/formDefaults';
import { useActions } from '../../useActions';
import { useLinkedTransaction } from '../../useLinkedTransaction';
import { withLocation } from '../../withLocation';
import { getOwnBorrowing, requestItem, requestReturn } from '../api';
import type { BorrowingRequest } from '../records';
import { BorrowerCard } from './BorrowerCard';
import { BorrowItemDialog } from './BorrowItemDialog';
import { CreatedRequestDialog } from './CreatedRequestDialog';
import { LocationBanner } from './LocationBanner';
import { OwnLoans } from './OwnLoans';
import { OwnRequestDialog } from './OwnRequestDialog';
import { ReturnRequestDialog } from './ReturnRequestDialog';
import { isBegun, selectSchedule, settledSchedule } from './selfBorrowForm';
import { useOwnBorrowing } from './useOwnBorrowing';
import { useSchoolLocation } from './useSchoolLocation';

/**
 * Three kinds carry the request they are about; "borrow" carries none, because its fields live in
 * the form state.
 */
type OpenDialog = { kind: 'created' | 'view' | 'return'; request: BorrowingRequest } | { kind: 'borrow' };

/** What a learner borrows for a class, from the request to the return. */
export function SelfBorrowingPage() {
  const [page, setPage] = useState(1);
  // Held by the page and not by the borrow dialog, so closing that dialog and opening it again
  // keeps what was typed.
  const [form, setForm] = useState(selfBorrowFormDefaults);
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  // The callback runs after each load that wasn't aborted, also on another page of the list. It
  // updates from the previous form because the learner may have typed while the load was under
  // way. If the class stays the same, selectSchedule returns the same form and the chosen
  // signatory survives.
  const { loans, options, loads } = useOwnBorrowing(page, ({ schedules }) =>
    setForm((was) => selectSchedule(was, settledSchedule(schedules, was.schedule_key))),
  );
  // Restored text has its class settled again. Before the options have loaded the list of classes
  // is empty and the key becomes ''; the callback of the next load then picks a class.
  const { offer } = useUnfinishedText({
    keepAs: 'own borrowing request',
    text: isBegun(form) ? form : null,
    // The class of that day may be over.
    goOn: (text) =>
      setForm(selectSchedule(text, settledSchedule(options?.schedules ?? [], text.schedule_key))),
  });
  const { place, verify } = useSchoolLocation(options, loads);
  const { busy, form: write, perform, message, announce } = useActions();
  useLinkedTransaction(getOwnBorrowing, ({ request }) => request && setDialog({ kind: 'view', request }));
  const close = () => setDialog(null);
  // False while the location is being checked as well as on an error. If it turns false with the
  // borrow dialog open, the dialog stays open and gets disabled.
  const isAtSchool = place.status === 'ready';

  function submitRequest() {
    // The label and the custodian's id and name serve only the form and are left out of what is
    // sent. The item_id is taken out as well, so that the check below narrows it from null before
    // it goes back in.
    const { item_label, custodian_user_id, custodian_name, item_id, ...sent } = form;
    // Typed text that matches no offered label has a null item_id, so it stops here, before
    // anything is sent.
    if (!item_id) {
      const text = 'Choose an available item from the combo-box suggestions.';
      return announce({ type: 'error', title: 'Select an item', text });
    }
    const failed = { title: 'Borrowing request failed', fallback: 'Your request could not be saved.' };
    // A failure inside the callback skips the steps after it, so the dialog and the typed form
    // stay as they were.
    void perform(failed, async () => {
      const { request } = await withLocation((location) => requestItem({ item_id, ...sent, location }));
      // A reply without a request closes the form, as there is nothing to confirm with.
      setDialog(request ? { kind: 'created', request } : null);
      // The item, purpose and other fields go back to their defaults, but the class is carried
      // over for a further request in the same period.
      setForm({ ...selfBorrowFormDefaults, schedule_key: form.schedule_key });
      void loans.reload();
      return {
        type: 'success',
        title: 'Borrowing request submitted',
        text: 'Your request is connected to the selected class period and is waiting for approval and release.',
      };
    });
  }

  // Returns the promise of perform, unlike submitRequest, because ReturnRequestDialog waits for
  // the answer before it drops the kept text.
  function submitReturn(
    { id }: BorrowingRequest,
    report: Omit<Parameters<typeof requestReturn>[1], 'location'>,
  ) {
    const failed = { title: 'Return could not be recorded', fallback: 'Please try the return again.' };
    // Closing comes after the request has gone through; a refused return leaves the dialog open
    // with its entries.
    return perform(failed, async () => {
      await withLocation((location) => requestReturn(id, { ...report, location }));
      close();
      void loans.reload();
      return {
        type: 'success',
        title: 'Return recorded',
        text: 'The item is waiting for the custodian or assigned teacher to verify and accept the return.',
      };
    });
  }

  return (
    <WorkPage
      eyebrow="Personal inventory borrowing"
      title="My borrowing"
      about="Request one item while you are verified inside the school. Select today’s authorized class so the subject teacher and distinct workshop or laboratory custodian remain accountable signatories."
      actions={
        <>
          <Button icon={RefreshCw} disabled={loans.loading || busy} onClick={() => void loans.reload()}>
            Refresh
          </Button>
          <Button
            variant="primary"
            icon={PackagePlus}
            disabled={!options?.schedules.length || !isAtSchool}
            onClick={() => setDialog({ kind: 'borrow' })}
          >
            Borrow an item
          </Button>
        </>
      }
      notices={
        <>
          <LocationBanner place={place} onRetry={() => void verify()} />
          {options?.schedules.length === 0 && (
            <Notice tone="warning" title="No authorized class is scheduled today">
              A class period is required to identify the accountable subject teacher. Ask your adviser or
              administrator to check today’s class program.
            </Notice>
          )}
        </>
      }
    >
      {options?.student && <BorrowerCard student={options.student} />}
      <OwnLoans
        loans={loans}
        page={page}
        onPage={setPage}
        onOpen={(request) => setDialog({ kind: 'view', request })}
      />
      {dialog?.kind === 'borrow' && options && (
        <BorrowItemDialog
          options={options}
          form={form}
          offer={offer}
          onChange={setForm}
          write={write}
          disabled={!isAtSchool}
          onSubmit={submitRequest}
          onClose={close}
        />
      )}
      {dialog?.kind === 'created' && <CreatedRequestDialog request={dialog.request} onClose={close} />}
      {dialog?.kind === 'view' && (
        <OwnRequestDialog
          request={dialog.request}
          onReturn={(request) => setDialog({ kind: 'return', request })}
          onClose={close}
        />
      )}
      {dialog?.kind === 'return' && (
        <ReturnRequestDialog
          loan={dialog.request}
          write={write}
          onSubmit={(report) => submitReturn(dialog.request, report)}
          onClose={close}
        />
      )}
      {message}
    </WorkPage>
  );
}
