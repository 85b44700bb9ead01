import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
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
