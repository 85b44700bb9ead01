/*
 * Checks in a real browser that printing hands the app's printer a complete copy of the page, and
 * that a refusal by the printer reaches the user. A fake printer stands in for the plugin and
 * keeps what it was given.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { printThrough } from './appPrinter';
import { printElement } from './printElement';

const ownPrint = window.print;

afterEach(() => {
  // `printThrough` replaces `window.print` for the whole window, so each test has to give it back.
  window.print = ownPrint;
});

test('an element goes to the app’s printer as it stands, complete and alone on its page', async () => {
  const print = vi.fn();
  printThrough({ print });
  const screen = await render(
    <main>
      <p>Around the paper</p>
      <section id="paper" style={{ color: 'rgb(1, 2, 3)' }}>
        <input aria-label="Remarks" />
        <canvas width={4} height={4} />
      </section>
    </main>,
  );
  // Typed text is in the field's value, not in its attribute, so a bare clone would lose it. The
  // angle brackets show that it is escaped on the way.
  await screen.getByLabelText('Remarks').fill('Moved to <Narra>');
  await printElement(document.querySelector('#paper') as HTMLElement);

  const [html, job] = print.mock.calls[0] ?? [];
  expect(job).toBe(document.title);
  const printed = new DOMParser().parseFromString(html, 'text/html');
  expect(printed.querySelector('input')?.value).toBe('Moved to <Narra>');
  expect(printed.querySelector('#paper img')?.getAttribute('src')).toMatch(/^data:image/);
  expect(printed.querySelector('#paper')?.hasAttribute('data-print-paper')).toBe(true);
  expect(printed.querySelector('style')?.textContent).toContain('prints-one-element');
  expect(printed.querySelector('script, link, canvas')).toBeNull();
  // The mark is in the printed copy, but must be gone from the page itself.
  expect(document.querySelector('[data-print-paper]')).toBeNull();
});

test('what the app’s printer says against it is shown', async () => {
  // The fourth argument is the printer's way to report a failure.
  printThrough({ print: (_page, _job, _done, fail) => fail?.('There is no paper.') });
  window.print();
  await expect.element(page.getByText('There is no paper.')).toBeVisible();
  await page.getByRole('button', { name: 'Okay' }).click();
  await expect.element(page.getByText('There is no paper.')).not.toBeInTheDocument();
});
