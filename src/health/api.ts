import { apiClient, type RequestScope } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';

type Text = string | null;

export type HealthMeasurement = {
  id: number;
  term: number;
  review_status: 'pending' | 'approved' | 'rejected';
  measurement_date: string;
  height_cm?: number | null;
  weight_kg?: number | null;
  bmi?: number | null;
  bmi_category?: Text;
};

export type HealthServiceVisit = {
  id: number;
  service_date: string;
  category_name: string;
  findings?: Text;
  result?: Text;
};

export type MedicineRelease = {
  id: number;
  medicine_name: string;
  quantity: number;
  unit?: Text;
  transaction_at: string;
};

/** One learner's health record of a school year; the newest measurement comes last. */
export type LearnerHealthBundle = {
  history?: HealthMeasurement[];
  services?: HealthServiceVisit[];
  medicines?: MedicineRelease[];
  /** What the approved measurements say together. */
  evidence?: {
    latest?: { date: string; category?: Text } | null;
    /** Present when the category has changed since the measurement before. */
    comparison?: { previous_category?: Text; previous_date: string } | null;
    review_flags?: string[] | null;
    model_status: string;
  } | null;
};

export async function getLearnerHealth(
  learner: number,
  { scope, signal }: { scope: RequestScope; signal?: AbortSignal },
): Promise<LearnerHealthBundle> {
  const params = { school_id: scope.school_id, school_year_id: scope.school_year_id };
  return unwrapResponseData(await apiClient.get(`/health/students/${learner}`, { params, signal }));
}
