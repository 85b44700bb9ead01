import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { OutcomeNotice } from './OutcomeNotice';
import { StatePanel } from './StatePanel';
import { Toolbar } from './Toolbar';
import { Table } from './table/Table';
import { WorkPage } from './WorkPage';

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
    await expect.poll(() => top() - (kept?.getBoundingClientRect().bottom ?? 0)).toBeCloseTo(0, 0);
    expect(top()).toBeGreaterThan(100);
  },
);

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
  if (type === 'loading') expect(document.activeElement).toHaveTextContent('Skip to the list');
});

test('what came of a press moves no row', async () => {
  const told = (text: string) => (
    <WorkPage title="Scores" outcome={<OutcomeNotice outcome={text ? { text, failed: false } : null} />}>
      <p>Ana</p>
    </WorkPage>
  );
  const screen = await render(told(''));
  const top = () => screen.getByText('Ana').element().getBoundingClientRect().top;
  const before = top();
  await screen.rerender(told('Certificate issued.'));
  await expect.element(screen.getByRole('status')).toBeInViewport();
  expect(top()).toBe(before);
});

test('in a low window on a laptop, filters fold only where they are many', async () => {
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
