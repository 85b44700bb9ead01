/*
 * Edits or disables the link between a subject and a learning-system course. The courses and
 * teachers are loaded when the dialog opens, while the draft starts from the subject's own record.
 * Saving and disabling both go through saveLmsLink and finish in the same end step. Ticked
 * teachers stay null in the draft until the first change, so the teachers already linked can still
 * arrive from the load.
 */
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { finderOf } from '@/app/textSearch';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextField } from '@/app/ui/TextField';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { getLmsChoices, saveLmsLink } from '../api';
import type { Subject } from '../records';

type Props = { subject: Subject; onClose: () => void; onSaved: () => void };

const providers = [
  { value: 'quillet', label: 'Quillet LMS' },
  { value: 'quorlan', label: 'Pendlet / Quorlan LMS' },
] as const;
/**
 * Disabling sends this whole record, so provider, course and teachers are cleared along with the
 * flag.
 */
const noLink = { provider: null, course_id: null, teacher_id: null, teacher_ids: [], enabled: false };

/** Links a subject with a course of the learning system and the teachers of its examinations. */
export function LmsIntegrationDialog({ subject, onClose, onSaved }: Props) {
  const isLinked = Boolean(subject.lms_integration_enabled);
  // Loads again when the subject id changes. Saving is held back while it loads, and its error
  // shows in the dialog unless a failed operation has a text of its own to show.
  const choices = useLoad((signal) => getLmsChoices(subject.id, signal), [subject.id], {
    fallback: 'LMS options could not be loaded.',
  });
  const [search, setSearch] = useState('');
  const { busy, outcome, run } = useOperation();
  const { confirmAction, confirmationModal } = useConfirmDialog();

  // Courses and teachers default to empty lists before the data arrives. The linked ids get no
  // default, because undefined must fall through to the subject's record on the next line.
  const { courses = [], teachers = [], teacher_ids } = choices.data ?? {};
  // The loaded ids win over those of the subject, even when they are an empty list. The subject's
  // ids are made numbers because ticks are found with includes, which does not match '7' to 7.
  const linked = teacher_ids ?? subject.lms_teacher_ids?.map(Number) ?? [];
  const matches = finderOf(search);
  // A teacher is found by name or by the name of a section. The search only narrows what is
  // displayed: a ticked teacher who is filtered out stays chosen, counted in the legend and saved.
  const found = teachers.filter(({ name, sections }) =>
    matches(name, ...sections.map((section) => section.name)),
  );

  // The parent is told of the change before the dialog closes; both a save and a disabling end
  // here.
  function end() {
    onSaved();
    onClose();
  }
  // Nothing is sent unless the question is confirmed. While the request runs, busy also locks the
  // save button, the teacher list and the Disable button.
  async function disable() {
    const text = `Disable the LMS integration of ${subject.name || 'this subject'}?`;
    if (!(await confirmAction({ text, confirmLabel: 'Disable', danger: true }))) return;
    const fallback = 'The LMS integration could not be disabled.';
    // The dialog closes only when the operation succeeds; otherwise it stays open and the
    // outcome's text appears as its problem.
    if (await run('disable', () => saveLmsLink(subject.id, noLink), fallback)) end();
  }

  return (
    <>
      <SaveDialog
        size="lg"
        eyebrow="LMS integration"
        title={`${isLinked ? 'Edit' : 'Add'} ${subject.name || 'subject'}`}
        submitLabel="Save integration"
        disabled={busy !== null || choices.loading}
        keepAs={`courses of subject ${subject.id}`}
        record={{
          provider: subject.lms_provider ?? 'quillet',
          course_id: String(subject.lms_course_id ?? ''),
          /** Until one is ticked, those of the link. */
          teacher_ids: null as number[] | null,
        }}
        save={({ provider, course_id, teacher_ids: picked }) => {
          // Null means untouched and keeps the linked teachers, while an empty list means that all
          // were unticked and is saved as such.
          const chosen = picked ?? linked;
          // The first chosen teacher is also sent as the single teacher_id. With 4 and 7 linked,
          // ticking 9 gives 4, 7, 9 and leaves teacher_id at 4; unticking 4 then makes it 7. With
          // none chosen it is null, as is a blank course.
          return saveLmsLink(subject.id, {
            provider,
            course_id: course_id || null,
            teacher_id: chosen[0] ?? null,
            teacher_ids: chosen,
            enabled: true,
          });
        }}
        fallback="The LMS integration could not be saved."
        problem={outcome?.failed ? outcome.text : choices.error}
        onSaved={end}
        onClose={onClose}
        footer={
          isLinked && (
            <Button disabled={busy !== null} onClick={() => void disable()}>
              Disable
            </Button>
          )
        }
      >
        {(field, { draft, change }) => {
          // The same fallback as in save, so that the ticks on screen and the ids sent agree. The
          // first tick or untick copies the linked ids into the draft with that one change.
          const chosen = draft.teacher_ids ?? linked;
          return (
            <>
              <ChoiceField label="Provider" choices={providers} {...field('provider')} />
              <ChoiceField
                label="Quillet course"
                required={draft.provider === 'quillet'}
                blank="Select a course"
                choices={courses.map(({ id, fullname, name, shortname }) => ({
                  value: String(id),
                  label: `${fullname || name}${shortname ? ` (${shortname})` : ''}`,
                }))}
                {...field('course_id')}
              />
              <fieldset className="form-grid form-grid__wide" disabled={busy !== null}>
                <legend>Teachers ({chosen.length} selected)</legend>
                <div className="form-grid__wide">
                  <TextField
                    label="Search teachers or sections"
                    type="search"
                    value={search}
                    onChange={setSearch}
                  />
                </div>
                {choices.loading && <p>Loading teachers…</p>}
                {found.map(({ id, name, sections }) => (
                  <Checkbox
                    key={id}
                    value={chosen.includes(id)}
                    onChange={(isChosen) =>
                      change({
                        teacher_ids: isChosen ? [...chosen, id] : chosen.filter((other) => other !== id),
                      })
                    }
                    label={
                      <>
                        <strong>{name}</strong>
                        <small>{sections.map((section) => section.name).join(', ')}</small>
                      </>
                    }
                  />
                ))}
                {!choices.loading && found.length === 0 && (
                  <p>
                    {teachers.length
                      ? 'No teachers match your search.'
                      : 'No teachers are available in this school.'}
                  </p>
                )}
              </fieldset>
            </>
          );
        }}
      </SaveDialog>
      {confirmationModal}
    </>
  );
}
