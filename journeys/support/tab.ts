import type { BrowserContext, Page } from 'playwright';
import type { Ledger } from './ledger.ts';

/** One tab of a device, in somebody's hands. However its page ends, the next one goes on in its place. */
export type Tab = { name: string; device: BrowserContext; page: Page };

/**
 * The names of all that the device keeps. A crash may take the very press that it hits, and nothing before it: a read
 * that begins after the press answers once the press stands there.
 */
const keptNames = (page: Page) =>
  page.evaluate(async () => {
    const opening = indexedDB.open('nimbra-tavrel-offline');
    await new Promise((resolve) => {
      opening.onsuccess = resolve;
    });
    const reading = opening.result.transaction('workspace').objectStore('workspace').getAllKeys();
    await new Promise((resolve) => {
      reading.onsuccess = resolve;
    });
    opening.result.close();
    return reading.result.map(String);
  });

/** Until the device can open its pages without the school; what they have shown, they keep by themselves. */
export async function untilPrepared({ page }: Tab): Promise<void> {
  while (!(await keptNames(page)).some((name) => name.includes(':bootstrap:')))
    await page.waitForTimeout(200);
}

const endings = {
  reload: async (page: Page) => void (await page.reload()),
  close: async (page: Page) => {
    const closed = page.waitForEvent('close');
    await page.close({ runBeforeUnload: true });
    await closed;
  },
  crash: async (page: Page) => {
    await page.goto('chrome://crash').catch(() => undefined);
    await page.close();
  },
};

export type Ending = keyof typeof endings;

/** A page that shows what it showed last takes nothing until the school has answered. */
const awake = ':not([inert] *)';

const untilOpen = (page: Page) =>
  page.locator(`[data-cell="mark"]${awake}, [data-field]${awake}, .state-panel--error`).first().waitFor();

/** Ends the page; what it showed is opened again. */
export async function startAnew(tab: Tab, ending: Ending): Promise<void> {
  const address = tab.page.url();
  await keptNames(tab.page);
  await endings[ending](tab.page);
  if (tab.page.isClosed()) {
    tab.page = await tab.device.newPage();
    await tab.page.goto(address);
  }
  await untilOpen(tab.page);
}

/** Goes to another address within the client, as a link does. */
export async function follow({ page }: Tab, address: string): Promise<void> {
  await page.evaluate((path) => {
    history.pushState(null, '', path);
    dispatchEvent(new PopStateEvent('popstate'));
  }, address);
  // The page before stays until the files of the next one are here. Without them, as after the crash of another tab, the
  // page loads itself anew under the next step.
  const [path] = address.split('?');
  await page.locator(`.sidebar__link[aria-current="page"][href="${path}"]`).waitFor({ state: 'attached' });
  await untilOpen(page);
}

/** A page that gets the focus asks the school. */
export async function hearFromSchool({ page }: Tab): Promise<void> {
  const answered = page.waitForResponse('**/api/**');
  await page.evaluate(() => dispatchEvent(new Event('focus')));
  await answered;
}

/** Presses a learner's mark. Answers what stands there then, or undefined where the learner can't be marked. */
export async function pressMark({ page }: Tab, learner: number, mark: string) {
  // Sooner, the same mark once more would be the second half of a double press.
  await page.waitForTimeout(500);
  return page.evaluate(
    ([row, choice, awake]) => {
      const button = document.querySelector<HTMLElement>(`#learner-${row} [data-mark="${choice}"]${awake}`);
      if (!button) return undefined;
      const isTakenBack = button.getAttribute('aria-pressed') === 'true';
      button.click();
      return isTakenBack ? null : choice;
    },
    [learner, mark, awake] as const,
  );
}

/** Types a learner's score and goes on to the next; false where it can't be typed. */
export async function typeScore(
  { page }: Tab,
  learner: number,
  item: number,
  score: string,
): Promise<boolean> {
  const isOpen = await page.evaluate(
    ([row, column, awake]) => {
      const place = `[data-learner="${row}"] [data-cell="${column}"][data-field]${awake}`;
      const cell = document.querySelector<HTMLElement>(place);
      cell?.focus();
      // As after a click: what is typed replaces what stands there.
      if (cell instanceof HTMLInputElement) cell.select();
      return cell !== null;
    },
    [learner, item, awake] as const,
  );
  if (!isOpen) return false;
  await page.keyboard.type(score);
  await page.keyboard.press('Enter');
  return true;
}

/** What a page shows of the cells that the ledger names. */
export async function shownCells({ page }: Tab, ledger: Ledger): Promise<Ledger> {
  const shown = await page.evaluate(
    (cells) => {
      const read = (cell: string): [string, string | number | null][] => {
        const [kind, place, learner] = cell.split(' ');
        if (kind === 'mark') {
          const marks = document.querySelector(`#learner-${learner} [data-cell="mark"]`);
          const pressed = marks?.querySelector<HTMLElement>('[aria-pressed="true"]');
          return marks ? [[cell, pressed?.dataset.mark ?? null]] : [];
        }
        const score = document.querySelector<HTMLInputElement>(
          `[data-learner="${learner}"] [data-cell="${place}"]`,
        );
        const text = score?.value ?? score?.textContent ?? '';
        return score ? [[cell, /\d/.test(text) ? Number.parseInt(text, 10) : null]] : [];
      };
      return cells.flatMap(read);
    },
    [...ledger.keys()],
  );
  return new Map(shown);
}
