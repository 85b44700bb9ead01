/*
 * Measures typing in AG Grid on a sheet of 60 rows and 30 score columns, as a yardstick for the
 * client's class record. The library is installed into a scratch folder on first use, loaded into
 * an empty page and driven by real key presses. The names of the results must equal those in
 * `presses.ts`, since the printed table joins the two by name.
 */
import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { openBrowser, slowDown, untilShown } from './timing.ts';

const folder = '.data/bench';
const script = `${folder}/node_modules/ag-grid-community/dist/ag-grid-community.min.js`;

/** The same sheet in a widely used data grid. It is fetched here: the client doesn't need it. */
export async function typingInDataGrid(): Promise<Map<string, number>> {
  // A later run finds the script and needs no network.
  if (!existsSync(script)) {
    execFileSync('npm', ['install', '--prefix', folder, '--no-save', 'ag-grid-community'], {
      stdio: 'ignore',
    });
  }
  const browser = await openBrowser();
  try {
    const page = await browser.newPage({ viewport: { width: 1366, height: 768 } });
    await page.setContent('<input id="search"><div id="grid" style="height: 640px"></div>');
    await page.addScriptTag({ path: script });
    // This function runs in the browser and sees nothing of the module around it.
    await page.evaluate(() => {
      const { agGrid } = globalThis as unknown as {
        agGrid: {
          createGrid: (
            element: Element | null,
            options: object,
          ) => { setGridOption: (name: string, value: unknown) => void };
        };
      };
      const quizzes = Array.from({ length: 30 }, (_, at) => `quiz${at + 1}`);
      const grid = agGrid.createGrid(document.querySelector('#grid'), {
        enterNavigatesVertically: true,
        enterNavigatesVerticallyAfterEdit: true,
        columnDefs: [
          { field: 'name', pinned: 'left' },
          ...quizzes.map((field) => ({ field, width: 90, editable: true })),
        ],
        rowData: Array.from({ length: 60 }, (_, at) => ({
          // The letter that is searched hides half of them, as it does in the class record.
          name: at % 2 ? `Ana ${at}` : `Joel ${at}`,
          ...Object.fromEntries(quizzes.map((quiz) => [quiz, 10])),
        })),
      });
      document.querySelector('#search')?.addEventListener('input', ({ target }) => {
        grid.setGridOption('quickFilterText', (target as HTMLInputElement).value);
      });
    });
    await page.locator('[col-id="quiz2"][role="gridcell"]').first().click();
    // Slowed only now, so that building the grid doesn't take six times as long.
    await slowDown(page);
    const times = new Map<string, number>();
    // Even tries type and odd ones delete. The ninth, number 8, types again, so the first Enter
    // below ends an edit and the others only move down.
    times.set(
      'a digit in the class record',
      await untilShown(page, 9, (attempt) => page.keyboard.press(attempt % 2 ? 'Backspace' : '7')),
    );
    times.set(
      'Enter, to the next learner',
      await untilShown(page, 7, async () => page.keyboard.press('Enter')),
    );
    await page.locator('#search').click();
    times.set(
      "a letter in the class record's search",
      await untilShown(page, 7, (attempt) => page.keyboard.press(attempt % 2 ? 'Backspace' : 'a')),
    );
    return times;
  } finally {
    await browser.close();
  }
}
