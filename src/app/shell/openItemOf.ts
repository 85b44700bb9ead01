import type { MenuGroup, MenuItem } from './menuGroups';

/** Pages that belong to an item whose address theirs doesn't begin with. */
const itemOfPage: Record<string, string> = { '/certificates/honors': '/certificates/attendance' };

/** What `aria-current` says of an item: that it is the page, or that this stands below it. */
export function placeOf(page: string, [path, , , exact]: MenuItem): 'page' | 'true' | undefined {
  if (page === path) return 'page';
  if (itemOfPage[page] === path) return 'true';
  return !exact && page.startsWith(`${path}/`) ? 'true' : undefined;
}

/** The address of the one item that is marked: of several that a page stands below, the nearest. */
export function openItemOf(menu: readonly MenuGroup[], page: string): string | undefined {
  return menu
    .flatMap(({ items }) => items.filter((item) => placeOf(page, item)).map(([path]) => path))
    .sort((a, b) => b.length - a.length)[0];
}
