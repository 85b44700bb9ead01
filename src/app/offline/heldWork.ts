import { unkeptCount } from '@/app/saving/unkept';
import { isOfEndedToken } from '@/app/session/endedTokens';
import { pageStorage } from '@/app/storage';
import { browserStoreAvailable, browserWorkspaceStore } from './browserStore';
import { isCopy } from './workspace';

/** Examinations that a browser could not keep in its encrypted store. */
const plainWork = 'nimbra.exam.';

/** Whether this browser may hold what the server has yet to get: clearing its data would take that along. */
export async function browserHoldsWork(): Promise<boolean> {
  const plain = Object.keys(pageStorage('local') ?? {});
  if (unkeptCount() > 0 || plain.some((name) => name.startsWith(plainWork))) return true;
  if (!browserStoreAvailable) return false;
  const names = await browserWorkspaceStore.names().catch(() => null);
  return names === null || !names.every((name) => isCopy(name) || isOfEndedToken(name));
}
