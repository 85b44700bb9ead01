/** What a copy of this work mode was called before the account switched between several; null without a work mode. */
export function identityBeforeSwitching(identity: string, workMode: string): string | null {
  return workMode ? identity.replace(`:${workMode}`, ':default') : null;
}

/**
 * Earlier builds named a copy without the work mode. Answers what they called the copy of this `identity`, and the
 * school and year that it is of; null when that isn't a copy of this work mode.
 */
export function earlierIdentity(
  identity: string,
  workMode: string,
): { identity: string; scope: string } | null {
  const named = `:${workMode || 'default'}`;
  const at = identity.indexOf(named);
  const scope = /\d+:\d+$/.exec(identity.slice(0, Math.max(at, 0)));
  return scope && { identity: identity.slice(0, at) + identity.slice(at + named.length), scope: scope[0] };
}
