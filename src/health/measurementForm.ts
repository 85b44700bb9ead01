import { manilaDate } from '@/app/dates/clock';
import type { Draft } from '@/app/http/recordsAt';
import { ShownError } from '@/app/http/reply';
import type { MeasurementBody } from './api';
import { heightLimits, isHeight } from './bodyMass';
import type { HealthMeasurement, HealthStudentOption, MeasurementFields } from './records';

/** A measurement to change, or where a new one begins. */
export type MeasurementStart = Pick<HealthMeasurement, 'student_id' | 'section_id' | 'measurement_date'> &
  Partial<HealthMeasurement>;

export type MeasurementForm = Omit<MeasurementFields, 'height_cm' | 'weight_kg'> & {
  id?: number;
  student_id: number | null;
  section_id: number | null;
  height_cm: number | null;
  weight_kg: number | null;
  height_override: boolean;
  height_override_reason: string;
};

/** What the form begins with. What else a record holds isn't the form's to send back. */
export function formOf(
  record: MeasurementStart | null | undefined,
  learners: HealthStudentOption[],
): MeasurementForm {
  // Among several, nobody is measured whom no one has chosen.
  const [only] = learners.length === 1 ? learners : [];
  const learner = record ? learners.find(({ id }) => id === record.student_id) : only;
  return {
    id: record?.id,
    student_id: record?.student_id ?? learner?.id ?? null,
    section_id: record?.section_id ?? learner?.section_id ?? null,
    measurement_date: record?.measurement_date ?? manilaDate(),
    height_cm: record?.height_cm ?? null,
    weight_kg: record?.weight_kg ?? null,
    height_remark: record?.height_remark ?? '',
    weight_remark: record?.weight_remark ?? '',
    blood_pressure: record?.blood_pressure ?? '',
    vision_left: record?.vision_left ?? '',
    vision_right: record?.vision_right ?? '',
    remarks: record?.remarks ?? '',
    height_override: false,
    height_override_reason: '',
  };
}

/** What the form sends. Feet and inches have no limits of their own that would bound the height. */
export function bodyOf(form: Draft<MeasurementForm>): MeasurementBody & { id?: number } {
  const height_cm = Number(form.height_cm);
  if (!isHeight(height_cm)) {
    const { min, max } = heightLimits;
    throw new ShownError(
      `Enter a height between ${min} cm and ${max} cm (${min / 100}–${max / 100} m, or the equivalent feet and inches).`,
    );
  }
  return {
    ...form,
    id: form.id === undefined ? undefined : Number(form.id),
    student_id: Number(form.student_id),
    section_id: Number(form.section_id),
    height_cm,
    weight_kg: Number(form.weight_kg),
    height_override_reason: form.height_override ? form.height_override_reason.trim() : null,
  };
}
