import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { LearnerOtherInfoForm } from '@/app/prompts/LearnerOtherInfoForm';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
import { Tabs } from '@/app/ui/Tabs';
import { TermHealthRecords } from '@/health/TermHealthRecords';
import type { DirectoryField, DirectoryFormConfig } from './entityFields';
import { type DirectoryFormOptions, noFormOptions } from './form/options';
import { PlacementFields } from './form/PlacementFields';
import { RecordField } from './form/RecordField';
import { type Draft, draftOf, hasTerms, type RecordPayload, textOf } from './form/recordDraft';
import { useTeacherEdits } from './form/useTeacherEdits';
import { leavingText } from './leaving';

type Props = {
  config: DirectoryFormConfig;
  /** With an id, the record to change; without one, what a new record begins with. */
  record: Draft;
  options?: DirectoryFormOptions;
  saving: boolean;
  /** Why the last save failed. */
  failure?: string;
  onClose: () => void;
  onSave: (payload: RecordPayload) => void;
};

const learnerTabs = [
  { key: 'personal', label: 'Personal information' },
  { key: 'enrollment', label: 'Enrollment' },
  { key: 'contact', label: 'Contact' },
  { key: 'other', label: 'Other information' },
] as const;
type LearnerTab = (typeof learnerTabs)[number]['key'];

const tabOf: Record<string, LearnerTab> = {
  grade_level: 'enrollment',
  section_id: 'enrollment',
  enrollment_status: 'enrollment',
  enrollment_date: 'enrollment',
  contact_number: 'contact',
  email: 'contact',
};

/** Adds or changes a master record of any kind, by the description of its fields. */
export function MasterRecordForm({
  config,
  record,
  options = noFormOptions,
  saving,
  failure,
  onClose,
  onSave,
}: Props) {
  const { singular, fields } = config;
  const [draft, setDraft] = useState(() => draftOf(config, record));
  const [tab, setTab] = useState<LearnerTab>('personal');
  const [problem, setProblem] = useState('');
  const form = useRef<HTMLDivElement>(null);
  const isLearner = singular === 'Student';
  const isTeacher = singular === 'Teacher';
  const teacher = useTeacherEdits(isTeacher, record);
  const hasLeft = ['resigned', 'retired'].includes(textOf(draft.employment_status));
  const grade = options.grades.find(({ id }) => String(id) === String(draft.grade_level_id))?.level ?? 0;

  function change(changed: Draft) {
    const placement = 'grade_level_id' in changed && {
      track_id: null,
      strand_id: null,
      specialization_id: null,
      specialization_subject_id: null,
    };
    setDraft((was) => ({ ...was, ...changed, ...placement }));
  }

  function submit() {
    const terms = draft.offered_terms;
    const lacksTerms = singular === 'Subject' && hasTerms(draft) && !(Array.isArray(terms) && terms.length);
    setProblem(lacksTerms ? 'Select at least one offered term.' : '');
    if (!lacksTerms) onSave(isTeacher ? teacher.payload(draft) : draft);
  }

  /** The browser can't point at a field that stands behind another tab. */
  function showInvalid(field: HTMLElement) {
    const place = field.closest<HTMLElement>('[data-tab]')?.dataset.tab as LearnerTab | undefined;
    if (place && place !== tab) flushSync(() => setTab(place));
  }

  const fieldOf = (field: DirectoryField) => (
    <RecordField
      key={field.key}
      field={field}
      draft={draft}
      options={options}
      teacher={teacher}
      saving={saving}
      onChange={change}
    />
  );
  const message = problem || failure;

  return (
    <FormDialog
      eyebrow={record.id ? 'Update record' : 'New record'}
      title={`${record.id ? 'Edit' : 'Add'} ${singular}`}
      submitLabel={tab === 'other' ? undefined : saving ? 'Saving...' : `Save ${singular}`}
      disabled={saving}
      dismissible={!saving}
      onClose={onClose}
      onSubmit={submit}
      footer={message && <Notice tone="danger">{message}</Notice>}
    >
      {isLearner && (
        <Tabs
          label="Student information"
          items={record.id ? learnerTabs : learnerTabs.slice(0, 3)}
          value={tab}
          onChange={setTab}
        />
      )}
      <div
        ref={form}
        onInvalidCapture={({ target }) => {
          const first = form.current?.querySelector<HTMLElement>(':invalid:not(fieldset)');
          if (target === first) showInvalid(first);
        }}
      >
        {tab === 'other' && (
          <>
            <LearnerOtherInfoForm studentId={Number(record.id)} />
            <TermHealthRecords
              studentId={Number(record.id)}
              school_id={options.schoolId}
              school_year_id={options.schoolYear?.id}
            />
          </>
        )}
        {isLearner ? (
          learnerTabs.map(({ key }) => (
            <div key={key} className="form-grid" data-tab={key} hidden={key !== tab}>
              {fields.filter((field) => (tabOf[field.key] ?? 'personal') === key).map(fieldOf)}
            </div>
          ))
        ) : (
          <div className="form-grid">
            {fields.map(fieldOf)}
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
      </div>
    </FormDialog>
  );
}
