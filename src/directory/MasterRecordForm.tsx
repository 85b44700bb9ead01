/*
 * Draws the dialog that adds or edits a student, teacher, section or other master record from a
 * list of field descriptions. The save hook owns the draft, and each field reports its change
 * through one function that also clears values which no longer fit. On submit the questions come
 * first, then the form's own checks, then the caller's save. Learner fields are spread over tabs
 * that all stay in the page, so an invalid field may be hidden and its tab has to be opened for
 * it. Teachers have further data stored beside the record, which a hook of their own adds to the
 * payload.
 */
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { SaveOptions } from '@/app/http/recordsAt';
import { ShownError } from '@/app/http/reply';
import { phoneHint } from '@/app/phoneHint';
import { LearnerOtherInfoForm } from '@/app/prompts/LearnerOtherInfoForm';
import { FormDialog } from '@/app/ui/FormDialog';
import { KeptTab } from '@/app/ui/KeptTab';
import { Notice } from '@/app/ui/Notice';
import { Tabs } from '@/app/ui/Tabs';
import { UnsavedParts, useHeldParts } from '@/app/ui/unsavedParts';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { useNameQuestion } from '@/app/ui/useNameQuestion';
import { useSaveForm } from '@/app/ui/useSaveForm';
import { TermHealthRecords } from '@/health/TermHealthRecords';
import type { DirectoryField, DirectoryFormConfig } from './entityFields';
import { type DirectoryFormOptions, noFormOptions, sectionsOfGrade } from './form/options';
import { PlacementFields } from './form/PlacementFields';
import { RecordField } from './form/RecordField';
import {
  type Draft,
  draftOf,
  hasTerms,
  isUnknownSpecialization,
  placementOf,
  type RecordPayload,
  textOf,
} from './form/recordDraft';
import { useTeacherEdits } from './form/useTeacherEdits';
import { leavingText } from './leaving';

type Props = {
  config: DirectoryFormConfig;
  /** With an id, the record to change; without one, what a new record begins with. */
  record: Draft;
  options?: DirectoryFormOptions;
  save: (payload: RecordPayload, options: SaveOptions) => Promise<void>;
  /** Why it wasn't saved, when the server doesn't say. */
  fallback?: string;
  onSaved: () => void;
  onClose: () => void;
};

const newUsernameText =
  'The learner then signs in with this number, and the parents with F, M or G and this number. Tell them.';

/** That tab has a button of its own. */
const withoutOther = {
  title: 'Save without “Other information”?',
  text: 'What you have changed there has not been saved and would be lost. To save it, cancel this and press “Save learner information” there.',
  confirmLabel: 'Save without it',
  danger: true,
};

/**
 * "Other information" must stay last: a new learner has no id to store it under, and the form then
 * shows only the first three.
 */
const learnerTabs = [
  { key: 'personal', label: 'Personal information' },
  { key: 'enrollment', label: 'Enrollment' },
  { key: 'contact', label: 'Contact' },
  { key: 'other', label: 'Other information' },
] as const;
type LearnerTab = (typeof learnerTabs)[number]['key'];

/**
 * A learner field without an entry here stands under the personal tab.
 */
const tabOf: Record<string, LearnerTab> = {
  grade_level: 'enrollment',
  section_id: 'enrollment',
  enrollment_status: 'enrollment',
  enrollment_date: 'enrollment',
  contact_number: 'contact',
  email: 'contact',
};

/** A teacher's designations and subject area are also stored beside the record, under these names. */
const besideRecord: Record<string, string> = { designation: 'designations', subject_area: 'areas' };

