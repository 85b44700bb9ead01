/**
 * Settles on the first candidate that isn't blank once trimmed, ending in a fixed name.
 */
type Named = { [field: string]: unknown };

const text = (value: unknown) => String(value ?? '').trim();

/** What to call a signed-in or listed person. */
export function displayName(user: Named | null | undefined): string {
  if (!user) return 'Nimbra User';
  const parts = [
    user.first_name ?? user.firstname,
    user.middle_name ?? user.middlename,
    user.last_name ?? user.lastname,
  ];
  // Blank parts go before the join, so no double space is left.
  const joined = parts.map(text).filter(Boolean).join(' ');
  return text(user.name) || text(user.full_name) || joined || text(user.email) || 'Nimbra User';
}
