/*
 * Computes the BMI at once from what is typed and asks the server for its screening when the
 * values have settled. The reply replaces the local figure only while it can belong to the values
 * now on screen.
 */
import { useMemo } from 'react';
import type { RequestScope } from '@/app/http/apiClient';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { type MeasuredBody, previewBmi } from './api';
import type { GaugeRecord } from './BmiGauge';
import { bodyMassIndex, isHeight } from './bodyMass';

/**
 * An incomplete body is not sent; a weight below 10 counts as incomplete.
 */
const isComplete = ({ student_id, section_id, measurement_date, height_cm, weight_kg }: MeasuredBody) =>
  Boolean(student_id && section_id && measurement_date) && isHeight(height_cm) && weight_kg >= 10;

/** What the gauge shows of the values being typed: the server's screening, and until it is here only the BMI. */
export function useBmiPreview(
  { student_id, section_id, measurement_date, height_cm, weight_kg }: MeasuredBody,
  sex: string | undefined,
  { school_id, school_year_id }: RequestScope,
): GaugeRecord | null {
  // Keeps one object until a value changes, because the comparison with settled below is by
  // identity.
  const typed = useMemo(
    () => ({ student_id, section_id, measurement_date, height_cm, weight_kg }),
    [student_id, section_id, measurement_date, height_cm, weight_kg],
  );
  const settled = useSettled(typed);
  // The settled values are compared as JSON text, so a new object with equal values does not ask
  // again.
  const { data } = useLoad(
    (signal) => previewBmi(settled, { scope: { school_id, school_year_id }, signal }),
    [JSON.stringify(settled), school_id, school_year_id],
    { enabled: isComplete(settled) },
  );
  const bmi = bodyMassIndex(height_cm, weight_kg);
  if (!bmi) return null;
  const body = { height_cm, weight_kg, sex };
  // While settled lags behind typed, the data is for earlier values and is passed over. The body
  // comes last, so typed values win over the reply's.
  if (data && settled === typed) return { ...data, ...body };
  return { bmi: bmi.toFixed(2), bmi_category: 'Calculating age-aware remark…', ...body };
}
