import { beforeEach, expect, test, vi } from 'vitest';
import type { ShellBridge } from './bridge';
import { googleSsoPlugin, printerPlugin, screenCapturePlugin, secureTokenPlugin } from './install';
import { createStandInBridge, type StandInBridge } from './stand-in/bridge';

let shell: StandInBridge;

beforeEach(() => {
  const values = new Map<string, string>();
  shell = createStandInBridge({
    // A Map gives undefined for a missing key, where getItem has to give null.
    getItem: (key) => values.get(key) ?? null,
    setItem: (key, value) => void values.set(key, value),
    removeItem: (key) => void values.delete(key),
  });
});

test.each<[string, (bridge: ShellBridge) => void, unknown[]]>([
  [
    'the job name of a printed document',
    (b) => printerPlugin(b).print('<p>', { name: 'SF3' }),
    ['<p>', 'SF3'],
  ],
  ['a job name given as text', (b) => printerPlugin(b).print('<p>', 'Slip'), ['<p>', 'Slip']],
  ['the default job name', (b) => printerPlugin(b).print(''), ['', 'Nimbra Inventory report']],
  ['the client id', (b) => void googleSsoPlugin(b).signIn('client-1'), ['client-1']],
  ['the protection as a boolean', (b) => screenCapturePlugin(b).setSecure(true), [true]],
  ['a named value', (b) => secureTokenPlugin(b).setData('exams', '[]'), ['exams', '[]']],
])('hands over %s', (_what, call, args) => {
  call(shell);
  expect(shell.calls.at(-1)?.args).toEqual(args);
});

test('keeps named values apart from the token, and reports a failing service', async () => {
  const store = secureTokenPlugin(shell);
  const ask = (run: (success: (value: unknown) => void, failure: (value: unknown) => void) => void) =>
    new Promise((resolve, reject) => run(resolve, reject));
  await ask((yes, no) => store.set('token-1', yes, no));
  // The name is chosen to collide: the value goes under data:token, so get still finds token-1.
  await ask((yes, no) => store.setData('token', 'other', yes, no));
  expect(await ask((yes, no) => store.get(yes, no))).toBe('token-1');
  shell.fail('NimbraSecureToken.get');
  const failure = vi.fn();
  await ask((yes, no) => store.get(yes, no)).catch(failure);
  expect(failure).toHaveBeenCalledOnce();
});