/** Adds or changes a master record of any kind, by the description of its fields. */
export function MasterRecordForm({
  config,
  record,
  options = noFormOptions,
  save,
  fallback,
  onSaved,
  onClose,
}: Props) {
  const { singular, fields } = config;
  const [tab, setTab] = useState<LearnerTab>('personal');
  const fieldset = useRef<HTMLFieldSetElement>(null);
  // The kind of record is known by the word in its config, here and for Section and Subject below.
  // Changing that word turns off the special handling of its kind.
  const isLearner = singular === 'Student';
  const isTeacher = singular === 'Teacher';
  // Taken once, when the form opens. Later comparisons, such as that of the LRN, need the values
  // from the start and not a newer record.
  const [opened] = useState(() => draftOf(config, record));
  // Only a teacher who is already stored can be renamed; for others the hook gets null.
  const { mayRename, nameQuestion } = useNameQuestion(isTeacher && opened.id ? opened : null);
  const { confirmAction, confirmationModal } = useConfirmDialog();
  const { unsaved: hasOther, holdPart } = useHeldParts();
  const form = useSaveForm<Draft, void>({
    keepAs: `${singular} ${record.id ?? 'new'}`,
    record: opened,
    stored: record,
    // The questions come one after the other: if the name question ends the save, the one about
    // other information isn't asked.
    maySend: async (draft) => (await mayRename(draft)) && (!hasOther || confirmAction(withoutOther)),
    save: send,
    fallback,
    onSaved,
  });
  const { draft, busy, problem } = form;
  const teacher = useTeacherEdits(isTeacher, record, form);
  const hasLeft = ['resigned', 'retired'].includes(textOf(draft.employment_status));
  // A field gives the id as text and a record may give a number, so both are compared as text.
  // Without a grade the level is 0, which shows no placement fields.
  const grade = options.grades.find(({ id }) => String(id) === String(draft.grade_level_id))?.level ?? 0;

  const offeredSections = sectionsOfGrade(options.sections, textOf(draft.grade_level));

  /** The section goes with the grade that it belongs to. */
  function sectionIn({ grade_level }: Draft) {
    // Holds the chosen section, or nothing when none is chosen or it isn't among the options. In
    // the empty case 0 equals 0 and nothing changes. With section 11 of Grade 7 and a change to
    // Grade 8, the lengths are 0 and 1, so section_id is emptied.
    const section = options.sections.filter(({ id }) => String(id) === textOf(draft.section_id));
    const stays = sectionsOfGrade(section, textOf(grade_level)).length === section.length;
    return stays ? {} : { section_id: '' };
  }

  function change(changed: Draft) {
    // A placement belongs to its grade, so another grade_level_id clears it whole. The nulls are
    // spread after the change and win over it. When the key isn't in the change this is false, and
    // spreading false adds nothing.
    const placement = 'grade_level_id' in changed && {
      curriculum_code: null,
      track_id: null,
      strand_id: null,
      specialization_id: null,
      specialization_subject_id: null,
      specialization_code: null,
      specialization_name: null,
    };
    form.change({ ...changed, ...placement, ...('grade_level' in changed && sectionIn(changed)) });
  }

  // Works on the draft it is handed. Both checks throw before the save is called, so a refused
  // draft sends nothing.
  async function send(sent: Draft, options: SaveOptions) {
    const terms = sent.offered_terms;
    // A missing list of terms counts as an empty one.
    const lacksTerms = singular === 'Subject' && hasTerms(sent) && !(Array.isArray(terms) && terms.length);
    if (lacksTerms) throw new ShownError('Select at least one offered term.');
    if (singular === 'Section' && isUnknownSpecialization(placementOf(sent))) {
      throw new ShownError('Select a valid specialization from the suggestions.');
    }
    // A teacher's payload also carries the designations and subject areas; other kinds go out as
    // drafted.
    await save(isTeacher ? teacher.payload(sent) : sent, options);
  }

  /** The browser can't point at a field that stands behind another tab. */
  function showInvalid(field: HTMLElement) {
    const place = field.closest<HTMLElement>('[data-tab]')?.dataset.tab as LearnerTab | undefined;
    // flushSync draws the tab at once. A normal update could come after the browser has tried to
    // focus the field, which fails while it is hidden. Forms without tabs have no data-tab, so
    // nothing happens there.
    if (place && place !== tab) flushSync(() => setTab(place));
  }

  const refusalOf = (key: string) => {
    // An error under the field's own name comes first, then one under the name used beside the
    // record: for subject_area that is "areas".
    const { error, theirs } = form.field(key);
    return { error: error ?? form.field(besideRecord[key] ?? key).error, theirs };
  };
  /** The record of a learner who is in no class this year can be mended without putting them into one. */
  const mayStayEmpty = (key: string) =>
    isLearner && Boolean(record.id) && !record.section_id && tabOf[key] === 'enrollment';
  // Only for a stored learner, whose sign-in name changes with the number. Typing the old number
  // again takes the hint away.
  const isCorrectedLrn = isLearner && Boolean(record.id) && textOf(draft.lrn) !== textOf(opened.lrn);
  const hintOf = (key: string) => {
    if (key === 'contact_number') return phoneHint(draft.contact_number);
    return key === 'lrn' && isCorrectedLrn ? newUsernameText : undefined;
  };
  // Where a field may stay empty, a copy with required off is passed on, as the config itself is
  // shared by other forms of this kind.
  const fieldOf = (field: DirectoryField) => (
    <RecordField
      key={field.key}
      field={mayStayEmpty(field.key) ? { ...field, required: false } : field}
      refusal={refusalOf(field.key)}
      hint={hintOf(field.key)}
      draft={draft}
      options={isLearner ? { ...options, sections: offeredSections } : options}
      teacher={teacher}
      saving={busy}
      onChange={change}
    />
  );

  // The learner tabs are hidden and not removed, so their fields keep their values and still take
  // part in the browser's validation. On the tab for other information the submit label is left
  // out, because that tab saves with its own button.
  return (
    <FormDialog
      eyebrow={record.id ? 'Update record' : 'New record'}
      title={`${record.id ? 'Edit' : 'Add'} ${singular}`}
      submitLabel={tab === 'other' ? undefined : busy ? 'Saving...' : `Save ${singular}`}
      disabled={busy}
      dismissible={!busy}
      // A teacher's certificate whose name isn't complete stands in its field alone.
      unsaved={form.unsaved || hasOther || (isTeacher ? undefined : false)}
      onClose={() => {
        form.discard();
        onClose();
      }}
      onSubmit={form.submit}
      problem={problem}
    >
      {form.offer}
      {nameQuestion}
      {confirmationModal}
      {isLearner && (
        <Tabs
          label="Student information"
          items={record.id ? learnerTabs : learnerTabs.slice(0, 3)}
          value={tab}
          onChange={setTab}
        />
      )}
      <fieldset
        ref={fieldset}
        disabled={busy}
        onInvalidCapture={({ target }) => {
          // The browser sends "invalid" to each failing field in page order. Only the first may
          // open its tab, or the last one would win. A fieldset matches :invalid itself when a
          // field in it fails, so it is left out of the search.
          const first = fieldset.current?.querySelector<HTMLElement>(
            ':is(:invalid, [aria-invalid="true"]):not(fieldset)',
          );
          if (target === first) showInvalid(first);
        }}
      >
        <UnsavedParts value={holdPart}>
          <KeptTab open={tab === 'other'}>
            <LearnerOtherInfoForm studentId={Number(record.id)} />
            <TermHealthRecords
              studentId={Number(record.id)}
              school_id={options.schoolId}
              school_year_id={options.schoolYear?.id}
            />
          </KeptTab>
        </UnsavedParts>
        {isLearner ? (
          learnerTabs.map(({ key }) => (
            <div key={key} className="form-grid" data-tab={key} hidden={key !== tab}>
              {fields.filter((field) => (tabOf[field.key] ?? 'personal') === key).map(fieldOf)}
            </div>
          ))
        ) : (
          <div className="form-grid">
            {fields.filter(({ ofStored }) => !ofStored || record.id).map(fieldOf)}
            {isTeacher && hasLeft && (
              <div className="form-grid__wide">
                <Notice tone="warning">{leavingText(textOf(draft.employment_status_date))}</Notice>
              </div>
            )}
            {singular === 'Section' && grade >= 11 && (
              <PlacementFields
                key={String(draft.grade_level_id)}
                grade={grade}
                draft={draft}
                options={options}
                onChange={change}
              />
            )}
          </div>
        )}
      </fieldset>
    </FormDialog>
  );
}
