/*
 * Makes the requests behind the registration form: the options, the schools of a district, the
 * classes of a school and the registration itself. The options go by plain `fetch`, the others
 * through `apiClient`. Lists missing from a reply become empty ones, so the fields can map over
 * them without a check.
 */
import { apiClient } from '@/app/http/apiClient';
import { ShownError, unwrapResponseData } from '@/app/http/reply';
import { addressOf } from '@/app/http/send';
import { type RegistrationForm, type RegistrationKind, sentForm } from './registrationForm';

type RegistrationOptions = {
  districts: { id: number; name: string }[];
  positions: string[];
  designations: string[];
  school_year: { id: number; year_label: string } | null;
};
type School = { id: number; name: string };
type PublicSection = { id: number; grade_name: string; section_name: string };

/**
 * Fills whatever key the reply leaves out.
 */
const noOptions: RegistrationOptions = { districts: [], positions: [], designations: [], school_year: null };

/** Asked as by anyone, also on a device where someone is signed in. */
export async function getRegistrationOptions(signal: AbortSignal): Promise<RegistrationOptions> {
  const headers = { Accept: 'application/json' };
  const reply = await fetch(addressOf('/registration/options'), { headers, cache: 'no-store', signal }).catch(
    () => {
      throw new ShownError('Unable to load districts. Please retry.');
    },
  );
  // `fetch` resolves for error statuses too, so they are turned away here: a 503 reads
  // 'Registration options are unavailable (503).'
  if (!reply.ok) throw new ShownError(`Registration options are unavailable (${reply.status}).`);
  const { data } = (await reply.json()) as { data?: Partial<RegistrationOptions> };
  // The reply is spread last and wins. One with only `districts` still gets empty positions and
  // designations, and one without `data` gives the defaults alone.
  return { ...noOptions, ...data };
}

export async function listSchools(district_id: string, signal: AbortSignal): Promise<School[]> {
  const reply = await apiClient.get('/catalog/schools', { params: { district_id }, signal });
  return unwrapResponseData<{ schools?: School[] }>(reply).schools ?? [];
}

export async function listPublicSections(
  params: { school_id: string; school_year_id?: number },
  signal: AbortSignal,
): Promise<PublicSection[]> {
  const reply = await apiClient.get('/catalog/sections/public', { params, signal });
  return unwrapResponseData<{ sections?: PublicSection[] }>(reply).sections ?? [];
}

/**
 * The kind is the last part of the address, and `sentForm` blanks a student's passwords. An empty
 * message is replaced as well as a missing one, because the page takes '' for not yet received.
 */
export async function register(kind: RegistrationKind, form: RegistrationForm): Promise<string> {
  const reply = await apiClient.post<{ message?: string }>(`/registration/${kind}`, sentForm(kind, form));
  return reply.data?.message || 'Registration submitted.';
}
