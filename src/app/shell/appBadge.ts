import { isNativeShell } from '@/app/config/config';

async function showOnShellIcon(count: number): Promise<boolean> {
  try {
    const { callNativeNotifications } = await import('@/app/push/nativePush');
    await callNativeNotifications('setBadge', [count]);
    return true;
  } catch {
    return false;
  }
}

/** Puts the number on the app's icon; answers whether this device could. */
export async function setAppBadge(value: unknown): Promise<boolean> {
  const count = Math.max(0, Number(value) || 0);
  if (isNativeShell && (await showOnShellIcon(count))) return true;
  try {
    if (typeof navigator === 'undefined' || !('setAppBadge' in navigator)) return false;
    await (count > 0 ? navigator.setAppBadge(count) : navigator.clearAppBadge());
    return true;
  } catch {
    return false;
  }
}
