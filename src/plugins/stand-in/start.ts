import { shellReadyEvent } from '../bridge';
import { createStandInBridge } from './bridge';

/**
 * Lets the shell build run in any browser. In the page's address, `?ready=never` holds the ready signal back and
 * `?fail=NimbraSecureToken.get,NimbraPrinter` makes these actions or services fail.
 */
const asked = new URLSearchParams(window.location.search);
const bridge = createStandInBridge(window.localStorage);
for (const action of asked.get('fail')?.split(',') ?? []) bridge.fail(action);
window.nimbraShell = bridge;

if (asked.get('ready') !== 'never') {
  window.addEventListener('load', () => document.dispatchEvent(new Event(shellReadyEvent)));
}
