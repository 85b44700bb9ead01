let found = 0;

export function noteUnreadable(count = 1): void {
  found += count;
}

/** How many stored records this page has found that nobody can read any more. */
export const unreadableRecords = () => found;
