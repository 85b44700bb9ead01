import { normalizeDegreeLevel } from '../credentials';
import type { DirectoryFormConfig } from '../entityFields';
import type { StaffCatalogs, TeacherDesignation } from '../governanceRecords';
import { codeAndName, type Placement } from '../placement';
import { designationKey, sexKey, subjectAreaKey } from '../recordRules';

/** A record as its form edits it. */
export type Draft = Record<string, unknown>;

export const textOf = (value: unknown) => (value === null || value === undefined ? '' : String(value));

/** Subjects of these curricula name their terms one by one. */
export const hasTerms = (draft: Draft) => /^(k12|sshs)$/i.test(textOf(draft.curriculum));

const sexes = { male: 'Male', female: 'Female', '': '' };

export function draftOf({ singular }: DirectoryFormConfig, record: Draft): Draft {
  const draft: Draft = {
    enrollment_status: 'enrolled',
    room_type: 'classroom',
    employment_status: 'active',
    ...record,
  };
  if (singular === 'Teacher')
    draft.highest_education = normalizeDegreeLevel(textOf(record.highest_education));
  if (singular === 'Subject' && hasTerms(record)) draft.offered_terms = record.offered_terms ?? [1, 2, 3];
  if (singular === 'Student' && record.sex) draft.sex = sexes[sexKey(textOf(record.sex))];
  return draft;
}

/** The designations of a text such as "Class Adviser | Grade 7 Coordinator"; one empty row for none. */
export function rowsOf(designation: unknown): string[] {
  const rows = textOf(designation)
    .split(' | ')
    .map((row) => row.trim())
    .filter(Boolean);
  return rows.length ? rows : [''];
}

export const keptRows = (rows: readonly string[]) => [
  ...new Set(rows.map((row) => row.trim()).filter(Boolean)),
];

export function placementOf(draft: Draft): Placement {
  const { specialization_code, specialization_name } = draft;
  return {
    track_id: textOf(draft.track_id),
    strand_id: textOf(draft.strand_id),
    specialization_id: textOf(draft.specialization_id),
    specialization_subject_id: textOf(draft.specialization_subject_id),
    specialization: codeAndName({ code: textOf(specialization_code), name: textOf(specialization_name) }),
  };
}

/** Whether a specialization was typed that is none of those offered. */
export const isUnknownSpecialization = (placement: Placement) =>
  placement.specialization.trim() !== '' &&
  !placement.specialization_id &&
  !placement.specialization_subject_id;

/** What the form hands to its caller; the two lists are written apart from the record. */
export type RecordPayload = Draft & {
  _designations?: TeacherDesignation[];
  _subject_area_keys?: string[];
};

type TeacherEdits = {
  rows: readonly string[];
  rowsTouched: boolean;
  areaTouched: boolean;
  catalog: readonly { key: string; name: string }[];
  subjectAreas: StaffCatalogs['subject_areas'];
};

export function teacherPayload(
  { subject_area, chosen_designations, has_chosen_area, ...draft }: Draft,
  edits: TeacherEdits,
): RecordPayload {
  const kept = keptRows(edits.rows);
  const area = textOf(subject_area);
  const known = edits.subjectAreas.find(({ name }) => name === area);
  // The catalogue's own key of an area comes from its name; certificates know it by the shared one.
  const key = subjectAreaKey(area) || known?.key;
  return {
    ...draft,
    designation: kept.join(' | ') || null,
    ...((edits.rowsTouched || !draft.id) && {
      _designations: kept.map((name) => ({ key: designationKey(name, edits.catalog), name })),
    }),
    ...(edits.areaTouched && { subject_area, _subject_area_keys: key ? [key] : [] }),
  };
}
