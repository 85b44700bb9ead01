/*
 * Checks the page frame in a real browser, because what counts here is layout: where sticky parts
 * stand, what covers what, and where the focus goes. `frame` and `told` build sample pages, and a
 * rerender plays the part of a status or an outcome that arrives later. Positions that an observer
 * corrects after layout are polled, while those that must not move at all are compared at once.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { Outcome } from '@/app/http/useOperation';
import { OutcomeNotice } from './OutcomeNotice';
import { StatePanel } from './StatePanel';
import { TextInput } from './TextInput';
import { Toolbar } from './Toolbar';
import { Table } from './table/Table';
import { WorkPage } from './WorkPage';

/**
 * The single row of 3000 pixels lets the page scroll far while its head sticks. With `pre`, each
 * line break in the status makes it one line higher.
 */
const frame = (status: string) => (
  <WorkPage
    title="Scores"
    status={
      <p style={{ position: 'sticky', top: 'var(--page-top)', whiteSpace: 'pre', background: '#fff' }}>
        {status}
      </p>
    }
  >
    <Table>
      <thead>
        <tr>
          <th>Learner</th>
        </tr>
      </thead>
      <tbody>
        <tr>
          <td style={{ height: 3000 }}>Ana</td>
        </tr>
      </tbody>
    </Table>
  </WorkPage>
);

// The two widths lie on either side of 1000, where the part that sticks changes from the status
// itself to the whole row around it.
test.each([900, 1500])(
  'at %i pixels the head of a list stays below a status of any height',
  async (width) => {
    await page.viewport(width, 600);
    const screen = await render(frame('Saved'));
    await screen.rerender(frame('Not sent\nThe server refused\nSend again'));
    scrollTo(0, 800);
    const status = page.getByText('Not sent').element().closest('.work-page__state--kept');
    const kept = width < 1000 ? status?.lastElementChild : status;
    const top = () => page.getByText('Learner').element().getBoundingClientRect().top;
    // Polled, as the page measures the status in a ResizeObserver. Zero digits allow less than
    // half a pixel of difference.
    await expect.poll(() => top() - (kept?.getBoundingClientRect().bottom ?? 0)).toBeCloseTo(0, 0);
    // Without a status the head sticks at 60, so this shows that the three lines really hold it
    // down.
    expect(top()).toBeGreaterThan(100);
  },
);

// The second case puts the table in another element with the frame's own class, where the same
// must hold.
test.each(['', 'work-page'])(
  'whoever goes up a list by keys sees each stop below its head: "%s"',
  async (part) => {
    await page.viewport(1280, 600);
    const screen = await render(
      <WorkPage title="Learners">
        <div className={part}>
          <Table>
            <thead>
              <tr>
                <th>
                  Learner
                  <br />
                  LRN
                </th>
              </tr>
            </thead>
            <tbody>
              {Array.from({ length: 40 }, (_, place) => (
                <tr key={String(place)}>
                  <td>
                    <button type="button">Open {place + 1}</button>
                  </td>
                </tr>
              ))}
            </tbody>
          </Table>
        </div>
      </WorkPage>,
    );
    (screen.getByText('Open 40').element() as HTMLElement).focus();
    const head = screen.container.querySelector('thead') as Element;
    // Goes from button 39 back to button 6, and stops there while the page is still scrolled.
    for (let place = 39; place > 5; place--) {
      await userEvent.tab({ shift: true });
      const { top = 0 } = document.activeElement?.getBoundingClientRect() ?? {};
      expect(top).toBeGreaterThanOrEqual(head.getBoundingClientRect().bottom);
    }
    // The head must still be sticking; had it scrolled away, the comparisons above would pass
    // without proving anything.
    expect(head.getBoundingClientRect().top).toBe(60);
  },
);

test('a date that is reached by keys comes out from behind the bar at the top', async () => {
  const screen = await render(
    <main style={{ padding: '1000px 0' }}>
      <TextInput type="date" aria-label="Birthdate" />
      <button type="button">Next</button>
    </main>,
  );
  const date = screen.getByLabelText('Birthdate').element();
  const top = () => date.getBoundingClientRect().top;
  // Leaves the date 10 pixels below the window's top, behind where a bar of 60 would be. The next
  // focus must not scroll, or the date would already be clear before the key is pressed.
  scrollBy(0, top() - 10);
  (screen.getByText('Next').element() as HTMLElement).focus({ preventScroll: true });
  await userEvent.tab({ shift: true });
  expect(document.activeElement).toBe(date);
  expect(top()).toBeGreaterThanOrEqual(60);
});

// Each case is one way for the opening to end: the loading panel gives way to another, or the
// focus enters the page while it still loads.
test.each([
  ['its list is here', 'empty', () => {}],
  ['it has failed', 'error', () => {}],
  ['somebody is at work in it', 'loading', () => userEvent.tab()],
] as const)('an opening page shows its heading alone until %s', async (_, type, act) => {
  const opening = (panel: 'loading' | 'empty' | 'error') => (
    <WorkPage title="Scores" choices={<button type="button">Term 1</button>}>
      <StatePanel type={panel} />
    </WorkPage>
  );
  const screen = await render(opening('loading'));
  await expect.element(screen.getByRole('heading', { name: 'Scores' })).toBeVisible();
  const filter = screen.getByText('Term 1');
  expect(filter).not.toBeVisible();
  await screen.rerender(opening(type));
  await act();
  // Long before the page would show itself anyway.
  await expect.element(filter, { timeout: 1_000 }).toBeVisible();
  // The skip button comes first in the page, so one Tab reaches it, and that focus alone reveals
  // the rest.
  if (type === 'loading') expect(document.activeElement).toHaveTextContent('Skip to the list');
});

