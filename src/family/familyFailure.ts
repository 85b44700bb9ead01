import { RequestError } from '@/app/http/send';
import type { Loaded } from '@/app/http/useLoad';
import type { FamilyLinkFailure } from './FamilyLinkErrorState';

/** What kind of failure a load has ended with. */
export function failureOf({ error, failure }: Pick<Loaded<unknown>, 'error' | 'failure'>): FamilyLinkFailure {
  const status = failure instanceof RequestError ? failure.response?.status : undefined;
  return {
    error,
    unauthorized: status === 401,
    forbidden: status === 403,
    notFound: status === 404,
    invalid: status === 422,
  };
}
