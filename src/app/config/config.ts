import { release } from './release';

const env = import.meta.env;

function setting(value: string | undefined, fallback = ''): string {
  return value?.trim() ? value.trim() : fallback;
}

const withoutTrailingSlash = (text: string) => text.replace(/\/$/, '');

/**
 * True in the build that runs inside the Android shell. The setting is named in full here, so that each build leaves
 * out what only the other one needs.
 */
export const isNativeShell = import.meta.env.VITE_NATIVE_SHELL === 'true';

/** The Android shell's pages are files, which have no origin of their own. */
const pageOrigin = globalThis.location?.protocol.startsWith('http') ? location.origin : 'http://localhost';

export type BuildConfig = {
  apiBaseUrl: string;
  webOrigin: string;
  assetBase: string;
  appVersion: string;
  buildId: string;
  backendVersion: string;
  backendBuildId: string;
  androidVersionCode: string;
  androidPackageId: string;
  /** The SHA-256 digest of the certificate that signs the Android app. */
  androidSignerSha256: string;
  webPushPublicKey: string;
  releaseCheckInterval: number;
  googleIdentityScript: string;
  apkDownloadPath: string;
  /** The department's own site, where orders and issuances are published. */
  officialSite: string;
  /** Where the e-mail addresses of school personnel end. */
  staffMailDomain: string;
  /** Where the connected learning system is opened; its questions show pictures from there. */
  quilletWebUrl: string;
  /** The lines above the school's name on official papers. */
  letterhead: { department: string; region: string; division: string };
  /** The school that this installation serves, as its pages name it. */
  schoolDisplayName: string;
  /** Signs class programs of a school that names no principal; the signature is the address of a picture. */
  programApprovingSignatory: { name: string; position: string; signature: string };
  /** Where the first centre of the school's boundary was taken from. */
  geofenceCentreSource: string;
  /** The region and the division that papers name when the school's own record names none. */
  regionName: string;
  divisionName: string;
  /** The department's rules of damath; without an address there is no link to them. */
  damathRules: string;
  /** An encyclopedia's article about Game of the Generals. */
  generalsArticle: string;
  /** The attendance register against which certificates of faculty development were checked. */
  lacRegisterDate: string;
};

const releaseInterval = Number(setting(env.VITE_RELEASE_CHECK_INTERVAL)) || 900_000;

export const buildConfig: BuildConfig = {
  apiBaseUrl: withoutTrailingSlash(setting(env.VITE_API_BASE_URL, '/api/v1')),
  webOrigin: withoutTrailingSlash(setting(env.VITE_WEB_ORIGIN, pageOrigin)),
  assetBase: setting(env.VITE_ASSET_BASE, isNativeShell ? './' : '/'),
  appVersion: setting(env.VITE_APP_VERSION, release.version),
  buildId: setting(env.VITE_BUILD_ID, release.build),
  backendVersion: setting(env.VITE_BACKEND_VERSION, release.version),
  backendBuildId: setting(env.VITE_BACKEND_BUILD_ID, release.build),
  androidVersionCode: setting(env.VITE_ANDROID_VERSION_CODE, release.androidVersionCode),
  androidPackageId: setting(env.VITE_ANDROID_PACKAGE_ID),
  androidSignerSha256: setting(env.VITE_ANDROID_SIGNER_SHA256).toLowerCase(),
  webPushPublicKey: setting(env.VITE_WEB_PUSH_PUBLIC_KEY),
  releaseCheckInterval: Math.max(60_000, releaseInterval),
  googleIdentityScript: setting(env.VITE_GOOGLE_IDENTITY_SCRIPT, 'https://accounts.google.com/gsi/client'),
  apkDownloadPath: setting(env.VITE_APK_DOWNLOAD_PATH, '/downloads/nimbra-tavrel-record.apk'),
  officialSite: withoutTrailingSlash(setting(env.VITE_OFFICIAL_SITE, 'https://morvad.example')),
  staffMailDomain: setting(env.VITE_STAFF_MAIL_DOMAIN, 'morvad.example'),
  quilletWebUrl: withoutTrailingSlash(setting(env.VITE_QUILLET_WEB_URL, 'https://quillet.example')),
  letterhead: {
    department: setting(env.VITE_LETTERHEAD_DEPARTMENT, 'MORVAD'),
    region: setting(env.VITE_LETTERHEAD_REGION, 'Region Davrin · Corvana Peninsula'),
    division: setting(env.VITE_LETTERHEAD_DIVISION, 'SCHOOLS DIVISION OF CORVANA ESTERIN'),
  },
  schoolDisplayName: setting(env.VITE_SCHOOL_DISPLAY_NAME, 'Nimbra School'),
  programApprovingSignatory: {
    name: setting(env.VITE_PROGRAM_SIGNATORY_NAME),
    position: setting(env.VITE_PROGRAM_SIGNATORY_POSITION, 'Principal II'),
    signature: setting(env.VITE_PROGRAM_SIGNATORY_SIGNATURE),
  },
  geofenceCentreSource: setting(env.VITE_GEOFENCE_CENTRE_SOURCE, 'the campus as marked on the public map'),
  regionName: setting(env.VITE_REGION_NAME, 'Region Davrin'),
  divisionName: setting(env.VITE_DIVISION_NAME, 'Corvana Esterin'),
  damathRules: setting(env.VITE_DAMATH_RULES, ''),
  generalsArticle: setting(env.VITE_GENERALS_ARTICLE, 'https://en.wikipedia.org/wiki/Game_of_the_Generals'),
  lacRegisterDate: setting(env.VITE_LAC_REGISTER_DATE, 'September 10, 2026'),
};
