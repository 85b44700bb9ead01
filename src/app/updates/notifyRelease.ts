import { assetUrl } from '@/app/config/addresses';
import { isNativeShell } from '@/app/config/config';
import { callNativeNotifications } from '@/app/push/nativePush';
import type { UpdateDecision } from './decideUpdate';
import { readLocalSetting, releaseKeys, writeLocalSetting } from './updateMemory';

/** The release whose notification waits for the user's permission. */
let pending = '';

/** One notification of the system for each release. It never asks for the permission in a browser. */
export async function notifyRelease(decision: UpdateDecision, notes: string[], signature: string) {
  if ([pending, readLocalSetting(releaseKeys.notified)].includes(signature)) return;
  pending = signature;
  const title = `Nimbra School Records update ${decision.required ? 'required' : 'available'}`;
  const message = notes.join(' ') || decision.message;
  try {
    if (isNativeShell) {
      if ((await callNativeNotifications('request')) !== 'granted') return;
      await callNativeNotifications('notify', [{ title, message }]);
    } else {
      if (!('Notification' in window) || Notification.permission !== 'granted') return;
      const icon = assetUrl('/tavrel-icon-192.png');
      new Notification(title, { body: message, icon, tag: 'nimbra-tavrel-release' });
    }
    writeLocalSetting(releaseKeys.notified, signature);
  } catch {
    // The banner tells it too.
  } finally {
    pending = '';
  }
}
