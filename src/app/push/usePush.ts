/*
 * Gives a component the push state of this device, loaded once on mount, and one action that flips
 * it. Loading and switching both pass through the same wrapper, which keeps messages meant for the
 * user and replaces other failures with a plain sentence.
 */
import { ShownError } from '@/app/http/reply';
import { RequestError } from '@/app/http/send';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import type { PushState } from './nativePush';
import { disablePush, enablePush, getPushStatus } from './push';

/** What the browser fails with isn't written for its user. */
async function orSay(text: string, step: () => Promise<PushState>): Promise<PushState> {
  try {
    return await step();
  } catch (failure) {
    throw failure instanceof ShownError || failure instanceof RequestError ? failure : new ShownError(text);
  }
}

/** Whether notifications reach this device, and the switch for it. */
export function usePush() {
  const status = useLoad(() => orSay('Push status is unavailable.', getPushStatus), []);
  const { busy, outcome, run, clear } = useOperation();
  // Until the status has come, the device counts as supported but switched off.
  const { supported = true, enabled = false, permission = 'default' } = status.data ?? {};
  const change = () =>
    orSay('Push notification settings could not be saved.', enabled ? disablePush : enablePush);
  return {
    supported,
    enabled,
    permission,
    loading: status.loading,
    error: status.error,
    reload: status.reload,
    switching: busy !== null,
    failure: outcome?.text ?? '',
    clearFailure: clear,
    // The new state returned by the change replaces the loaded one, so no second status request is
    // needed.
    toggle: () => run('switch', async () => status.setData(await change())),
  };
}
