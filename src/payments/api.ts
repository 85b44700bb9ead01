import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';

/** A contribution that is collected, with what the reader may know of it. */
export type PaymentNotice = {
  id: number;
  title: string;
  /** Only "approved" ones are collected. */
  status: string;
  due_date?: string | null;
  amount: number;
  category_type?: string | null;
  /** Of the reader's own family. */
  my_balances?: { balance: number }[];
  collected_count?: number;
  eligible_count?: number;
  section_ids?: number[];
  is_per_parent?: boolean;
  eligible_parent_count?: number;
  collected_total?: number;
};

export async function listPaymentNotices(signal?: AbortSignal): Promise<PaymentNotice[]> {
  const reply = await apiClient.get('/payments', { signal });
  return unwrapResponseData<{ categories?: PaymentNotice[] }>(reply).categories ?? [];
}
