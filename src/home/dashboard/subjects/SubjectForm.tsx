/*
 * Adapts the general master record form to subjects of any curriculum and saves what was entered
 * as a new or a changed record.
 */
import { saveRecord } from '@/directory/api';
import { directoryEntityFields } from '@/directory/entityFields';
import { MasterRecordForm } from '@/directory/MasterRecordForm';
import type { BrowsedSubject } from './subjectRows';

/**
 * `fields` is taken out so that the curriculum can be put in as the third field; `slice` copies,
 * so the shared configuration stays as it is.
 */
const { fields, ...subjects } = directoryEntityFields.subjects;
/** Here all curricula are side by side, so the subject names its own. */
const curriculumSubjectForm = {
  ...subjects,
  fields: [
    ...fields.slice(0, 2),
    { key: 'curriculum', label: 'Curriculum', type: 'curriculum', required: true } as const,
    ...fields.slice(2),
  ],
};

type Props = { subject: Partial<BrowsedSubject>; onSaved: () => void; onClose: () => void };

/**
 * `sections` and `teachers` were joined in from the dashboard data and aren't part of the stored
 * subject, so they are dropped before the form gets the record.
 */
export function SubjectForm({ subject: { sections: _, teachers: __, ...record }, onSaved, onClose }: Props) {
  return (
    <MasterRecordForm
      config={curriculumSubjectForm}
      record={record}
      save={async ({ id, ...payload }, options) => {
        // An emptied field is sent as null. Just the empty string is replaced, so 0 and false go
        // through as they are.
        const body = Object.fromEntries(
          Object.entries(payload).map(([name, value]) => [name, value === '' ? null : value]),
        );
        // The id comes from the record that was opened and is undefined for a new subject; it was
        // taken out of the body above.
        await saveRecord('subjects', body, record.id, options);
      }}
      fallback="The subject could not be saved."
      onSaved={onSaved}
      onClose={onClose}
    />
  );
}
