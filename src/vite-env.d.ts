/// <reference types="vite/client" />

/** Settings fixed when the client is built; an empty or absent value means the default. */
interface ImportMetaEnv {
  /**
   * Vite by default gives client code just the variables that start with VITE_ and writes their
   * values into the built files. Anyone who loads the client can read them, so nothing secret may
   * be given such a name.
   */
  readonly VITE_API_BASE_URL?: string;
  readonly VITE_WEB_ORIGIN?: string;
  readonly VITE_NATIVE_SHELL?: string;
  readonly VITE_ASSET_BASE?: string;
  readonly VITE_APP_VERSION?: string;
  readonly VITE_BUILD_ID?: string;
  readonly VITE_BACKEND_VERSION?: string;
  readonly VITE_BACKEND_BUILD_ID?: string;
  /**
   * Digits also arrive as text, and comparing two such strings goes character by character: "10"
   * sorts before "9".
   */
  readonly VITE_ANDROID_VERSION_CODE?: string;
  readonly VITE_ANDROID_PACKAGE_ID?: string;
  readonly VITE_ANDROID_SIGNER_SHA256?: string;
  readonly VITE_WEB_PUSH_PUBLIC_KEY?: string;
  /**
   * Needs parsing before any arithmetic; an absent value would turn into NaN.
   */
  readonly VITE_RELEASE_CHECK_INTERVAL?: string;
  readonly VITE_GOOGLE_IDENTITY_SCRIPT?: string;
  readonly VITE_APK_DOWNLOAD_PATH?: string;
  readonly VITE_OFFICIAL_SITE?: string;
  readonly VITE_STAFF_MAIL_DOMAIN?: string;
  readonly VITE_LETTERHEAD_DEPARTMENT?: string;
  readonly VITE_LETTERHEAD_REGION?: string;
  readonly VITE_LETTERHEAD_DIVISION?: string;
  readonly VITE_REGION_NAME?: string;
  readonly VITE_DIVISION_NAME?: string;
  readonly VITE_LAC_REGISTER_DATE?: string;
  readonly VITE_DAMATH_RULES?: string;
  readonly VITE_GENERALS_ARTICLE?: string;
  readonly VITE_SCHOOL_DISPLAY_NAME?: string;
  readonly VITE_PROGRAM_SIGNATORY_NAME?: string;
  readonly VITE_PROGRAM_SIGNATORY_POSITION?: string;
  readonly VITE_PROGRAM_SIGNATORY_SIGNATURE?: string;
  readonly VITE_GEOFENCE_CENTRE_SOURCE?: string;
}
