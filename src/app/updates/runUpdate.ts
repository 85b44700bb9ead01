/*
 * Starts an update: Android goes through the native side or an external address, the web page
 * through a reload. restartForUpdate does not ask restartHindrance itself, so its caller has to do
 * that first or typed and unkept work may be lost.
 */
import { openExternal } from '@/app/config/addresses';
import { stillSaving } from '@/app/http/underWay';
import { callNativeNotifications } from '@/app/push/nativePush';
import { unkeptCount } from '@/app/saving/unkept';
import { hasUnfinishedForm } from '@/app/ui/unsavedPages';
import { type ReleaseManifest, releaseSignature } from './manifest';
import { isOfficialApkUrl } from './officialApk';
import { releaseKeys, writeLocalSetting } from './updateMemory';

/** Of the download in the Android app: `ready`, `downloading`, or another word. */
export type NativeStatus = { state: string; progress?: number | null };

/** Why the page can't be loaded anew without losing something; empty when it can. */
export function restartHindrance(): string {
  if (hasUnfinishedForm()) return 'Save or close the form that you are filling in first.';
  if (unkeptCount() > 0) return stillSaving;
  return '';
}

/**
 * Without a native status, or when the native call fails, the address is opened outside instead.
 * Any state but `ready` asks for the download.
 */
export async function installAndroidUpdate({ android }: ReleaseManifest, status: NativeStatus | null) {
  const address = isOfficialApkUrl(android.apkUrl);
  if (!address) return;
  if (!status) return openExternal(address);
  try {
    await callNativeNotifications(
      status.state === 'ready' ? 'installReleaseUpdate' : 'downloadReleaseUpdate',
    );
  } catch {
    openExternal(address);
  }
}

export function restartForUpdate(kind: 'frontend' | 'backend', manifest: ReleaseManifest): void {
  const { frontend, backend } = manifest;
  const signature = releaseSignature(manifest);
  if (kind === 'backend') {
    writeLocalSetting(releaseKeys.backendAcknowledged, backend.build || backend.version);
  }
  // Stored before the page is left, since nothing after the replacement can be relied on to run.
  writeLocalSetting(releaseKeys.announced, signature);
  const address = new URL(window.location.href);
  // set overwrites the mark of an earlier update, so the address doesn't grow with each one.
  address.searchParams.set('nimbra_update', frontend.build || signature);
  window.location.replace(address);
}
