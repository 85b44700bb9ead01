import { currentPage } from '@/app/config/addresses';
import { describeUnderWay } from '@/app/http/underWay';
import { cachedOfflineUser } from '@/app/offline/identity';
import { inTime } from '@/app/offline/inTime';
import { bidFarewell, rememberLeftPage } from '@/app/saving/farewell';
import { unkeptCount } from '@/app/saving/unkept';
import { clearSession } from './signOut';

/** What waits on this device for someone who is signed out. */
export async function describeWaiting(userId: number | undefined): Promise<string> {
  if (!userId) return '';
  const [{ describeLeft }] = await Promise.all([
    import('@/app/saving/sendBeforeLeaving'),
    import('@/app/shell/knownExams'),
  ]);
  return describeLeft(userId);
}

/**
 * The server has refused the session: the sign-in page says so, and what waits for its user. Answers whether the page
 * must not be loaded anew, since it alone holds some of that.
 */
export async function endSession(refused: string, userId?: number): Promise<boolean> {
  const unfinished = describeUnderWay();
  // Read before the clean-up takes it off the device.
  const owner = Promise.resolve(userId ?? cachedOfflineUser(refused).then((user) => user?.id));
  await clearSession(refused);
  const left = await inTime(owner.then(describeWaiting));
  const news = [unfinished, left].filter(Boolean).join(' ');
  bidFarewell(`Your session has ended. ${news || 'Sign in again to go on.'}`);
  // Not before: until now the menu has led to other pages.
  const page = currentPage();
  void owner.then((id) => id && rememberLeftPage(page, id));
  return unkeptCount() > 0;
}
