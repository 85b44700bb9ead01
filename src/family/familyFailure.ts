import { replyStatus } from '@/app/http/send';
import type { Loaded } from '@/app/http/useLoad';
import type { FamilyRecord } from './familyRecord';

/** Why a load has failed. */
export type RequestErrorState = {
  /** Empty while all is well. */
  error: string;
  unauthorized?: boolean;
  forbidden?: boolean;
  notFound?: boolean;
  invalid?: boolean;
};

export function classifyRequestError({
  error,
  failure,
}: Pick<Loaded<unknown>, 'error' | 'failure'>): RequestErrorState {
  const status = replyStatus(failure);
  return {
    error,
    unauthorized: status === 401,
    forbidden: status === 403,
    notFound: status === 404,
    invalid: status === 422,
  };
}

export type FamilyTreeState = RequestErrorState & { loading: boolean; detail: FamilyRecord | null };

/** A family that is read again, after a change to it, stays in sight meanwhile, and when that fails. */
export const familyTreeState = (family: Loaded<FamilyRecord>): FamilyTreeState => ({
  ...classifyRequestError(family),
  loading: family.loading && !family.data,
  detail: family.data,
});
