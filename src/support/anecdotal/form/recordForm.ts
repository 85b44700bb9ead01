/*
 * Builds what the form opens with: an empty report, a stored one, or a follow-up on absences. Each
 * start pairs the fields to be saved with the choices that narrow the lists; a stored record adds
 * `edited`, whose presence locks the class and the learners in the fields. The blank form supplies
 * the defaults that a follow-up overrides, and `withoutPeriod` is shared by the fields that can
 * make a chosen period invalid.
 */
import { manilaDate } from '@/app/dates/clock';
import { noFilter, type SectionFilter } from '@/directory/sectionFilter';
import {
  type AnecdotalOptions,
  type AnecdotalRecordDetail,
  type AnecdotalRecordForm,
  type AnecdotalRecordView,
  type AttendanceAlert,
  attendanceCategory,
  type EvidenceSelection,
} from '../records';

/** What the form asks to narrow its lists; none of it is saved. */
export type FormChoices = {
  /**
   * Grade and section name that narrow the subsections; a grade of 0 and an empty name stand for
   * nothing picked.
   */
  within: SectionFilter;
  involved: 'individual' | 'group';
  /**
   * Decides whether the hour comes from a scheduled period or is typed.
   */
  time: 'subject' | 'other';
  place: 'room' | 'other';
};

/** What the form opens with. */
export type FormStart = {
  /** The record to change; without it, the form adds one. */
  edited?: {
    /**
     * Sent with the save and with an evidence preview, so that both refer to the stored record.
     */
    id: number;
    reference?: string;
    /**
     * A finished label, handed to the subsection list along with the stored id; it doesn't depend
     * on the loaded sections.
     */
    section: string;
    learners: { id: number; name: string; lrn?: string }[];
  };
  form: AnecdotalRecordForm;
  choices: FormChoices;
};

/**
 * One object shared by new reports and follow-ups, so it must not be changed in place; the
 * dialog's `choose` builds a new one.
 */
const firstChoices: FormChoices = {
  within: noFilter,
  involved: 'individual',
  time: 'subject',
  place: 'room',
};

/**
 * A function and not a constant, so that the date is read when a form opens and each form has its
 * own `subject_ids` array.
 */
export const evidenceSelectionDefaults = (): EvidenceSelection => ({
  type: 'none',
  period: 'year',
  anchor_date: manilaDate(),
  start_date: '',
  end_date: '',
  days: 3,
  term: '1',
  minimum_subjects: 1,
  subject_ids: [],
  signatory_teacher_id: '',
});

/**
 * Ids that aren't chosen yet are '' and not null, which the fields can show as blank. A missing
 * school year, or 0, becomes '' as well.
 */
export const blankAnecdotalForm = (schoolYearId?: number | null): AnecdotalRecordForm => ({
  school_year_id: schoolYearId || '',
  section_id: '',
  student_ids: [],
  incident_level: 'minor',
  offense_category: '',
  subject_id: '',
  subject_name: '',
  class_schedule_id: '',
  observation_date: manilaDate(),
  observation_time: '',
  location_setting: '',
  narrative_description: '',
  action_taken: '',
  recommendations_notes: '',
  evidence_selection: evidenceSelectionDefaults(),
});

/** The hour of a period goes with it; one that was typed stays. */
export const withoutPeriod = ({ class_schedule_id }: AnecdotalRecordForm) =>
  class_schedule_id ? ({ class_schedule_id: '', observation_time: '' } as const) : {};

export const newAnecdotalRecord = (schoolYearId?: number | null): FormStart => ({
  form: blankAnecdotalForm(schoolYearId),
  choices: firstChoices,
});

/**
 * The detail has to be there: without its evidence, saving would remove what the record has. What it says is newer than
 * the register.
 */
export function editAnecdotalRecord(
  view: AnecdotalRecordView & { id: number },
  detail: AnecdotalRecordDetail,
  options: Pick<AnecdotalOptions, 'sections' | 'locations'> | null | undefined,
  schoolYearId?: number | null,
): FormStart {
  const { raw } = view;
  const { incident, observation, evidence } = detail;
  // Without options, or without a section on the record, nothing is found: `Number(undefined)` is
  // NaN, which equals no id. The grade and name choices then open blank, while `section_id` still
  // comes from the record.
  const section = options?.sections.find(({ id }) => id === Number(raw.section?.id));
  // Compared by the exact name. When the lists are missing this is undefined, and the stored
  // location opens as typed text instead of an empty room list.
  const isRoom = options?.locations.some(({ room_name }) => room_name === incident.location);
  const learners = raw.learners ?? [];
  // The hour opens as a typed time with no period, so a change of subject or date leaves it as it
  // was: `withoutPeriod` clears the hour just when a period is set. The stored selection is spread
  // over the defaults, which fill the settings it lacks. One learner opens as an individual, two
  // or more as a group.
  return {
    edited: {
      id: view.id,
      reference: view.reference,
      section: `Grade ${view.grade ?? ''} — ${view.section ?? ''}`,
      learners: learners.map(({ student_id, name }) => ({ id: student_id, name })),
    },
    form: {
      school_year_id: raw.school_year_id || schoolYearId || '',
      section_id: raw.section?.id || '',
      student_ids: learners.map(({ student_id }) => student_id),
      incident_level: incident.level,
      offense_category: incident.category,
      subject_id: observation.subject_id || '',
      subject_name: observation.subject || '',
      class_schedule_id: '',
      observation_date: observation.date,
      observation_time: observation.time?.slice(0, 5) || '',
      location_setting: incident.location || '',
      narrative_description: incident.narrative,
      action_taken: incident.action_taken,
      recommendations_notes: incident.recommendations || '',
      evidence_selection: { ...evidenceSelectionDefaults(), ...evidence?.selection },
    },
    choices: {
      within: { grade: section?.grade_level ?? 0, base: section?.base_name ?? '' },
      involved: learners.length > 1 ? 'group' : 'individual',
      time: 'other',
      place: isRoom ? 'room' : 'other',
    },
  };
}

/** The report that follows when a learner's absences have crossed a threshold. */
export const followUpAttendance = (alert: AttendanceAlert): FormStart => ({
  form: {
    ...blankAnecdotalForm(alert.school_year_id),
    section_id: alert.section_id,
    student_ids: [Number(alert.student_id)],
    observation_date: alert.observation_date,
    offense_category: attendanceCategory,
    narrative_description: alert.description,
    evidence_selection: {
      ...evidenceSelectionDefaults(),
      type: 'attendance',
      period: 'custom',
      start_date: alert.start_date,
      end_date: alert.observation_date,
      anchor_date: alert.observation_date,
    },
  },
  choices: firstChoices,
});
