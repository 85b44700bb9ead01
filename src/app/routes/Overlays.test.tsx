/*
 * Checks in a real browser that a document can be previewed over a page in two ways, by a click on
 * a marked link and by an announced event.
 */
import { MemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { announce } from '@/app/events';
import { Overlays } from './Overlays';

test('a document link opens the viewer instead of leaving the page, and so does the event', async () => {
  const page = await render(
    <MemoryRouter>
      <Overlays />
      <a href="#order" data-document-url="https://office.example/order-8" data-document-badge="Order">
        <span>
          Classroom assessment <small>2015</small>
        </span>
      </a>
    </MemoryRouter>,
  );

  // The click lands on the small text nested in the link, so the link has to be found from its
  // descendant. That text is also left out of the dialog's title.
  await page.getByText('2015').click();
  await expect.element(page.getByRole('dialog', { name: 'Classroom assessment' })).toBeVisible();
  expect(window.location.hash).toBe('');

  await page.getByRole('button', { name: 'Close dialog' }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  announce('nimbra:pdf-preview', { url: '/policy.pdf', title: 'Policy' });
  await expect.element(page.getByRole('dialog', { name: 'Policy' })).toBeVisible();
});
