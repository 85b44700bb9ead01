import { apiClient } from '@/app/http/apiClient';
import type { SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import { schoolClient } from '@/app/http/schoolClient';
import type {
  PaymentCollection,
  PaymentNotice,
  PaymentsWorkspace,
  PublicReceipt,
  ReceiptClaim,
  Remittance,
} from './records';
import type { ReceiptLine } from './rules/breakdown';

export type { PaymentNotice } from './records';

type Scope = { school_year_id?: number; grade_level?: string; section_id?: string };
/** The same write sent again under its key is done once. */
type Once = { 'Idempotency-Key': string };

/** The notices and their totals alone, without who has paid. */
export async function listPaymentNotices(signal?: AbortSignal): Promise<PaymentNotice[]> {
  const reply = await schoolClient.get('/payments', { params: { summary: 1 }, signal });
  return unwrapResponseData<{ categories?: PaymentNotice[] }>(reply).categories ?? [];
}

export async function getPaymentsWorkspace(params: Scope, signal?: AbortSignal): Promise<PaymentsWorkspace> {
  return unwrapResponseData(await schoolClient.get('/payments', { params, signal }));
}

export async function listReceiptClaims(params: Scope, signal?: AbortSignal): Promise<ReceiptClaim[]> {
  return unwrapResponseData(await schoolClient.get('/payments/submissions', { params, signal }));
}

export async function listRemittances(params: Scope, signal?: AbortSignal): Promise<Remittance[]> {
  return unwrapResponseData(await schoolClient.get('/payments/remittances', { params, signal }));
}

// Notices

export type NoticeBody = {
  school_year_id?: number;
  section_ids: number[];
  title: string;
  description: string;
  category_type: string;
  subject_id: string;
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

export const createNotice = (notice: NoticeBody, headers: Once) =>
  schoolClient.post('/payments', notice, { headers });

export const createPackage = (contribution: PackageBody, headers: Once) =>
  schoolClient.post('/payments/packages', contribution, { headers, timeout: 90_000 });

export const updateNotice = (id: number, notice: NoticeBody, options: SaveOptions) =>
  schoolClient.put(`/payments/${id}`, notice, options);

export const approveNotice = ({ id, version }: PaymentNotice, headers: Once) =>
  schoolClient.post(`/payments/${id}/review`, { decision: 'approve', version }, { headers });

export const archiveNotice = (id: number, headers: Once) =>
  schoolClient.delete(`/payments/${id}`, { headers });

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
  headers: Once,
): Promise<PaymentCollection> {
  return unwrapResponseData(
    await schoolClient.post(`/payments/${notice}/collections`, collection, { headers }),
  );
}

export const changeCollection = (id: number, changed: Partial<CollectionBody>) =>
  schoolClient.put(`/payments/collections/${id}`, changed);

export const archiveCollection = (id: number, headers: Once) =>
  schoolClient.delete(`/payments/collections/${id}`, { headers });

export const saveCollectors = (school_year_id: number | undefined, user_ids: number[]) =>
  schoolClient.put('/payments/collectors', { school_year_id, user_ids });

export type RemittanceBody = {
  collection_ids: number[];
  remittance_date: string;
  remittance_method: string;
  remarks: string;
};

export async function addRemittance(remittance: RemittanceBody, headers: Once): Promise<Remittance> {
  return unwrapResponseData(await schoolClient.post('/payments/remittances', remittance, { headers }));
}

export type Decision = 'approve' | 'reject';

export async function decideRemittance(id: number, decision: Decision, headers: Once): Promise<Remittance> {
  const reply = await schoolClient.post(`/payments/remittances/${id}/review`, { decision }, { headers });
  return unwrapResponseData(reply);
}

// Receipts

export async function addReceiptClaim(claim: FormData, headers: Once): Promise<ReceiptClaim> {
  const reply = await schoolClient.post('/payments/submissions', claim, { headers, timeout: 90_000 });
  return unwrapResponseData(reply);
}

export async function decideReceiptClaim(
  { id, version }: ReceiptClaim,
  decision: Decision,
  headers: Once,
): Promise<ReceiptClaim> {
  const reply = await schoolClient.post(
    `/payments/submissions/${id}/review`,
    { decision, version },
    { headers },
  );
  return unwrapResponseData(reply);
}

export const distributeReceiptClaim = (id: number, lines: ReceiptLine[], headers: Once) =>
  schoolClient.put(`/payments/submissions/${id}/distribution`, { lines }, { headers });

type EvidenceNumbers = { system_receipt_number: string; external_receipt_number: string };

export async function addReceiptEvidence(evidence: FormData, headers: Once): Promise<EvidenceNumbers> {
  const reply = await schoolClient.post('/payments/receipt-evidence', evidence, { headers, timeout: 90_000 });
  return unwrapResponseData(reply);
}

async function getImage(path: string): Promise<Blob> {
  return (await schoolClient.get<Blob>(path, { responseType: 'blob', timeout: 60_000 })).data;
}

export const getClaimImage = (id: number) => getImage(`/payments/submissions/${id}/evidence`);
export const getReceiptImage = (id: number) => getImage(`/payments/receipt-evidence/${id}/file`);

export async function getPublicReceipt(receipt: string, signal?: AbortSignal): Promise<PublicReceipt> {
  const reply = await apiClient.get(`/payments/receipts/${encodeURIComponent(receipt)}`, { signal });
  return unwrapResponseData(reply);
}
