/*
 * Compares a published manifest with the running build and returns the one update to tell of, or
 * null. In the Android app the package is judged first, as a new web version reaches it only
 * through a new APK. Then come the web client and last the server, so of several updates only the
 * first is told.
 */
import { buildConfig } from '@/app/config/config';
import { count, productId, type ReleaseManifest } from './manifest';
import { trustedApkUrl } from './officialApk';
import { isNewerBuild } from './versions';

export type UpdateDecision = {
  kind: 'android' | 'android-unavailable' | 'frontend' | 'backend';
  /** Nobody can go on without it. */
  required: boolean;
  title: string;
  message: string;
  actionLabel: string;
};

export const currentBuild = {
  frontendVersion: buildConfig.appVersion,
  frontendBuild: buildConfig.buildId,
  backendVersion: buildConfig.backendVersion,
  backendBuild: buildConfig.backendBuildId,
  androidVersionCode: count(buildConfig.androidVersionCode),
  androidPackageId: buildConfig.androidPackageId,
};

type Options = {
  build?: typeof currentBuild;
  /** In the Android app, which has the client in its package. */
  native: boolean;
  /** The server's build for which the user has restarted last. */
  acknowledged?: string;
};

const restart = 'Restart and update';

/** Whether and how the running client must be updated. */
export function decideUpdate(
  manifest: ReleaseManifest | null,
  { build = currentBuild, native, acknowledged = '' }: Options,
): UpdateDecision | null {
  // A manifest that names no product is accepted; one that names another is ignored.
  if (!manifest || (manifest.product && manifest.product !== productId)) return null;
  const { frontend, backend, policy } = manifest;
  const webIsNewer = isNewerBuild(
    frontend.version,
    build.frontendVersion,
    frontend.build,
    build.frontendBuild,
  );
  const androidUpdate = native ? decideAndroid(manifest, build, webIsNewer) : null;
  if (androidUpdate) return androidUpdate;
  // In the app a newer web version never gets this far: `decideAndroid` has already answered it,
  // either with an APK or with `android-unavailable`.
  if (!native && webIsNewer) {
    return {
      kind: 'frontend',
      required: policy.required,
      title: 'A new Nimbra School Records web version is ready',
      message:
        'The verified web update is ready in the background. Restart Nimbra once to apply it; saved records and account data remain intact.',
      actionLabel: restart,
    };
  }
  // The build names the server's release, or the version where there is no build. With build "7"
  // published and "7" acknowledged, nothing is told. The check for an empty value matters because
  // `acknowledged` is empty by default too.
  const published = backend.build || backend.version;
  const backendIsNewer =
    published !== '' &&
    published !== acknowledged &&
    isNewerBuild(backend.version, build.backendVersion, backend.build, build.backendBuild);
  if (!backendIsNewer) return null;
  return {
    kind: 'backend',
    required: policy.required,
    title: 'The Nimbra School Records service was updated',
    message:
      'The service update is ready. Restart this workspace once to load the latest backend functions safely.',
    actionLabel: restart,
  };
}

function decideAndroid(
  manifest: ReleaseManifest,
  build: typeof currentBuild,
  webIsNewer: boolean,
): UpdateDecision | null {
  const { android, policy } = manifest;
  const installed = build.androidPackageId;
  // The app changes its package ID only if the manifest names the installed one as replaced, say
  // `old.name`, and publishes another. Android treats that as a separate app, hence the advice to
  // remove the old one.
  const isMigration =
    android.reinstallRequired &&
    installed !== '' &&
    android.replacesPackageId === installed &&
    android.packageId !== installed;
  // An empty installed ID is unknown and rules nothing out. An ID that differs without being a
  // migration does.
  const fits = installed === '' || android.packageId === installed || isMigration;
  const isUsable = fits && trustedApkUrl(manifest) !== null;
  const codeIsNewer = android.versionCode > build.androidVersionCode;
  // Without the test for 0, two missing codes would count as the same release.
  const codeIsSame = android.versionCode > 0 && android.versionCode === build.androidVersionCode;
  const isWorthIt = codeIsNewer || webIsNewer;
  // The same code is enough, as a newer web version may come in an APK whose code hasn't risen. A
  // lower one isn't: with 280 installed and 279 published, nothing can be installed.
  const canInstall = isUsable && (codeIsNewer || codeIsSame);
  // Blocks when the installed code is below the minimum, or when there is something newer but no
  // usable APK for it. With 280 installed and a minimum of 281, an installable 281 becomes a
  // required `android` update; without one, the result is `android-unavailable`.
  const mustBlock =
    android.minimumSupportedVersionCode > build.androidVersionCode || (isWorthIt && !canInstall);
  if (isWorthIt && canInstall) {
    return {
      kind: 'android',
      required: policy.required || mustBlock,
      title: 'An Nimbra School Records update is ready',
      message: androidMessage(android, { isMigration, isForWeb: !codeIsNewer && webIsNewer }),
      actionLabel: 'Install verified APK',
    };
  }
  if (!mustBlock) return null;
  return {
    kind: 'android-unavailable',
    required: true,
    title: 'This Nimbra School Records app must be updated',
    message:
      'A required update was announced, but a newer APK is not available from the official Nimbra download address. Reconnect and check again or contact the system administrator.',
    actionLabel: 'Check again',
  };
}

function androidMessage(
  { versionName, versionCode }: ReleaseManifest['android'],
  { isMigration, isForWeb }: { isMigration: boolean; isForWeb: boolean },
): string {
  // Without a version name, code 281 reads "build 281". The migration text goes before the others,
  // since it alone tells the user to sign in again.
  const release = versionName || `build ${versionCode}`;
  if (isMigration) {
    return `Android ${release} uses the secured Nimbra signing identity. Install it, sign in again, then remove the older Nimbra app once; your server data and account remain preserved.`;
  }
  if (isForWeb) {
    return 'A newer Nimbra frontend is ready. Open the verified APK installer when convenient; Android will request confirmation before replacing the app.';
  }
  return `Android ${release} is available. Open the verified installer to update the app and frontend.`;
}
