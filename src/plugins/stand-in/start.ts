import { shellReadyEvent } from '../bridge';
import { createStandInBridge } from './bridge';

/**
 * Lets the shell build run in any browser. In the page's address, `?ready=never` holds the ready signal back,
 * `?fail=NimbraSecureToken.get,NimbraPrinter` makes these actions or services fail, and `?silent=` leaves them unanswered.
 */
const asked = new URLSearchParams(window.location.search);
const bridge = createStandInBridge(window.localStorage);
for (const action of asked.get('fail')?.split(',') ?? []) bridge.fail(action);
for (const action of asked.get('silent')?.split(',') ?? []) bridge.silence(action);
window.nimbraShell = bridge;

if (asked.get('ready') !== 'never') {
  window.addEventListener('load', () => document.dispatchEvent(new Event(shellReadyEvent)));
}
