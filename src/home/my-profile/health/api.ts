/*
 * Reads and saves a teacher's own measurements at one address. A GET is unwrapped to the newest
 * measurement and the history, and a POST sends a draft.
 */
import { apiClient } from '@/app/http/apiClient';
import type { Draft } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import type { AdultMeasurement } from './adultBmi';

/** Of the current school year; the newest measurement comes first. */
export type TeacherHealth = { latest: AdultMeasurement | null; history: AdultMeasurement[] };

/**
 * Height and weight may be null here, unlike in a stored measurement, and no bmi is part of it.
 */
export type MeasurementEntry = Pick<AdultMeasurement, 'measurement_date'> & {
  height_cm: number | null;
  weight_kg: number | null;
};

const path = '/tavrel/profile/health';

export async function getOwnHealth(signal?: AbortSignal): Promise<TeacherHealth> {
  return unwrapResponseData(await apiClient.get(path, { signal }));
}

export const saveOwnMeasurement = (measured: Draft<MeasurementEntry>) => apiClient.post(path, measured);
