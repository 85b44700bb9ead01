/*
 * Lets tests work with Firefox and WebKit in the same way, by scripts sent through WebDriver. run
 * puts the helpers before a script's body, hands it the values and waits for its answer; signIn
 * and fileFrom are built on it. fileFrom works on whatever page is open, so signIn or goto comes
 * first, and close has to come last, as it ends the browser.
 */
import { promptAnswers } from '../../tools/answerPrompts.ts';
import type { School } from '../support/school.ts';
import { startFirefox } from './firefox.ts';
import { startWebkit } from './webkit.ts';

/** Sends one of WebDriver's commands, and answers its value. */
export type Command = (name: string, parameters?: object) => Promise<unknown>;

const drivers = { Firefox: startFirefox, WebKit: startWebkit };

/** What every script below may call. */
const helpers = `
const appears = async (find) => {
  for (let tries = 0; tries < 600; tries++) {
    const found = find();
    if (found) return found;
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  throw new Error('Never there: ' + find + ' on ' + location.href + ': ' + document.body.innerText.slice(0, 500));
};
const button = (name) =>
  [...document.querySelectorAll('button:not([disabled])')].findLast(
    (one) => one.title === name || one.ariaLabel === name || one.textContent.trim() === name,
  );
`;

/** A person at a browser that Playwright can't drive. */
export async function openOtherBrowser(name: keyof typeof drivers, school: School) {
  const { send, stop } = await drivers[name]();
  // A script gets five minutes because it may call appears several times. That gives up by itself
  // after 600 tries, about a minute, and its error tells what was missing.
  await send('SetTimeouts', { script: 300_000, pageLoad: 120_000 });
  const goto = (path: string) => send('Navigate', { url: school.address + path });

  /** Runs the body of an async function on the page. */
  async function run(body: string, ...values: unknown[]): Promise<unknown> {
    // WebDriver adds a callback as the last argument, here done. Errors go through it too;
    // otherwise a failed body would look like one that never ends, until the timeout.
    const script = `${helpers}
      const [values, done] = arguments;
      (async () => { ${body} })().then((value) => done({ value }), (error) => done({ error: String(error) }));`;
    // The values travel as one argument, a list, and the body takes them apart again. They and the
    // answer pass as JSON, so bytes or functions can't.
    const { value, error } = (await send('ExecuteAsyncScript', { script, args: [values] })) as {
      value?: unknown;
      error?: string;
    };
    if (error) throw new Error(`${name}: ${error}`);
    return value;
  }

  return {
    send,
    goto,
    run,
    close: stop,
    /** Opens a page for which one has to sign in first. */
    async signIn(username: string, path: string) {
      await goto(path);
      // localStorage belongs to the site, so the page has to be open before the answers are
      // stored. The value is set by the prototype's own setter and followed by an input event, so
      // that page code which watches the field learns of it as if someone had typed.
      await run(
        `const [answers, username, password] = values;
        for (const [key, value] of answers) localStorage.setItem(key, value);
        const type = (field, text) => {
          Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value').set.call(field, text);
          field.dispatchEvent(new Event('input', { bubbles: true }));
        };
        type(await appears(() => document.querySelector('[type=password]')), password);
        type(document.querySelector('input:not([type=password])'), username);
        button('Sign in securely').click();
        await appears(() => document.querySelector('#main-content'));
        await appears(() => document.querySelector('.account-button'));`,
        promptAnswers(school.db),
        username,
        school.password,
      );
    },
    /** The file that the page hands over after presses on these buttons. */
    async fileFrom(pressed: readonly string[]): Promise<Buffer> {
      // The link's click is replaced before the first press, so the page's file is caught by its
      // address instead of being downloaded. Its bytes become text in pieces, since a call takes a
      // limited number of arguments: 70,000 bytes make three pieces.
      const encoded = await run(
        `const [pressed] = values;
        const handedOver = new Promise((resolve) => {
          HTMLAnchorElement.prototype.click = function () { resolve(this.href); };
        });
        for (const name of pressed) (await appears(() => button(name))).click();
        const bytes = new Uint8Array(await (await fetch(await handedOver)).arrayBuffer());
        let text = '';
        for (let at = 0; at < bytes.length; at += 30000) text += String.fromCharCode(...bytes.subarray(at, at + 30000));
        return btoa(text);`,
        pressed,
      );
      return Buffer.from(String(encoded), 'base64');
    },
  };
}
