/*
 * Passes the values of an unsaved draft to the preview hook and shows its result twice: as a
 * gauge, and as a status text for screen readers. The text stays empty until there is an
 * assessment.
 */
import type { RequestScope } from '@/app/http/apiClient';
import type { Draft } from '@/app/http/recordsAt';
import { BmiGauge } from './BmiGauge';
import type { MeasurementForm } from './measurementForm';
import { useBmiPreview } from './useBmiPreview';

type Props = { draft: Draft<MeasurementForm>; sex: string | undefined; scope: RequestScope };

/** What the typed values mean, before they are saved. */
export function LiveGauge({ draft, sex, scope }: Props) {
  const { student_id, section_id, measurement_date, height_cm, weight_kg } = draft;
  // The draft may hold typed text, so numbers are made here. An empty field becomes 0 rather than
  // NaN.
  const shown = useBmiPreview(
    {
      student_id: Number(student_id),
      section_id: Number(section_id),
      measurement_date,
      height_cm: Number(height_cm),
      weight_kg: Number(weight_kg),
    },
    sex,
    scope,
  );
  return (
    <>
      <BmiGauge record={shown} />
      <p className="spoken-only" role="status">
        {shown?.bmi_assessment && `BMI ${shown.bmi}, ${shown.bmi_category}`}
      </p>
    </>
  );
}
