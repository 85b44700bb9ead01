/*
 * Sends the requests for measurements, clinic services, medicines and health settings. Reads go
 * through `read`, which adds the school and year of the scope to the query and unwraps the answer.
 * Writes go through `schoolClient`, and those that depend on what the user saw carry the former
 * values in their headers. Failures reach the caller, except where `saveMeasurement` can turn a
 * lost answer into a correction.
 */
import { apiClient, type RequestScope } from '@/app/http/apiClient';
import { formerValues } from '@/app/http/formerValues';
import type { Draft, SaveOptions } from '@/app/http/recordsAt';
import { firstOutcome, unwrapResponseData } from '@/app/http/reply';
import { schoolClient } from '@/app/http/schoolClient';
import {
  type BmiPreview,
  type ClinicMedicine,
  type ClinicMedicinesData,
  entryText,
  type HealthFilters,
  type HealthMeasurement,
  type HealthServiceCategory,
  type HealthServicesData,
  type HealthSettings,
  type HealthWorkspaceData,
  type LearnerHealthBundle,
  type MeasurementFields,
  type ServiceEntry,
  type TransactionType,
} from './records';

export type { HealthMeasurement, HealthServiceVisit, LearnerHealthBundle } from './records';

type Read = { scope: RequestScope; signal?: AbortSignal };

/**
 * `asked` is spread last, so a key of the same name would win over the scope. Passing `signal` on
 * lets the caller abort the request.
 */
async function read<Data>(path: string, { scope, signal }: Read, asked: object = {}): Promise<Data> {
  const { school_id, school_year_id } = scope;
  const params = { school_id, school_year_id, ...asked };
  return unwrapResponseData(await apiClient.get(path, { params, signal }));
}

/**
 * Drops filters that are not set, but keeps 0, false and null: `{ section_id: '', options: 0 }`
 * becomes `{ options: 0 }`. A plain truth test would lose `options: 0`.
 */
const given = (filters: object) =>
  Object.fromEntries(Object.entries(filters).filter(([, value]) => value !== '' && value !== undefined));

// Measurements

export const getLearnerHealth = (learner: number, call: Read) =>
  read<LearnerHealthBundle>(`/health/students/${learner}`, call);

/** `options: 0` leaves out the list of everyone in the scope. */
export const getHealthWorkspace = (filters: HealthFilters & { options?: 0 }, call: Read) =>
  read<HealthWorkspaceData>('/health/workspace', call, given(filters));

/** Everyone who matches, for a report. */
export const exportHealthWorkspace = (filters: HealthFilters, call: Read) =>
  read<HealthWorkspaceData>('/health/workspace', call, { ...given(filters), options: 0, export: 1 });

export type MeasuredBody = Pick<MeasurementFields, 'measurement_date' | 'height_cm' | 'weight_kg'> & {
  student_id: number;
  section_id?: number;
};

/**
 * Only reads: the measured values travel as query parameters and the scope is added by `read`.
 */
export const previewBmi = (measured: MeasuredBody, call: Read) =>
  read<BmiPreview>('/health/bmi-preview', call, measured);

/**
 * Date, height and weight stay required through `MeasuredBody`, while the other measurement fields
 * may be left out.
 */
export type MeasurementBody = MeasuredBody &
  Partial<MeasurementFields> & { height_override?: boolean; height_override_reason?: string | null };

/** `waiting` is what to tell the learner whose measurement waits for review. */
export async function saveMeasurement(
  { id, ...body }: MeasurementBody & { id?: number },
  options?: SaveOptions,
): Promise<{ record: HealthMeasurement; waiting: string | null }> {
  // Names the entry by learner and date, and goes along only when a record is added. A change is
  // identified by the id in its path.
  const about = `learner ${body.student_id} on ${body.measurement_date}`;
  // Wrapped in a function so that nothing is posted when there is an id.
  const add = () =>
    schoolClient.post('/health/records', body, { ...options, about }).catch((failure) => {
      // Only its answer was lost, and the values were corrected since.
      const first = firstOutcome<HealthMeasurement>(failure);
      // With no first outcome to build on, the failure is passed on unchanged. If an earlier
      // attempt did create record 7, the corrected values are put to `/health/records/7` instead
      // of adding a second record.
      if (!first) throw failure;
      return schoolClient.put(`/health/records/${first.id}`, body);
    });
  const reply = await (id ? schoolClient.put(`/health/records/${id}`, body, options) : add());
  // Falls back to null when the reply has no message. Whatever it says, it is handed on as
  // `waiting` only with status 202.
  const { message = null } = reply.data as { message?: string };
  return { record: unwrapResponseData(reply), waiting: reply.status === 202 ? message : null };
}

