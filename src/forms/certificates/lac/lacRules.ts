/*
 * Holds the rules for LAC certificates that need no React: their type, their key, the filter
 * behind the list, and the settings tab for an incomplete profile. The functions are pure, and the
 * choice lists supply the values that the filter compares, so a value changed in one place must be
 * changed in the other.
 */
import { finderOf } from '@/app/textSearch';
import type { Choice } from '@/app/ui/ChoiceField';
import type { LacItem } from '../records';

type LacFilters = { search: string; type: string; eligibility: string };

export const typeChoices: readonly Choice[] = [
  { value: 'all', label: 'All certificates' },
  { value: 'participation', label: 'Participation' },
  { value: 'facilitator', label: 'Appreciation (Facilitator)' },
];

export const eligibilityChoices: readonly Choice[] = [
  { value: 'all', label: 'All records' },
  { value: 'standard', label: 'Standard' },
  { value: 'override', label: 'Admin approved' },
  { value: 'pending', label: 'Pending approval' },
];

/**
 * A missing type means participation. An item without certificate_type is therefore labelled,
 * searched and keyed as 'participation'.
 */
export function lacTypeOf({ certificate_type }: LacItem) {
  return certificate_type ?? 'participation';
}

/** A teacher who has no serial number yet may wait for several certificates: as participant, and for each session. */
export function lacCertificateKey(item: LacItem): string {
  // An empty serial number falls through to the composed key as well. Teacher 1 leading session 4
  // gets '1-facilitator-4', which stays apart from '1-facilitator-5'.
  return item.certificate?.serial_number || [item.id, lacTypeOf(item), item.session_id ?? ''].join('-');
}

export function filterLacCertificates(
  items: readonly LacItem[],
  { search, type, eligibility }: LacFilters,
): LacItem[] {
  // The matcher is made once for the whole list, not for each item.
  const matches = finderOf(search);
  return items.filter((item) => {
    // All these texts go into one match, so the words of a search may lie in different fields:
    // 'TASKS ben' finds Ben Cruz by topic and name.
    if (!matches(item.name, item.position, item.designation, item.topic, lacTypeOf(item))) return false;
    if (type !== 'all' && item.certificate_type !== type) return false;
    if (eligibility === 'standard') return !item.eligibility_overridden;
    if (eligibility === 'override') return Boolean(item.eligibility_overridden);
    // Here 'all' is left, along with values not handled above, and keeps the item. Only 'pending'
    // asks for one that cannot be downloaded, which may also be listed under 'standard'.
    return eligibility !== 'pending' || !item.can_download;
  });
}

/** Where the signed-in teacher adds what the profile lacks. */
export function profileAddress(missing: readonly string[]): string {
  const has = (part: string) => missing.includes(part);
  // One tab is chosen even when several things are missing: height or weight first, then the
  // picture, then the general profile tab.
  const tab = has('height') || has('weight') ? 'health' : has('profile picture') ? 'photo' : 'profile';
  return `/settings/profile?tab=${tab}`;
}
