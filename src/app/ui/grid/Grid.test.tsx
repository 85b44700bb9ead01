/*
 * Drives `Grid` in a real browser, because focus, pinned cells and scroll positions exist only on
 * a page that is laid out. All tests but the one for Home and End render `ScoreSheet`, which puts
 * a search box before the grid and a button after it, so that Tab has somewhere to come from and
 * to go. They then press, type or scroll, and check focus, values or geometry. Where the width
 * matters a test sets the viewport first, and what follows a scroll or a resize with a delay is
 * polled.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Grid } from './Grid';
import { GridCell, GridGroup, GridRow } from './GridRow';

/**
 * The generated names run from Learner 5 to Learner 44: enough rows to be taller than the 500px
 * viewports below. None of them contains "an", which the search test relies on.
 */
const names = ['Ana', 'Ben', 'Cara', 'Dan', ...Array.from({ length: 40 }, (_, at) => `Learner ${at + 5}`)];
const quizzes = Array.from({ length: 12 }, (_, at) => `q${at + 1}`);

/** Cara's second quiz is locked. */
function ScoreSheet() {
  const [search, setSearch] = useState('');
  // Keyed by name and quiz run together, such as `Anaq2`. A score not typed yet has no entry and
  // shows as an empty field.
  const [scores, setScores] = useState<Record<string, string>>({});
  const found = (name: string) => name.toLowerCase().includes(search.toLowerCase());
  return (
    <>
      <input aria-label="Search" value={search} onChange={({ target }) => setSearch(target.value)} />
      <Grid
        label="Scores"
        columns={[{ width: 12, grows: true }, ...quizzes.map(() => ({ width: 6 })), { width: 5 }]}
        head={
          <GridRow>
            <GridCell kind="head" pin="start">
              Name
            </GridCell>
            {quizzes.map((quiz) => (
              <GridCell key={quiz} kind="head" data-column={quiz}>
                {quiz}
              </GridCell>
            ))}
            <GridCell kind="head" pin="end">
              Grade
            </GridCell>
          </GridRow>
        }
      >
        <GridGroup label="ALL" />
        {names.map((name) => (
          <GridRow key={name} hidden={!found(name)}>
            <GridCell kind="name">
              <span className="grid-number" />
              <button type="button" data-cell="name" tabIndex={-1}>
                {name}
              </button>
            </GridCell>
            {quizzes.map((quiz) => (
              <GridCell key={quiz}>
                {name === 'Cara' && quiz === 'q2' ? (
                  '—'
                ) : (
                  <input
                    data-cell={quiz}
                    tabIndex={-1}
                    aria-label={`${name}, ${quiz}`}
                    value={scores[name + quiz] ?? ''}
                    onChange={({ target }) => setScores({ ...scores, [name + quiz]: target.value })}
                  />
                )}
              </GridCell>
            ))}
            <GridCell pin="end">80</GridCell>
          </GridRow>
        ))}
      </Grid>
      <button type="button">After</button>
    </>
  );
}

/**
 * Without `exact`, "Ana, q1" would also match "Ana, q10", "Ana, q11" and "Ana, q12".
 */
const cell = (name: string) => page.getByRole('textbox', { name, exact: true });

test('scores are typed down a column, past what is locked, with one stop for Tab', async () => {
  await render(<ScoreSheet />);
  await userEvent.click(page.getByLabelText('Search'));
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByRole('button', { name: 'Ana' })).toHaveFocus();
  // Two steps right lead from the name past q1 to q2. Enter after the 8 leaves Ben and skips Cara,
  // who has no field there, so the 9 goes to Dan; the arrow up skips her again and ends at Ben.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}7{Enter}8{Enter}9{ArrowUp}');
  await expect.element(cell('Ben, q2')).toHaveFocus();
  await expect.element(cell('Ana, q2')).toHaveValue('7');
  await expect.element(cell('Ben, q2')).toHaveValue('8');
  await expect.element(cell('Dan, q2')).toHaveValue('9');
  // Focusing a cell makes it the grid's only tab stop, so Tab leaves the grid at once and
  // Shift+Tab comes back to Ben's q2, not to the first name.
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByRole('button', { name: 'After' })).toHaveFocus();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(cell('Ben, q2')).toHaveFocus();
});

test('within a text that is being changed the arrows move the cursor, and at its end the cell', async () => {
  await render(<ScoreSheet />);
  await userEvent.click(cell('Ana, q1'));
  // The left arrow puts the cursor between 1 and 2, and the 3 makes it 132 with the cursor before
  // the 2. The first right arrow only reaches the end of the text; the second finds the cursor
  // there and changes the cell.
  await userEvent.keyboard('12{ArrowLeft}3{ArrowRight}{ArrowRight}');
  await expect.element(cell('Ana, q1')).toHaveValue('132');
  await expect.element(cell('Ana, q2')).toHaveFocus();
});

test('rows that a search hides are passed over, and the rest is numbered anew', async () => {
  await render(<ScoreSheet />);
  await userEvent.click(cell('Ana, q1'));
  // Leaves Ana and Dan. Ben and Cara stay in the document as hidden rows, which the arrow down has
  // to step over.
  await userEvent.fill(page.getByLabelText('Search'), 'an');
  await userEvent.click(cell('Ana, q1'));
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(cell('Dan, q1')).toHaveFocus();
  const number = cell('Dan, q1').element().closest('[role="row"]')?.querySelector('.grid-number');
  // The span has no text of its own, so a width can only come from the styles.
  expect(number?.getBoundingClientRect().width).toBeGreaterThan(0);
});

