/*
 * Checks when storing asks the browser for lasting storage, in steps that share one module-wide
 * flag and so depend on their order.
 */
import { expect, test, vi } from 'vitest';
import { browserWorkspaceStore } from './browserStore';

test('the browser is asked once to keep what is stored, unless it would ask the user', async () => {
  // A refusal must not make `set` fail, which doesn't wait for the answer.
  const persist = vi.spyOn(navigator.storage, 'persist').mockRejectedValue(new Error('Refused.'));
  const browser = vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Gecko/121.0 Firefox/121.0');
  await browserWorkspaceStore.set('mark', 'absent');
  expect(persist).not.toHaveBeenCalled();
  browser.mockRestore();
  // A removal stores nothing, so it doesn't ask either.
  await browserWorkspaceStore.remove('mark');
  expect(persist).not.toHaveBeenCalled();
  await browserWorkspaceStore.set('mark', 'late');
  await browserWorkspaceStore.set('mark', 'present');
  expect(persist).toHaveBeenCalledOnce();
  expect(await browserWorkspaceStore.get('mark')).toBe('present');
  persist.mockRestore();
});
