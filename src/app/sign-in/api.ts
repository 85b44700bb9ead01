import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';

/** The client id of the school's Google sign-in; empty when none is set up. */
export async function getGoogleClientId(signal: AbortSignal): Promise<string> {
  const reply = await apiClient.get('/auth/google/config', { signal });
  const { enabled, client_id } = unwrapResponseData<{ enabled?: boolean; client_id?: string }>(reply);
  return (enabled && client_id) || '';
}
