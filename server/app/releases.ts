/*
 * Answers which release is running, taking versions and builds from environment settings and
 * falling back on the release in the client's source. The settings are read at each request, not
 * once at the start.
 */
import { release } from '../../src/app/config/release.ts';
import type { PublicRoutes } from '../core/api.ts';

/**
 * A setting that is missing, empty or only spaces gives the fallback. This needs the two bars:
 * with ?? an empty text would pass as a version.
 */
const setting = (name: string, fallback: string) => process.env[name]?.trim() || fallback;

/** The release that is running, by the settings of the client's build, so that no client is told to update. */
export const releaseRoutes: PublicRoutes = {
  'GET /releases/current': () => ({
    product: 'nimbra-tavrel-record',
    published_at: null,
    frontend: {
      version: setting('VITE_APP_VERSION', release.version),
      build: setting('VITE_BUILD_ID', release.build),
    },
    backend: {
      version: setting('VITE_BACKEND_VERSION', release.version),
      build: setting('VITE_BACKEND_BUILD_ID', release.build),
    },
    android: {
      package_id: setting('VITE_ANDROID_PACKAGE_ID', ''),
      replaces_package_id: '',
      reinstall_required: false,
      signer_sha256: '',
      version_name: setting('VITE_APP_VERSION', release.version),
      version_code: Number(setting('VITE_ANDROID_VERSION_CODE', release.androidVersionCode)),
      minimum_supported_version_code: 0,
      apk_url: '',
      sha256: '',
      required: false,
    },
    update_policy: { required: false, notes: '', role_notes: {} },
  }),
};
