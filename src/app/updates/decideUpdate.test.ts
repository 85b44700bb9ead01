/*
 * Checks `decideUpdate` with a table of published manifests, each passed through the real
 * normalization first. The running build comes from the configuration, with stubbed values for the
 * package, signer and origin, so the modules are imported anew for each case.
 */
import { beforeEach, expect, test, vi } from 'vitest';

const packageId = 'ph.school.records';
const signer = 'ab'.repeat(32);
const apkUrl = 'https://school.example/downloads/nimbra-tavrel-record.apk';

beforeEach(() => {
  vi.stubEnv('VITE_ANDROID_PACKAGE_ID', packageId);
  vi.stubEnv('VITE_ANDROID_SIGNER_SHA256', signer);
  vi.stubEnv('VITE_WEB_ORIGIN', 'https://school.example');
  // `currentBuild` is worked out when its module loads. Without the reset, and the imports inside
  // `decide`, the stubbed values would come too late.
  vi.resetModules();
  // Vitest runs a function returned from `beforeEach` as the cleanup after the test.
  return () => vi.unstubAllEnvs();
});

const apk = { package_id: packageId, signer_sha256: signer, apk_url: apkUrl, sha256: '0f'.repeat(32) };
/**
 * The rows count on the configured build having this version and build. If that moves on, `same`
 * and `newer` must move too, and so must the Android codes around 281.
 */
const same = { version: '2.15.185', build: '20261005.5' };
const newer = { version: '2.15.186' };

async function decide(
  manifest: object,
  options: { native?: boolean; acknowledged?: string; installed?: string },
) {
  const { currentBuild, decideUpdate } = await import('./decideUpdate');
  const { normalizeReleaseManifest } = await import('./manifest');
  const build = { ...currentBuild, androidPackageId: options.installed ?? packageId };
  // The spread replaces whole sections: a row with `frontend: newer` has no frontend build at all,
  // rather than the one of `same`.
  const published = normalizeReleaseManifest({ data: { frontend: same, backend: same, ...manifest } });
  return decideUpdate(published, { native: false, ...options, build });
}

// Each row holds a name, manifest, options, expected kind and expected `required`. Where no update
// is due, the last is left out, as the decision is null and both values are undefined.
test.each<[string, object, Parameters<typeof decide>[1], string | undefined, boolean?]>([
  ['the running release', {}, {}, undefined],
  ['a newer web version', { frontend: newer }, {}, 'frontend', false],
  ['a newer build', { frontend: { ...same, build: '20261005.6' } }, {}, 'frontend', false],
  ['a release without a build', { frontend: { version: same.version } }, {}, undefined],
  ['one that is required', { frontend: newer, policy: { required: 'yes' } }, {}, 'frontend', true],
  ['another product', { product: 'other', frontend: newer }, {}, undefined],
  ['a newer server', { backend: { ...newer, build: '7' } }, {}, 'backend', false],
  ['a newer server that is known', { backend: { ...newer, build: '7' } }, { acknowledged: '7' }, undefined],
  ['a newer app', { android: { ...apk, version_code: '281abc' } }, { native: true }, 'android', false],
  [
    'a newer web version in the app',
    { frontend: newer, android: { ...apk, version_code: 280 } },
    { native: true },
    'android',
    false,
  ],
  [
    'an app from elsewhere',
    { android: { ...apk, version_code: 281, apk_url: `${apkUrl}?a` } },
    { native: true },
    'android-unavailable',
    true,
  ],
  [
    'an app of another signer',
    { android: { ...apk, version_code: 281, signer_sha256: 'cd' } },
    { native: true },
    'android-unavailable',
    true,
  ],
  [
    'an app that is too old',
    { android: { min_supported_version_code: 281 } },
    { native: true },
    'android-unavailable',
    true,
  ],
  [
    'the app under a new name',
    { android: { ...apk, version_code: 281, replaces_package_id: 'old.name', reinstall_required: 1 } },
    { native: true, installed: 'old.name' },
    'android',
    false,
  ],
])('%s', async (_, manifest, options, kind, required) => {
  const decision = await decide(manifest, options);
  expect([decision?.kind, decision?.required]).toEqual([kind, required]);
});
