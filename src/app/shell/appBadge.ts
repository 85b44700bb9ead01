import { isNativeShell } from '@/app/config/config';
import { callNativeNotifications } from '@/app/push/nativePush';

/** Puts the number on the app's icon; answers whether this device could. */
export async function setAppBadge(value: unknown): Promise<boolean> {
  const count = Math.max(0, Number(value) || 0);
  if (isNativeShell) {
    const shown = await callNativeNotifications('setBadge', [count]).then(
      () => true,
      () => false,
    );
    if (shown) return true;
  }
  try {
    if (typeof navigator === 'undefined' || !('setAppBadge' in navigator)) return false;
    await (count > 0 ? navigator.setAppBadge(count) : navigator.clearAppBadge());
    return true;
  } catch {
    return false;
  }
}
