/*
 * Shows the dialog for one record of a freshness source, in one of two forms picked by
 * waitsForLibrary. A waiting library request gets a form whose fields live in local state and are
 * sent with the action release or reject; after a success the unfinished text is ended and
 * onCorrected is called. Other records are shown read-only, with a notice that depends on whether
 * the record is current.
 */
import { useState } from 'react';
import { dateLabel } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { FactList } from '@/app/ui/FactList';
import { FormDialog } from '@/app/ui/FormDialog';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { useUnfinishedText } from '@/app/ui/useUnfinishedText';
import { withLocation } from '@/resources/withLocation';
import { type BorrowingForm, correctLibraryBorrowing } from './api';
import type { FreshnessSource, FreshnessSourceRecord } from './records';
import { isCurrentRecord, statusText, waitsForLibrary } from './states';

type Props = {
  source: FreshnessSource;
  record: FreshnessSourceRecord;
  onCorrected: () => void;
  onClose: () => void;
};

const editorNote =
  'This editor stays inside Data Freshness. Only an authorized, evidence-producing action can change the verdict.';

/** A waiting request of the library is answered here; anything else has an editor of its own. */
export const CorrectionDialog = (props: Props) =>
  waitsForLibrary(props.source, props.record) ? <LibraryRequest {...props} /> : <RecordedFacts {...props} />;

const titleOf = ({ source, record }: Props) => `${source.label} · Record #${record.id}`;

/**
 * Offers no change to the record, so onCorrected goes unused and both the Done button and the
 * dialog itself call onClose.
 */
function RecordedFacts(props: Props) {
  const { source, record, onClose } = props;
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="In-place source correction"
      title={titleOf(props)}
      onClose={onClose}
      footer={<Button onClick={onClose}>Done</Button>}
    >
      <div className="freshness-details">
        {record.name && <strong>{record.name}</strong>}
        <Notice>{editorNote}</Notice>
        <FactList
          facts={[
            ['Status', statusText(record.status)],
            [
              'Recorded',
              record.recorded_at ? dateLabel(manilaDate(new Date(record.recorded_at))) : 'Missing',
            ],
          ]}
        />
        <Notice>
          {isCurrentRecord(source, record)
            ? 'This record is current; no freshness correction is required. Correct it only in the domain editor when the underlying information is wrong.'
            : 'This record needs an authorized domain-specific verification. No timestamp-only shortcut is offered because that would falsify evidence.'}
        </Notice>
      </div>
    </ModalDialog>
  );
}

/**
 * The const assertion keeps the values as literals instead of plain strings; each one is its own
 * label.
 */
const conditions = (['new', 'good', 'fair', 'poor'] as const).map((value) => ({ value, label: value }));

function LibraryRequest(props: Props) {
  const { record, onCorrected, onClose } = props;
  const { busy, outcome, run } = useOperation();
  // Held in state without a setter, so it stays the object of the first render even if the record
  // prop changes. The form starts as this same object, which is how an untouched form is
  // recognised below.
  const [begun] = useState<BorrowingForm>({
    book_number: record.book_number ?? '',
    due_date: record.due_date ?? '',
    condition: record.release_condition ?? 'good',
    remarks: record.remarks ?? '',
  });
  const [form, setForm] = useState(begun);
  // Compared by identity: the first edit makes a new object, so the form counts as begun from then
  // on, even if the old value is typed back. The key holds the record's id, which keeps the
  // answers to different requests apart.
  const { offer, end, unsaved } = useUnfinishedText({
    keepAs: `answer to library request ${record.id}`,
    text: form === begun ? null : form,
    goOn: setForm,
  });
  // Binds a control to one key of the form, so a misspelt name does not compile. The due date sets
  // its value again after the spread, to show just the first ten characters: 2030-01-02T00:00:00
  // appears as 2030-01-02.
  const field = <Name extends keyof BorrowingForm>(name: Name) => ({
    name,
    value: form[name],
    // Builds on the latest state rather than on the rendered form, so two changes in one batch do
    // not undo each other.
    onChange: (value: string) => setForm((was) => ({ ...was, [name]: value })),
  });

  // Serves both buttons, and a rejection sends the form's fields as well. The action is also the
  // name given to the operation: either one locks the fields and buttons, but only release marks
  // the submit button as busy.
  async function answer(action: 'release' | 'reject') {
    // Wrapped in a function so that nothing is sent until the operation runs it; the location is
    // obtained first and passed on with the request.
    const write = () =>
      withLocation((location) => correctLibraryBorrowing(record.id, action, location, form));
    // Without a success the dialog stays open with what was typed, and a failed outcome appears as
    // the form's problem.
    if (!(await run(action, write, 'This library record could not be updated.'))) return;
    // Comes before onCorrected, since the parent may take this dialog away in response.
    end();
    onCorrected();
  }
  return (
    <FormDialog
      size="lg"
      eyebrow="In-place source correction"
      title={titleOf(props)}
      submitLabel={busy ? 'Saving…' : 'Release and recheck'}
      busy={busy === 'release'}
      disabled={busy !== null}
      dismissible={busy === null}
      problem={outcome?.failed ? outcome.text : ''}
      refused={outcome?.refused}
      unsaved={unsaved}
      onClose={() => {
        // Closing gives up the unfinished answer, just as a success does.
        end();
        onClose();
      }}
      onSubmit={() => void answer('release')}
      footer={
        <Button variant="danger" disabled={busy !== null} onClick={() => void answer('reject')}>
          Reject request
        </Button>
      }
    >
      {offer}
      {record.name && <strong>{record.name}</strong>}
      <Notice>{editorNote}</Notice>
      <fieldset className="form-grid" disabled={busy !== null}>
        <TextField label="Book copy number" {...field('book_number')} />
        <DateField
          label="Due date"
          type="date"
          optional
          {...field('due_date')}
          value={form.due_date.slice(0, 10)}
        />
        <ChoiceField label="Verified release condition" choices={conditions} {...field('condition')} />
        <TextField label="Review remarks" {...field('remarks')} />
      </fieldset>
      <p>
        Releasing or rejecting requires school geolocation and the Library permission assigned to your
        account.
      </p>
    </FormDialog>
  );
}
