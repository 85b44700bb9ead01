import { now } from '@/app/dates/clock';
import { type AppEvents, announce, listen } from '@/app/events';
import { pageStorage, writeStorageSafely } from '@/app/storage';

/** A hint at what changed, never the marks themselves: who hears it reads the server again. */
export type AttendanceChangedNotice = NonNullable<AppEvents['nimbra:attendance:changed']>;

/** Nobody reads this entry: writing it is how other tabs come to hear of the change. */
const storageKey = 'nimbra_attendance_changed';

export function broadcastAttendanceChanged(notice: AttendanceChangedNotice = {}): void {
  announce('nimbra:attendance:changed', notice);
  const text = JSON.stringify({ ...notice, changed_at: now().getTime() });
  writeStorageSafely(pageStorage('local'), storageKey, text);
}

/** Hears changes of this tab and, without their details, of other tabs. Returns the unsubscribe function. */
export function onAttendanceChanged(listener: (notice: AttendanceChangedNotice) => void): () => void {
  const stopListening = listen('nimbra:attendance:changed', (notice) => listener(notice ?? {}));
  const onStorage = ({ key, newValue }: StorageEvent) => {
    if (key === storageKey && newValue) listener({});
  };
  window.addEventListener('storage', onStorage);
  return () => {
    stopListening();
    window.removeEventListener('storage', onStorage);
  };
}
