import { closeOwnWindows } from '@/app/export/ownWindows';
import { getAuthToken, setAuthToken } from '@/app/http/apiClient';
import { describeUnderWay } from '@/app/http/underWay';
import { inTime } from '@/app/offline/inTime';
import { withLock } from '@/app/offline/locks';
import { withTimeout } from '@/app/push/withTimeout';
import { bidFarewell } from '@/app/saving/farewell';
import { authEnvironment } from './authEnvironment';
import { isEndedToken, leavingLock } from './endedTokens';
import { describeWaiting } from './endSession';
import { takeUpTextKey } from './ownTextKey';
import { forgetTabNotes } from './personalNotes';
import { leaveWithOtherTab } from './signOut';
import { clearStoredToken } from './tokenStore';
import { isAnothersTurn } from './turn';
import { closeTab, readWebToken } from './webTokens';

const anotherCame = 'Your session has ended: another account has signed in on this device.';

let making: Promise<void> | null = null;

/** Meanwhile a refusal of the token changes nothing: the session ends in any case. */
export const isMakingWay = () => making !== null;

async function sendWaiting(userId: number, token: string): Promise<void> {
  const [{ sendBeforeLeaving }] = await Promise.all([
    import('@/app/saving/sendBeforeLeaving'),
    import('@/app/shell/knownExams'),
  ]);
  // By the time that the other tabs are done, the next person may have signed in here.
  if (getAuthToken() === token) await sendBeforeLeaving(userId);
}

async function leave(userId: number): Promise<void> {
  const token = getAuthToken();
  const reason = isAnothersTurn() ? anotherCame : '';
  closeOwnWindows();
  // From here on no other tab gets this session, nor does this one at its next start.
  if (token) await clearStoredToken(token);
  closeTab(authEnvironment());
  // One tab after the other: the next one finds what the first has sent, and no token ends before all have.
  const sending = token ? withLock(leavingLock, () => sendWaiting(userId, token)) : Promise.resolve();
  await withTimeout(sending, 'The last changes are still on their way.').catch(() => undefined);
  const unfinished = describeUnderWay();
  if (token && getAuthToken() === token) await leaveWithOtherTab(token, false);
  else {
    forgetTabNotes();
    closeTab(authEnvironment());
  }
  const waiting = await inTime(describeWaiting(userId));
  bidFarewell([reason, unfinished, waiting].filter(Boolean).join(' '));
}

/**
 * This user's turn on this device is over. As at a sign-out, what waits goes out first, and the sign-in page says what has
 * to stay.
 */
export function makeWay(userId: number): Promise<void> {
  making ??= leave(userId).finally(() => {
    making = null;
  });
  return making;
}

/** The browser had put this tab aside, and opens it again with the session of an earlier user. */
export async function makeWayAtStart(userId: number): Promise<void> {
  const own = readWebToken(authEnvironment());
  // The remembered one is of whoever has signed in since.
  if (own && !own.remembered && !(await isEndedToken(own.token))) {
    setAuthToken(own.token);
    takeUpTextKey();
  }
  await makeWay(userId);
}
