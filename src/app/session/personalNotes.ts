import { pageStorage, removeStorageSafely } from '@/app/storage';
import { forgetGameBoards } from './gameBoards';

/** What screens note down in the browser about the person in front of them. Settings of the device are none of it. */
const personal = [
  'nimbra.attendance.submitted.',
  'nimbra_attendance_changed',
  'nimbra.inventory.offline-cache.',
  'nimbra_inventory_scope',
];

export function forgetPersonalNotes(exceptOf?: number): void {
  const storage = pageStorage('local');
  for (const key of Object.keys(storage ?? {})) {
    if (personal.some((start) => key.startsWith(start))) removeStorageSafely(storage, key);
  }
  forgetGameBoards(exceptOf);
}

/** What a tab keeps for itself is all about the person who used it. */
export function forgetTabNotes(): void {
  const ofTab = pageStorage('session');
  for (const key of Object.keys(ofTab ?? {})) removeStorageSafely(ofTab, key);
}
