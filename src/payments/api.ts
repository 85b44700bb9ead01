/*
 * Gathers the requests for payment notices, cash, remittances and receipts. They go through
 * `schoolClient`, apart from the public receipt, which uses `apiClient`. Functions that promise a
 * record unwrap the reply first, while several that change or archive hand back the client's reply
 * as it is. Where a record may have changed since its user read it, the request carries what was
 * seen: a `version` in the body, or former values in the headers.
 */
import { apiClient } from '@/app/http/apiClient';
import { formerValues } from '@/app/http/formerValues';
import type { SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import { schoolClient } from '@/app/http/schoolClient';
import type {
  PaymentCollection,
  PaymentNotice,
  PaymentsWorkspace,
  PublicReceipt,
  ReceiptClaim,
  RecordedCash,
  Remittance,
} from './records';
import type { ReceiptLine } from './rules/breakdown';

export type { PaymentNotice } from './records';

type Scope = { school_year_id?: number; grade_level?: string; section_id?: string };

/** The notices and their totals alone, without who has paid. */
export async function listPaymentNotices(signal?: AbortSignal): Promise<PaymentNotice[]> {
  const reply = await schoolClient.get('/payments', { params: { summary: 1 }, signal });
  // A reply without categories becomes an empty list, so callers can go through the result without
  // a check.
  return unwrapResponseData<{ categories?: PaymentNotice[] }>(reply).categories ?? [];
}

export async function getPaymentsWorkspace(params: Scope, signal?: AbortSignal): Promise<PaymentsWorkspace> {
  return unwrapResponseData(await schoolClient.get('/payments', { params, signal }));
}

export async function listReceiptClaims(params: Scope): Promise<ReceiptClaim[]> {
  return unwrapResponseData(await schoolClient.get('/payments/submissions', { params }));
}

export async function listRemittances(params: Scope): Promise<Remittance[]> {
  return unwrapResponseData(await schoolClient.get('/payments/remittances', { params }));
}

// Notices

export type NoticeBody = {
  school_year_id?: number;
  section_ids: number[];
  title: string;
  description: string;
  category_type: string;
  subject_id: string;
  /**
   * Text here, but a number in `PackageItem`: an amount taken from one to the other has to be
   * converted.
   */
  amount: string;
  due_date: string;
  is_mandatory: boolean;
  is_per_parent: boolean;
};

export type PackageItem = { title: string; amount: number; is_per_parent: boolean; subgroup_title?: string };
export type PackageBody = {
  school_year_id?: number;
  section_ids: number[];
  package_title: string;
  description: string;
  category_type: string;
  subject_id: string | null;
  due_date: string | null;
  is_mandatory: boolean;
  items: PackageItem[];
};

/** Whether somebody else has to approve it first. */
type Created = { is_pending?: boolean };

/**
 * `is_pending` may be missing from the reply, which reads the same as false: nobody else has to
 * approve.
 */
export const createNotice = async (notice: NoticeBody, form?: string): Promise<Created> =>
  unwrapResponseData(await schoolClient.post('/payments', notice, { about: 'the new notice', form }));

/**
 * One request carries the package with all its items, and has a longer time limit than a single
 * notice asks for.
 */
export const createPackage = async (contribution: PackageBody, form?: string): Promise<Created> =>
  unwrapResponseData(
    await schoolClient.post('/payments/packages', contribution, {
      about: 'the new package',
      form,
      timeout: 90_000,
    }),
  );

export const updateNotice = (id: number, notice: NoticeBody, options: SaveOptions) =>
  schoolClient.put(`/payments/${id}`, notice, options);

/**
 * Takes the whole notice rather than its id, so that the approval bears the version its user was
 * looking at.
 */
export const approveNotice = ({ id, version }: PaymentNotice) =>
  schoolClient.post(`/payments/${id}/review`, { decision: 'approve', version });

export const archiveNotice = (id: number) =>
  schoolClient.delete(`/payments/${id}`, { about: 'its archiving' });

// Cash

export type CollectionBody = {
  student_id: number | string;
  parent_id: number | string | null;
  amount_paid: number | string;
  payment_date: string;
  receipt_number?: string | null;
  payment_method: string;
  remarks: string | null;
};

export async function addCollection(
  notice: number,
  collection: CollectionBody,
  form?: string,
): Promise<RecordedCash> {
  // Whose it is, and what for, may be what was wrong.
  const options = { about: 'the cash in the form', anywhere: true, form };
  // The collection is recorded under the notice in the path; the body says whose it is but not
  // what it's for.
  return unwrapResponseData(await schoolClient.post(`/payments/${notice}/collections`, collection, options));
}

/** `shown` is what the form began with. */
export const changeCollection = (
  id: number,
  changed: Partial<CollectionBody>,
  shown: Partial<CollectionBody>,
) => schoolClient.put(`/payments/collections/${id}`, changed, { headers: formerValues(shown) });

/** Counts for the amount that its user has read. */
export const archiveCollection = ({ id, amount }: PaymentCollection) =>
  schoolClient.delete(`/payments/collections/${id}`, {
    about: 'its archiving',
    headers: formerValues({ amount_paid: amount }),
  });

type Collectors = { user_ids: number[] };

/**
 * The body bears the new choice and the headers the one it replaces. Swapping the last two
 * arguments still compiles, as both have the same type.
 */
export const saveCollectors = (school_year_id: number | undefined, chosen: Collectors, shown: Collectors) =>
  schoolClient.put('/payments/collectors', { school_year_id, ...chosen }, { headers: formerValues(shown) });

export type RemittanceBody = {
  collection_ids: number[];
  remittance_date: string;
  remittance_method: string;
  remarks: string;
};

/** `known` are the remittances so far: returned by the treasurer, the same cash goes out a second time. */
export async function addRemittance(
  remittance: RemittanceBody,
  known: readonly Remittance[],
  form?: string,
): Promise<Remittance> {
  // The ids join with commas: after remittances 4 and 7 the text ends in "4,7". Once a further one
  // is known the text differs, even if the cash sent is the same, and so a second handing over
  // isn't taken for a repeat of the first.
  const about = `cash after the remittances ${known.map(({ id }) => id)}`;
  return unwrapResponseData(await schoolClient.post('/payments/remittances', remittance, { about, form }));
}

export type Decision = 'approve' | 'reject';

export async function decideRemittance(id: number, decision: Decision): Promise<Remittance> {
  return unwrapResponseData(await schoolClient.post(`/payments/remittances/${id}/review`, { decision }));
}

// Receipts

const receiptForm = { about: 'the receipt in the form', timeout: 90_000 };

/**
 * The claim travels as form data, so that a photo can go along with the fields. `form` is added to
 * a copy of the shared options, which stay unchanged for the next upload.
 */
export async function addReceiptClaim(claim: FormData, form?: string): Promise<ReceiptClaim> {
  return unwrapResponseData(
    await schoolClient.post('/payments/submissions', claim, { ...receiptForm, form }),
  );
}

/**
 * Sends the version of the claim along with the decision, so it must be given the claim that the
 * reviewer has read, not one put together from an id.
 */
export async function decideReceiptClaim(
  { id, version }: ReceiptClaim,
  decision: Decision,
): Promise<ReceiptClaim> {
  return unwrapResponseData(
    await schoolClient.post(`/payments/submissions/${id}/review`, { decision, version }),
  );
}

export const distributeReceiptClaim = (id: number, lines: ReceiptLine[]) =>
  schoolClient.put(`/payments/submissions/${id}/distribution`, { lines });

type EvidenceNumbers = { system_receipt_number: string; external_receipt_number: string };

export async function addReceiptEvidence(evidence: FormData, form?: string): Promise<EvidenceNumbers> {
  return unwrapResponseData(
    await schoolClient.post('/payments/receipt-evidence', evidence, { ...receiptForm, form }),
  );
}

async function getImage(path: string): Promise<Blob> {
  // The reply is the file itself, so its data is returned directly instead of being unwrapped like
  // a record.
  return (await schoolClient.get<Blob>(path, { responseType: 'blob', timeout: 60_000 })).data;
}

export const getClaimImage = (id: number) => getImage(`/payments/submissions/${id}/evidence`);
export const getReceiptImage = (id: number) => getImage(`/payments/receipt-evidence/${id}/file`);

export async function getPublicReceipt(receipt: string, signal?: AbortSignal): Promise<PublicReceipt> {
  // Encoding keeps the receipt within one part of the path: "A/12" goes out as "A%2F12", where a
  // bare slash would lead to another address.
  const reply = await apiClient.get(`/payments/receipts/${encodeURIComponent(receipt)}`, { signal });
  return unwrapResponseData(reply);
}
