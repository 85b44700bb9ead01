import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';

/** A new text of the notice gets a new version, and every device shows it again. */
const privacyNoticeVersion = 'tavrel-ra10173-2026-09';
const key = 'nimbra_tavrel_privacy_notice';

export function noticeAcknowledged(): boolean {
  return readStorageSafely(pageStorage('local'), key) === privacyNoticeVersion;
}

export function acknowledgeNotice(): void {
  writeStorageSafely(pageStorage('local'), key, privacyNoticeVersion);
}
