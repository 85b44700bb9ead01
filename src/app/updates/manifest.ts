/** What the server publishes about the current release, and how the client reads it. */

export const productId = 'nimbra-tavrel-record';

type Build = { version: string; build: string };

/**
 * normalizeReleaseManifest fills in every field, so a reader never meets undefined: '', 0 and
 * false stand for what the reply lacked or gave in the wrong type.
 */
export type ReleaseManifest = {
  product: string;
  publishedAt: string;
  frontend: Build;
  backend: Build;
  android: {
    packageId: string;
    replacesPackageId: string;
    reinstallRequired: boolean;
    signerSha256: string;
    versionName: string;
    versionCode: number;
    minimumSupportedVersionCode: number;
    apkUrl: string;
    sha256: string;
  };
  policy: { required: boolean; notes: string; roleNotes: Record<string, string[]> };
};

type Fields = Record<string, unknown>;

/**
 * A list, null or a bare text becomes an empty record, so reading a named field from the result
 * gives undefined instead of throwing.
 */
const recordOf = (value: unknown): Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Fields) : {};

/** The first of the names under which something stands. */
const first = (from: Fields, ...names: string[]): unknown => names.map((name) => from[name]).find(Boolean);

const text = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');

/**
 * Reads the digits at the start of the value: 185, '185' and '185 beta' all give 185. Zero, a
 * negative number, no number or one past the safe range gives 0, which releaseSignature writes as
 * an empty part.
 */
export function count(value: unknown): number {
  const found = Number.parseInt(String(value ?? ''), 10);
  return Number.isSafeInteger(found) && found > 0 ? found : 0;
}

/**
 * Whatever is not listed here is false, 2 and 'required' included; ' Yes ' counts, because text
 * trims it first.
 */
const flag = (value: unknown): boolean =>
  value === true || value === 1 || /^(1|true|yes|on)$/i.test(text(value));

/** "School Head" as school_head. */
export const slug = (value: unknown): string =>
  String(value ?? '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_+|_+$/g, '');

function roleNotesOf(value: unknown): Record<string, string[]> {
  const notes = Object.entries(recordOf(value)).map(([role, entry]): [string, string[]] => [
    slug(role),
    [entry].flat().map(text).filter(Boolean),
  ]);
  // By now 'School Head': ' Hello ' is school_head with ['Hello']. A role without a usable name or
  // text drops out, so no empty list passes for notes. When two names give the same slug, the
  // later one replaces the earlier.
  return Object.fromEntries(notes.filter(([role, texts]) => role && texts.length > 0));
}

const buildOf = (value: unknown): Build => {
  const block = recordOf(value);
  return { version: text(block.version), build: text(first(block, 'build', 'build_id')) };
};

export function normalizeReleaseManifest(reply: unknown): ReleaseManifest {
  let manifest = recordOf(reply);
  // Unwraps at most two envelopes, as in { data: { data: { product } } }. A data that is empty or
  // no object ends the loop, and fields beside an unwrapped data are lost.
  for (let depth = 0; depth < 2 && Object.keys(recordOf(manifest.data)).length > 0; depth += 1) {
    manifest = recordOf(manifest.data);
  }
  const android = recordOf(first(manifest, 'android', 'mobile'));
  const policy = recordOf(first(manifest, 'update_policy', 'policy'));
  return {
    product: text(first(manifest, 'product', 'app', 'name')).toLowerCase(),
    publishedAt: text(manifest.published_at),
    frontend: buildOf(manifest.frontend),
    backend: buildOf(manifest.backend),
    android: {
      packageId: text(android.package_id),
      replacesPackageId: text(android.replaces_package_id),
      reinstallRequired: flag(android.reinstall_required),
      signerSha256: text(android.signer_sha256).toLowerCase(),
      versionName: text(first(android, 'version_name', 'version')),
      versionCode: count(android.version_code),
      minimumSupportedVersionCode: count(
        first(android, 'minimum_supported_version_code', 'min_supported_version_code'),
      ),
      apkUrl: text(first(android, 'apk_url', 'download_url')),
      sha256: text(android.sha256).toLowerCase(),
    },
    policy: {
      required: flag(policy.required) || flag(android.required),
      notes: text(policy.notes || first(manifest, 'release_notes', 'notes')),
      roleNotes: roleNotesOf(policy.role_notes || manifest.role_notes),
    },
  };
}

/** Names one published combination: by it a device remembers what it has told its user. */
export function releaseSignature({ frontend, backend, android }: ReleaseManifest): string {
  // Signatures are stored and compared as whole texts, so changing the parts or their order makes
  // a known release look new to each device. Notes and the download address are left out: editing
  // those alone announces nothing.
  return [
    frontend.version,
    frontend.build,
    backend.version,
    backend.build,
    android.versionCode || '',
    android.packageId,
    android.signerSha256,
  ].join('|');
}

export function formatReleaseTime(time: string): string {
  const at = new Date(time);
  // A time that Date can't read goes back as it came; otherwise the user would see "Invalid Date".
  if (!time || Number.isNaN(at.getTime())) return time;
  return at.toLocaleString('en-PH', { dateStyle: 'medium', timeStyle: 'short' });
}
