// Stands for this site's own origin: the Android shell's pages have none to resolve against.
const ownOrigin = 'https://own.invalid';

// Older web views can't be asked beforehand whether an address can be read.
function readAddress(path: string): URL | null {
  try {
    return new URL(path, ownOrigin);
  } catch {
    return null;
  }
}

/**
 * The page to return to after signing in: the one that sent the user here, else the start page.
 * Only a path of this site counts. Browsers drop tabs and read a backslash as a slash, so the browser's own
 * reading of the address decides.
 */
export function loginRedirectTarget(stateFrom: unknown, search: string): string {
  const fromState = typeof stateFrom === 'string' && stateFrom !== '';
  const candidate = fromState ? stateFrom : new URLSearchParams(search).get('from');
  const target = candidate?.startsWith('/') ? readAddress(candidate) : null;
  // "/.//host" stays here as an address, but its path alone would lead away.
  if (target?.origin !== ownOrigin || target.pathname.startsWith('//')) return '/';
  return `${target.pathname}${target.search}${target.hash}`;
}
