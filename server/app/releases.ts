import type { PublicRoutes } from '../core/api.ts';

const setting = (name: string, fallback: string) => process.env[name]?.trim() || fallback;

/** The release that is running, by the settings of the client's build, so that no client is told to update. */
export const releaseRoutes: PublicRoutes = {
  'GET /releases/current': () => ({
    product: 'nimbra-tavrel-record',
    published_at: null,
    frontend: {
      version: setting('VITE_APP_VERSION', '2.15.185'),
      build: setting('VITE_BUILD_ID', '20261005.5'),
    },
    backend: {
      version: setting('VITE_BACKEND_VERSION', '2.15.185'),
      build: setting('VITE_BACKEND_BUILD_ID', '20261005.5'),
    },
    android: {
      package_id: setting('VITE_ANDROID_PACKAGE_ID', ''),
      replaces_package_id: '',
      reinstall_required: false,
      signer_sha256: '',
      version_name: setting('VITE_APP_VERSION', '2.15.185'),
      version_code: Number(setting('VITE_ANDROID_VERSION_CODE', '280')),
      minimum_supported_version_code: 0,
      apk_url: '',
      sha256: '',
      required: false,
    },
    update_policy: { required: false, notes: '', role_notes: {} },
  }),
};
