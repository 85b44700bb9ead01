import { parseUrl } from '@/app/config/addresses';

// Stands for this site's own origin: the Android shell's pages have none to resolve against.
const ownOrigin = 'https://own.invalid';

/**
 * The page of this site to which a link from outside leads; null when it leads elsewhere. Browsers drop tabs and read a
 * backslash as a slash, so the browser's own reading of the address decides.
 */
export function ownPath(link: string | null | undefined): string | null {
  const target = link?.startsWith('/') ? parseUrl(link, ownOrigin) : null;
  // "/.//host" stays here as an address, but its path alone would lead away.
  if (target?.origin !== ownOrigin || target.pathname.startsWith('//')) return null;
  return `${target.pathname}${target.search}${target.hash}`;
}