/** A decision about a measurement counts for the values that its maker has seen. */
const forSeen = ({ measurement_date, height_cm, weight_kg }: HealthMeasurement) => ({
  headers: formerValues({ measurement_date, height_cm, weight_kg }),
});

/**
 * Takes the whole record, not just its id, because the date, height and weight on screen go into
 * the headers.
 */
export const deleteMeasurement = (seen: HealthMeasurement) =>
  schoolClient.delete(`/health/records/${seen.id}`, forSeen(seen));

type ReviewBody = RequestScope & { decision: 'approve' | 'reject'; review_notes: string | null };

export const reviewMeasurement = (seen: HealthMeasurement, review: ReviewBody) =>
  schoolClient.post(`/health/records/${seen.id}/review`, review, forSeen(seen));

/**
 * Only the two ids are picked from the scope, so other keys of the object passed in are not sent.
 */
export const resetMeasurementEdits = (id: number, { school_id, school_year_id }: RequestScope) =>
  schoolClient.post(`/health/records/${id}/reset-edits`, { school_id, school_year_id });

// Services

export const getHealthServices = (
  chosen: { section_id?: number | string; category_id?: number | string },
  call: Read,
) => read<HealthServicesData>('/health/services', call, given(chosen));

/** Only the entries that were changed: the others keep their date. */
export const saveServiceRecords = (
  list: {
    section_id: number;
    category_id: number;
    service_date: string;
    records: (ServiceEntry & { student_id: number })[];
  },
  shown: HealthServicesData['students'],
) => {
  // Covers all learners shown, not just those in `list.records`. A learner without a service keeps
  // that empty value in place of a text.
  const entries = shown.map(({ id, service }) => [id, service && entryText(service)]);
  return schoolClient.post('/health/services/records', list, {
    headers: formerValues(Object.fromEntries(entries)),
  });
};

/** The requests of a form that adds a record, or changes the one with its id, in the chosen school. */
function recordsOf<Item extends { id: number }>(path: string) {
  // Both methods take the path from the closure and don't use `this`, which is why they can be
  // destructured and renamed below.
  return {
    // The id goes into the path and is left out of the body. Without one the entry is posted as
    // new.
    async save({ id, ...entry }: Partial<Draft<Item>>, options?: SaveOptions): Promise<Item> {
      const reply = id
        ? await schoolClient.put(`${path}/${id}`, entry, options)
        : await schoolClient.post(path, entry, options);
      return unwrapResponseData(reply);
    },
    archive: (id: number) => schoolClient.delete(`${path}/${id}`),
  };
}

export const { save: saveServiceCategory, archive: archiveServiceCategory } =
  recordsOf<HealthServiceCategory>('/health/services/categories');

// Medicines

export const getClinicMedicines = (call: Read) => read<ClinicMedicinesData>('/health/medicines', call);

export const { save: saveMedicine, archive: archiveMedicine } =
  recordsOf<ClinicMedicine>('/health/medicines');

export type TransactionBody = {
  medicine_id: number;
  transaction_type: TransactionType;
  quantity: number | string;
  student_id: number | null;
  transaction_at: string;
  complaint_reason: string;
  dosage_instructions: string;
  remarks: string;
};

export const recordMedicineTransaction = (transaction: TransactionBody, options?: SaveOptions) =>
  schoolClient.post('/health/medicine-transactions', transaction, options);

// Settings

export async function getHealthSettings(call: Read): Promise<HealthSettings> {
  // Reading gives the settings inside a `settings` key, which is taken off here. The reply to
  // saving is used as the settings directly.
  return (await read<{ settings: HealthSettings }>('/health/settings', call)).settings;
}

export async function saveHealthSettings(
  settings: HealthSettings,
  options?: SaveOptions,
): Promise<HealthSettings> {
  return unwrapResponseData(await schoolClient.put('/health/settings', settings, options));
}
