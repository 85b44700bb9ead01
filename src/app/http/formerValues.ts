/**
 * What a form showed travels beside what it sends: the server then writes only what the user has changed, and notices
 * when a colleague was faster. Both sides compare by these digests, so the header stays small and holds no personal data.
 */
export const formerValuesHeader = 'X-Former-Values';

/** Equal for all ways in which forms and records write the same value. */
export function digestOf(value: unknown): string {
  const text =
    typeof value === 'boolean'
      ? String(Number(value))
      : typeof value === 'object' && value !== null
        ? JSON.stringify(value)
        : String(value ?? '').trim();
  let digest = 0x811c9dc5;
  for (let at = 0; at < text.length; at += 1) digest = Math.imul(digest ^ text.charCodeAt(at), 0x01000193);
  return text && (digest >>> 0).toString(36);
}

/** The fields in which a record differs from what it was. */
export function changedNames(former: object, present: object): string[] {
  const was = new Map<string, unknown>(Object.entries(former));
  const changed = Object.entries(present).filter(([name, is]) => digestOf(is) !== digestOf(was.get(name)));
  return changed.map(([name]) => name);
}

/**
 * The header for a form that showed these values. Behind them stand those that it has `sent` itself and got no answer to:
 * they may be on record by now, and are no colleague's.
 */
export function formerValues(shown: object, sent: readonly object[] = []): Record<string, string> {
  const digests = Object.entries(shown).flatMap(([name, value]) => {
    const own = sent.flatMap((values) => Object.entries(values).filter(([field]) => field === name));
    return [...new Set([value, ...own.map(([, tried]) => tried)].map(digestOf))].map((digest) => [
      name,
      digest,
    ]);
  });
  return { [formerValuesHeader]: new URLSearchParams(digests).toString() };
}

/** The headers of a write whose user has read what a colleague has saved meanwhile, and stands by the own values. */
export function afterReading(headers: Record<string, string> = {}, theirs: object): Record<string, string> {
  const digests = new URLSearchParams(headers[formerValuesHeader]);
  for (const [name, saved] of Object.entries(theirs)) {
    const [, ...own] = digests.getAll(name);
    digests.set(name, digestOf(saved));
    for (const digest of own) digests.append(name, digest);
  }
  return { ...headers, [formerValuesHeader]: digests.toString() };
}