test('the head and the pinned columns stay in sight in a wide and long grid', async () => {
  await page.viewport(700, 500);
  await render(<ScoreSheet />);
  await userEvent.click(cell('Learner 30, q11'));
  const box = (element: Element | null | undefined) => (element as Element).getBoundingClientRect();
  const input = cell('Learner 30, q11').element();
  const row = input.closest('[role="row"]');
  const head = page.getByRole('columnheader', { name: 'q11' }).element();
  expect(box(row?.querySelector('.grid-cell--start')).left).toBeGreaterThanOrEqual(0);
  expect(box(row?.querySelector('.grid-cell--end')).right).toBeLessThanOrEqual(700);
  // Head and body are separate panes that scroll sideways on their own; equal left edges show that
  // the head has followed the body.
  expect(box(head).left).toBe(box(input.parentElement).left);
  expect(box(head).top).toBeGreaterThanOrEqual(0);
  // The wide sheet scrolls within its panes and must not widen the page itself.
  expect(document.documentElement.scrollWidth).toBeLessThanOrEqual(700);
});

test('the keys lead to no cell that a pinned one covers', async () => {
  await page.viewport(700, 500);
  await render(<ScoreSheet />);
  await userEvent.click(cell('Ana, q1'));
  const isFree = () => {
    const field = document.activeElement as Element;
    const { left, right, top } = field.getBoundingClientRect();
    // Looks one pixel inside both edges of the focused field. If a pinned cell lay over either
    // one, `elementFromPoint` would give that cell instead.
    return [left + 1, right - 1].every((x) => document.elementFromPoint(x, top + 9) === field);
  };
  for (const key of ['{ArrowRight}', '{ArrowLeft}']) {
    // Eleven steps lead from q1 to q12, and eleven back. The fields are empty, so each press
    // leaves its cell at once.
    for (let step = 1; step < quizzes.length; step++) {
      await userEvent.keyboard(key);
      // Key and step are compared along with the result only so that a failure tells where it
      // happened.
      expect([key, step, isFree()]).toEqual([key, step, true]);
    }
  }
});

test('a grid that is scrolled on without a pause isn’t thrown back', async () => {
  await page.viewport(700, 500);
  await render(<ScoreSheet />);
  const pane = document.querySelector('.grid__body') as Element;
  for (const left of [100, 200, 300]) {
    // Listens before the scroll position is set, so that the event can't be missed.
    const told = new Promise((resolve) => pane.addEventListener('scroll', resolve, { once: true }));
    pane.scrollLeft = left;
    await told;
    // The head, moved along with the body, sends a scroll event of its own. Were that late event
    // passed on, it could set the body back from 200 to 100.
    expect(pane.scrollLeft).toBe(left);
  }
  await expect.poll(() => document.querySelector('.grid__head')?.scrollLeft).toBe(300);
});

test('Home and End lead through a row from its box, too', async () => {
  await render(
    <Grid label="Marks" columns={[{ width: 12 }, { width: 6 }]} head={null}>
      <GridRow>
        <GridCell kind="name" data-cell="name" tabIndex={-1}>
          Ana
        </GridCell>
        <GridCell>
          <input type="checkbox" data-cell="tick" tabIndex={-1} />
        </GridCell>
        <GridCell data-cell="mark" tabIndex={-1}>
          Present
        </GridCell>
      </GridRow>
    </Grid>,
  );
  for (const [key, text] of [
    ['{End}', 'Present'],
    ['{Home}', 'Ana'],
  ] as const) {
    // Both keys start from the box, the middle one of three places. In a text field they would
    // move the cursor instead.
    await userEvent.click(page.getByRole('checkbox'));
    await userEvent.keyboard(key);
    await expect.element(page.getByText(text)).toHaveFocus();
  }
});

test('a shadow lies on what the pinned columns cover, and on nothing else', async () => {
  await page.viewport(700, 500);
  await render(<ScoreSheet />);
  const row = cell('Ana, q1').element().closest('[role="row"]') as Element;
  const shadows = () =>
    (['start', 'end'] as const).filter((side) => {
      const pinned = row.querySelector(`.grid-cell--${side}`) as Element;
      // A pseudo-element whose `content` is `none` isn't drawn, so any other value counts as a
      // shadow.
      return getComputedStyle(pinned, side === 'start' ? '::after' : '::before').content !== 'none';
    });
  await expect.poll(shadows).toEqual(['end']);
  cell('Ana, q6').element().scrollIntoView({ inline: 'center' });
  await expect.poll(shadows).toEqual(['start', 'end']);
  // Further than the sheet goes; the browser stops at the end, where nothing is left under the end
  // column.
  row.closest('.grid__body')?.scrollTo({ left: 2000 });
  await expect.poll(shadows).toEqual(['start']);
  // The columns add up to 12 + 12 × 6 + 5 = 89rem, or 1424px at 16px a rem, so now all of them fit
  // and nothing is covered.
  await page.viewport(1500, 500);
  await expect.poll(shadows).toEqual([]);
});
