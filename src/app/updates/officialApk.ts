import { parseUrl } from '@/app/config/addresses';
import { buildConfig } from '@/app/config/config';
import type { ReleaseManifest } from './manifest';

/** The package and the signer of the school's own Android app. */
export const expectedAndroidRelease = {
  packageId: buildConfig.androidPackageId,
  signerSha256: buildConfig.androidSignerSha256,
};

/** The address as the browser writes it, when it is the official one and nothing else; otherwise null. */
export function isOfficialApkUrl(address: string): string | null {
  const official = parseUrl(buildConfig.apkDownloadPath, buildConfig.webOrigin);
  const url = parseUrl(address);
  if (!official || !url || url.origin !== official.origin || url.pathname !== official.pathname) return null;
  return url.username || url.password || /[?#]/.test(address) ? null : url.href;
}

/** The address of a package that names the expected signer and a checksum; null for any other, and where none is set. */
export function trustedApkUrl({ android }: ReleaseManifest): string | null {
  const { packageId, signerSha256 } = expectedAndroidRelease;
  if (!packageId || !signerSha256) return null;
  const isOurs = android.packageId === packageId && android.signerSha256 === signerSha256;
  return isOurs && /^[0-9a-f]{64}$/.test(android.sha256) ? isOfficialApkUrl(android.apkUrl) : null;
}
