/*
 * Each call reads the scope anew, so a change of school or year counts from the next request on.
 */
import { type ApiOptions, apiClient } from './apiClient';
import { shownScope } from './schoolScope';

function inChosenSchool(options: ApiOptions = {}): ApiOptions {
  const { school_id, school_year_id } = shownScope();
  // The caller's own params come last and win: with school 4 chosen, `{ school_id: 9 }` asks for
  // school 9 and keeps the shown year.
  return { ...options, params: { school_id, school_year_id, ...options.params } };
}

/** `apiClient` for addresses to which it doesn't add the chosen school and year by itself. */
export const schoolClient = {
  get: <T>(url: string, options?: ApiOptions) => apiClient.get<T>(url, inChosenSchool(options)),
  post: <T>(url: string, data?: unknown, options?: ApiOptions) =>
    apiClient.post<T>(url, data, inChosenSchool(options)),
  put: <T>(url: string, data?: unknown, options?: ApiOptions) =>
    apiClient.put<T>(url, data, inChosenSchool(options)),
  delete: <T>(url: string, options?: ApiOptions & { data?: unknown }) =>
    apiClient.delete<T>(url, inChosenSchool(options)),
};
