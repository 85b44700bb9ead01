import type { ContactChange } from './api';
import { type FamilyStatus, familyStatuses } from './familyChoices';
import type { FamilyContact, FamilyParent, FamilyRecord } from './familyRecord';

/** What a parent's forms start from. */

export function familyStatusOf({ profile }: FamilyParent): FamilyStatus {
  const stored = profile?.status === 'Deceased' ? 'deceased' : profile?.familyStatus;
  return familyStatuses.find(({ value }) => value === stored)?.value ?? 'none';
}

/** With whom the status is shared: saving it again, or taking it back, must reach the same two. */
export function partnerOf(parent: FamilyParent, { unions }: Pick<FamilyRecord, 'unions'>): number | null {
  const union = unions.find(
    ({ parentOneId, parentTwoId, status }) =>
      [parentOneId, parentTwoId].includes(parent.id) && status === familyStatusOf(parent),
  );
  if (!union) return null;
  return union.parentOneId === parent.id ? union.parentTwoId : union.parentOneId;
}

type ContactFields = { contact_number: string; email: string };

export function contactFieldsOf({ contacts }: { contacts: FamilyContact[] }): ContactFields {
  const first = (type: FamilyContact['type']) => contacts.find((one) => one.type === type)?.value ?? '';
  return { contact_number: first('phone'), email: first('email') };
}

/** Only what the user has changed: an empty field may stand for a contact that isn't shown to them. */
export function contactChange(shown: ContactFields, fields: ContactFields): ContactChange {
  const names = ['contact_number', 'email'] as const;
  const changed = names.filter((name) => fields[name].trim() !== shown[name]);
  return Object.fromEntries(changed.map((name) => [name, fields[name].trim() || null]));
}
