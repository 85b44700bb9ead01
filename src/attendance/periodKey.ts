/**
 * Says which scheduled period an attendance record belongs to: an attendance schedule id ("41"), a
 * class-program entry ("class:7") or a row of the junior high timetable ("jhs:12"). Empty: no period.
 */
export type PeriodKey = string;

type Id = number | string | null | undefined;

export type PeriodIds = { attendance_schedule_id?: Id; class_schedule_id?: Id; jhs_program_row_id?: Id };

export const periodFields = [
  'attendance_schedule_id',
  'class_schedule_id',
  'jhs_program_row_id',
] as const satisfies (keyof PeriodIds)[];

/** The one field by which a request names its period. */
export type PeriodParams = Partial<Record<keyof PeriodIds, number>>;

export function periodKeyOf(schedule: PeriodIds | null | undefined): PeriodKey {
  const { attendance_schedule_id, class_schedule_id, jhs_program_row_id } = schedule ?? {};
  if (Number(attendance_schedule_id)) return String(attendance_schedule_id);
  if (Number(class_schedule_id)) return `class:${class_schedule_id}`;
  if (Number(jhs_program_row_id)) return `jhs:${jhs_program_row_id}`;
  return '';
}

export function periodKeyParams(key: PeriodKey): PeriodParams {
  if (!key) return {};
  if (key.startsWith('class:')) return { class_schedule_id: Number(key.slice('class:'.length)) };
  if (key.startsWith('jhs:')) return { jhs_program_row_id: Number(key.slice('jhs:'.length)) };
  return { attendance_schedule_id: Number(key) };
}
