import { useMemo } from 'react';
import type { RequestScope } from '@/app/http/apiClient';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { type MeasuredBody, previewBmi } from './api';
import type { GaugeRecord } from './BmiGauge';
import { roundHundredths } from './heights';

const isComplete = ({ student_id, section_id, measurement_date, height_cm, weight_kg }: MeasuredBody) =>
  Boolean(student_id && section_id && measurement_date) &&
  height_cm >= 50 &&
  height_cm <= 250 &&
  weight_kg >= 10;

/** What the gauge shows of the values being typed: the server's screening, and until it is here only the BMI. */
export function useBmiPreview(
  { student_id, section_id, measurement_date, height_cm, weight_kg }: MeasuredBody,
  sex: string | undefined,
  { school_id, school_year_id }: RequestScope,
): GaugeRecord | null {
  const typed = useMemo(
    () => ({ student_id, section_id, measurement_date, height_cm, weight_kg }),
    [student_id, section_id, measurement_date, height_cm, weight_kg],
  );
  const settled = useSettled(typed);
  const { data } = useLoad(
    (signal) => previewBmi(settled, { scope: { school_id, school_year_id }, signal }),
    [JSON.stringify(settled), school_id, school_year_id],
    { enabled: isComplete(settled) },
  );
  if (!height_cm || !weight_kg) return null;
  const body = { height_cm, weight_kg, sex };
  if (data && settled === typed) return { ...data, ...body };
  const bmi = roundHundredths(weight_kg / (height_cm / 100) ** 2).toFixed(2);
  return { bmi, bmi_category: 'Calculating age-aware remark…', ...body };
}