/**
 * A new object at each call: the same text must show again after the first message was closed.
 */
const issued = () => ({ text: 'Certificate issued.', failed: false });

/**
 * Thirty rows of 40 pixels outgrow the window of 600, so some lie under the outcome line.
 * `pressed` collects the rows that were really clicked.
 */
function told(outcome: Outcome | null, pressed: string[] = []) {
  const rows = Array.from({ length: 30 }, (_, row) => `Issue ${row + 1}`);
  const fields = ['Section', 'Term'].map((label) => (
    <select key={label} aria-label={label}>
      <option>1</option>
      <option>2</option>
    </select>
  ));
  return (
    <WorkPage title="Scores" outcome={<OutcomeNotice outcome={outcome} />} choices={<div>{fields}</div>}>
      <div style={{ display: 'grid', gridAutoRows: 40 }}>
        {rows.map((row) => (
          <button key={row} type="button" onClick={() => pressed.push(row)}>
            {row}
          </button>
        ))}
      </div>
    </WorkPage>
  );
}

test('what came of a press moves no row, and can be closed until the next one', async () => {
  await page.viewport(390, 600);
  const pressed: string[] = [];
  const screen = await render(told(null, pressed));
  const row = screen.getByText('Issue 1', { exact: true }).element() as HTMLElement;
  const before = row.getBoundingClientRect().top;
  await screen.rerender(told(issued(), pressed));
  const line = screen.getByRole('status');
  await expect.element(line).toBeInViewport();
  expect(row.getBoundingClientRect().top).toBe(before);

  const close = screen.getByRole('button', { name: 'Close message' });
  row.focus();
  // The first click closes the message, and the second must not press the row that lay beneath it.
  // The focus stays on the row throughout.
  await close.dblClick();
  await expect.element(line).not.toBeInTheDocument();
  expect(pressed).toEqual([]);
  expect(document.activeElement).toBe(row);

  await screen.rerender(told(issued(), pressed));
  await expect.element(line).toBeVisible();
  // The message stands before the filters in the document, so Shift+Tab from the first filter
  // reaches its button. Closing it by key must hand the focus on, not lose it with the button.
  screen.getByLabelText('Section').element().focus();
  await userEvent.tab({ shift: true });
  await expect.element(close).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(line).not.toBeInTheDocument();
  await expect.element(screen.getByLabelText('Section')).toHaveFocus();
});

// The filter has the focus before the failure arrives, so the first choice belongs to what was
// already under way and leaves the alert. The second choice turns to another class and ends it.
test('what came of a press ends with its class, but not by a choice that it came into', async () => {
  const screen = await render(told(null));
  const section = screen.getByLabelText('Section');
  (section.element() as HTMLElement).focus();
  await screen.rerender(told({ text: 'Not issued.', failed: true }));
  await section.selectOptions('2');
  await expect.element(screen.getByRole('alert')).toBeVisible();
  await section.selectOptions('1');
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});

test('nothing that has the focus lies behind what came of a press', async () => {
  await page.viewport(390, 600);
  // As below every page.
  const inFrame = (outcome: Outcome | null) => <main style={{ paddingBottom: 76 }}>{told(outcome)}</main>;
  const screen = await render(inFrame(null));
  const long = { text: 'It is done. '.repeat(20), failed: false };
  const focused = () => document.activeElement?.getBoundingClientRect().bottom ?? 0;
  await userEvent.tab();
  // Tabs on until the focused button ends within the lowest 40 pixels of the window, where the
  // message will come.
  while (focused() < 560) await userEvent.tab();
  await screen.rerender(inFrame(long));
  const top = () => screen.getByRole('status').element().getBoundingClientRect().top;
  // The page scrolls the button clear only once its observer has measured the long message, hence
  // the poll.
  await expect.poll(() => focused() <= top()).toBe(true);
  while (document.activeElement?.textContent !== 'Issue 30') {
    await userEvent.tab();
    // From here on the browser does the scrolling at each Tab, and must leave room for the message
    // down to the last row.
    expect(focused()).toBeLessThanOrEqual(top());
  }
});

test('in a low window on a laptop, filters fold only where they are many', async () => {
  // At this size the `short` query must match, which `many` asks for, but neither `low` nor
  // `phone`. Fields in a closed fold count as not visible.
  await page.viewport(1093, 520);
  const screen = await render(
    [false, true].map((many) => (
      <Toolbar key={String(many)} summary="All" many={many}>
        <input aria-label={many ? 'one of many' : 'one of few'} />
      </Toolbar>
    )),
  );
  await expect.element(screen.getByLabelText('one of few')).toBeVisible();
  await expect.element(screen.getByLabelText('one of many')).not.toBeVisible();
});
