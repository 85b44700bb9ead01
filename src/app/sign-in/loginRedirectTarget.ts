import { ownPath } from '@/app/routes/ownPath';

/** The page to return to after signing in: the one that sent the user here, else the start page. */
export function loginRedirectTarget(stateFrom: unknown, search: string): string {
  const fromState = typeof stateFrom === 'string' && stateFrom !== '';
  return ownPath(fromState ? stateFrom : new URLSearchParams(search).get('from')) ?? '/';
}
