import { apiClient } from '@/app/http/apiClient';
import { digestOf, formerValues } from '@/app/http/formerValues';
import type { Draft, SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import { shownScope } from '@/app/http/schoolScope';
import type { AccountFilters, NewAccount } from './accountRules';
import type { AccountDirectory, AccountFields, OpenedRecord, RegistrationRequest } from './records';

const path = '/tavrel/accounts';

/** The school in the request is the one of the filter, not the one at which the user works. */
const scopeOf = (school_id: string | null) => ({
  school_id: Number(school_id) || null,
  school_year_id: shownScope().school_year_id,
});

export async function listAccounts(
  filters: AccountFilters & { page: number },
  signal?: AbortSignal,
): Promise<AccountDirectory> {
  const { school_id, ...params } = filters;
  return unwrapResponseData(await apiClient.get(path, { params, scope: scopeOf(school_id), signal }));
}

const emptied = <Fields extends object>(fields: Fields) =>
  Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, value === '' ? null : value]));

type Saved = { data?: OpenedRecord | null };

export async function changeAccount(
  id: number,
  fields: Draft<AccountFields>,
  school_year_id: number,
  { headers }: SaveOptions,
): Promise<OpenedRecord | null> {
  const body = { ...emptied(fields), school_year_id };
  const reply = await apiClient.put<Saved>(`${path}/${id}`, body, { headers, scope: scopeOf(null) });
  return reply.data?.data ?? null;
}

/** With a key of its own: the usual one is made of the whole body, and nothing of a password is noted down. */
export async function addAccount(
  account: Draft<NewAccount>,
  school_year_id: number,
  { headers, about }: SaveOptions,
): Promise<OpenedRecord | null> {
  const { password: _, password_confirmation: _again, ...person } = account;
  const key = `${about} ${digestOf(person)}`;
  const reply = await apiClient.post<Saved>(
    path,
    { ...emptied(account), school_year_id },
    { headers: { ...headers, 'Idempotency-Key': key }, scope: scopeOf(null) },
  );
  return reply.data?.data ?? null;
}

export const deactivateAccount = (id: number) => apiClient.delete(`${path}/${id}`, { scope: scopeOf(null) });

export const passwordResetPath = (id: number) => `${path}/${id}/reset-password`;

export type Decision = 'approved' | 'rejected';

/** An approval counts for the record that the reviewer has read of. */
export async function decideRegistration(
  { id, opens, enrolls_again, stays_in_class, namesakes, likely_learners }: RegistrationRequest,
  body: {
    decision: Decision;
    review_note: string | null;
    /** Whom an approved registration is about, where that was asked: the id of a learner, or `new`. */
    learner?: string;
  },
  options?: SaveOptions,
): Promise<string> {
  const reply = await apiClient.post<{ message?: string }>(`${path}/registrations/${id}`, body, {
    ...options,
    headers: formerValues({ opens, enrolls_again, stays_in_class, namesakes, likely_learners }),
  });
  return reply.data?.message || `Registration ${body.decision}.`;
}
