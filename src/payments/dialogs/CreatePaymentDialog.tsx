/*
 * Creates one contribution or a package of several. Both kinds share the fields of useNoticeForm,
 * while the parts of a package live in a separate draft. Form, draft and mode are together kept as
 * unfinished text, so work that was broken off can be taken up again. On submit, a contribution
 * that seems to be on the list already needs a confirmation, then the write is sent, and the
 * unfinished text is ended only if that succeeds.
 */
import { useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { openWritesOf } from '@/app/http/writeKeys';
import { Checkbox } from '@/app/ui/Checkbox';
import { Notice } from '@/app/ui/Notice';
import { Tabs } from '@/app/ui/Tabs';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { useUnfinishedText } from '@/app/ui/useUnfinishedText';
import { createNoticeOrPackage } from '../operations/notices';
import { useLoadedWorkspace, usePaymentsStore } from '../operations/store';
import { emptyPackage, isAskedAlready } from '../rules/noticeForm';
import { AmountField, NoticeFields, type SharedField, useNoticeForm } from './NoticeFields';
import { PackageEditor } from './PackageEditor';
import { PaymentForm } from './PaymentForm';
import { SectionPicker } from './SectionPicker';

/**
 * The keys are the very values of the mode state. Without as const they would widen to string and
 * no longer fit setMode.
 */
const modes = [
  { key: 'single', label: 'Single contribution' },
  { key: 'package', label: 'Contribution package' },
] as const;

/** One contribution, or several that are issued together. */
export function CreatePaymentDialog({ onClose }: { onClose: () => void }) {
  const store = usePaymentsStore();
  // The head's office, whose own notices need nobody else.
  const { can_manage_collectors: approvesAll, categories } = useLoadedWorkspace();
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Class payments' });
  // The section picker is keyed by the form's category type, so changing the type mounts a new
  // picker with fresh state of its own. The chosen section ids are held in this form and not in
  // the picker.
  const { form, set } = useNoticeForm();
  const [mode, setMode] = useState<'single' | 'package'>('single');
  // Held apart from the shared fields, so going to the other tab and back loses no parts.
  const [draft, setDraft] = useState(emptyPackage);
  const isPackage = mode === 'package';
  // It begins with what the last notice left in it, which may have been issued.
  const [opened] = useState(form);
  // Compared by content, since editing makes new objects: a title typed and deleted again counts
  // as untouched. The mode isn't compared, so changing tabs alone leaves nothing to keep.
  const isUntouched = JSON.stringify([form, draft]) === JSON.stringify([opened, emptyPackage]);
  // A null text tells the hook that there is nothing to keep. Its name() is used again in create,
  // both to look for unanswered writes and to send, so the two calls must go on using the same
  // name.
  const unfinished = useUnfinishedText({
    keepAs: 'new payment notice',
    text: isUntouched ? null : { form, draft, mode },
    // All three parts have to come back together: a package draft restored without its mode would
    // sit unseen behind the single tab.
    goOn(text) {
      set(text.form);
      setDraft(text.draft);
      setMode(text.mode);
    },
  });

  async function create() {
    const question = {
      title: 'Ask for it once more?',
      text: `“${form.title}” is on the list already: families would pay both.`,
      confirmLabel: 'Ask once more',
    };
    // What got no answer is sent again as the same notice.
    const isSentAgain = openWritesOf(unfinished.name()).length > 0;
    // The resend is ruled out first. If the unanswered write did arrive, its notice may be on the
    // list by now, and the question would then warn about the very notice being sent.
    const isAsked = !isSentAgain && isAskedAlready(form, categories, manilaDate());
    // Declining the question stops before anything is sent and leaves the form as it was.
    if (isAsked && !(await confirmAction(question))) return;
    // Null stands for a single contribution, so parts filled in before changing back to that tab
    // aren't sent.
    const isDone = await createNoticeOrPackage(store, isPackage ? draft : null, unfinished.name());
    if (isDone) unfinished.end();
  }
  // Builds the props that tie one text field to the form. They are spread into the field, so a
  // prop written after the spread wins: in package mode the title field is named package_title but
  // still reads and writes form.title.
  const field = <Name extends 'title' | 'amount' | 'description' | SharedField>(name: Name) => ({
    name,
    value: form[name],
    onChange: (value: string) => set({ [name]: value }),
  });
  return (
    <PaymentForm
      size="lg"
      eyebrow="Payment notice"
      title="Create section payment"
      submitLabel={isPackage ? 'Create package and notify' : 'Create and notify'}
      unfinished={unfinished}
      onSubmit={() => void create()}
      onClose={onClose}
    >
      <Tabs label="Payment creation type" items={modes} value={mode} onChange={setMode} />
      <p>{isPackage ? 'Several family and learner fees together' : 'One fee with one billing basis'}</p>
      <div className="form-grid">
        <TextField
          label={isPackage ? 'Package title' : 'Title'}
          required
          maxLength={150}
          {...field('title')}
          name={isPackage ? 'package_title' : 'title'}
        />
        {!isPackage && (
          <AmountField
            label={form.is_per_parent ? 'Amount per parent / guardian' : 'Amount per learner'}
            {...field('amount')}
          />
        )}
        <NoticeFields
          form={form}
          field={field}
          subjectHint="Subject teachers must select their assigned subject; the backend limits the notice to that subject’s classes."
        />
      </div>
      {isPackage ? (
        <PackageEditor draft={draft} onChange={setDraft} />
      ) : (
        <Checkbox
          label={
            <>
              Charge once per parent or guardian{' '}
              <small>
                {form.is_per_parent
                  ? 'One contribution covers all children linked to the same family.'
                  : 'Turn this on for one family contribution; leave it off to charge every learner.'}
              </small>
            </>
          }
          value={form.is_per_parent}
          onChange={(checked) => set({ is_per_parent: checked })}
        />
      )}
      <TextAreaField
        label="Description"
        rows={2}
        placeholder="Purpose, instructions, or other details for this payment notice"
        {...field('description')}
      />
      {form.category_type === 'gpta' ? (
        <section aria-label="GPTA school-wide scope">
          <Notice title="School-wide GPTA contribution">
            This contribution automatically includes every active section in the current school year. Section
            selection is not required.
          </Notice>
        </section>
      ) : (
        <SectionPicker
          key={form.category_type}
          chosen={form.section_ids}
          onChange={(section_ids) => set({ section_ids })}
        />
      )}
      {!approvesAll && (
        <Notice>If somebody else has to approve the notice, families see it only after that.</Notice>
      )}
      {confirmationModal}
    </PaymentForm>
  );
}
