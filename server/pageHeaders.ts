/** The folder of an address elsewhere; empty for one of this server. */
const folderOf = (address = '') => (URL.canParse(address) ? new URL('.', address).href : '');

/**
 * What a page of the client may load and run. Scripts are files of the build and the Google sign-in, so one that
 * slipped into a name wouldn't run. Styles may stand in the page: print windows write their own.
 */
function contentPolicy(google: string, api: string, quillet: string): string {
  const sources = {
    'default-src': "'self'",
    'script-src': `'self' ${google}`,
    'style-src': `'self' 'unsafe-inline' ${google}`,
    'img-src': `'self' data: blob: ${quillet}`,
    'font-src': "'self' data:",
    'connect-src': `'self' data: blob: ${google} ${api}`,
    'worker-src': "'self' blob:",
    'frame-src': `'self' ${google}`,
    'object-src': "'none'",
    'base-uri': "'self'",
    'form-action': "'self'",
    'frame-ancestors': "'none'",
  };
  return Object.entries(sources)
    .map(([name, allowed]) => `${name} ${allowed.trim()}`)
    .join('; ');
}

/** The settings are those of the client's build. */
export function pageHeaders(settings = process.env): Record<string, string> {
  const google = folderOf(
    settings.VITE_GOOGLE_IDENTITY_SCRIPT?.trim() || 'https://accounts.google.com/gsi/client',
  );
  return {
    'Content-Security-Policy': contentPolicy(
      google,
      folderOf(settings.VITE_API_BASE_URL && `${settings.VITE_API_BASE_URL}/`),
      folderOf(`${settings.VITE_QUILLET_WEB_URL?.trim() || 'https://quillet.example'}/`),
    ),
    'Referrer-Policy': 'strict-origin-when-cross-origin',
    'X-Content-Type-Options': 'nosniff',
    'X-Frame-Options': 'DENY',
  };
}
