/*
 * Drives the floating guide in a real browser, since stacking, focus and dragging depend on real
 * layout and events. The first test puts one guide on the page and one in a dialog, then closes
 * the dialog; the second drags a lone guide into a corner.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { FloatingHealthGuide } from './FloatingHealthGuide';

const of = (bmi_category: string) => ({ bmi_category, height_cm: 160, weight_kg: 50, sex: 'F' });

test('one guide at a time: the one of the dialog on top, whose Escape closes only its panel', async () => {
  const onClose = vi.fn();
  await page.viewport(1366, 650);
  const view = (open: boolean) => (
    <>
      <FloatingHealthGuide record={of('Normal')} />
      <ModalDialog open={open} title="History" onClose={onClose}>
        <FloatingHealthGuide record={of('Wasted')} />
      </ModalDialog>
    </>
  );
  const screen = await render(view(true));
  // A locator searches anew at each use, so this one finds the dialog's guide now and the page's
  // guide after the rerender. Two matches at once would fail the click.
  const guides = screen.getByRole('button', { name: /^Open health guide/ });
  await expect.element(guides).toHaveAccessibleName('Open health guide for Wasted. Drag to move.');
  await guides.click();
  await expect.element(screen.getByText('Female learner · 160 cm · 50 kg')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByText('Latest screening result')).not.toBeInTheDocument();
  // The same key press would otherwise close the dialog as well.
  expect(onClose).not.toHaveBeenCalled();
  await expect.element(guides).toHaveFocus();

  await screen.rerender(view(false));
  await expect.element(guides).toHaveAccessibleName('Open health guide for Normal. Drag to move.');
  await screen.getByRole('button', { name: 'Dismiss floating health icon' }).click();
  expect(guides.elements()).toHaveLength(0);
});

test('a drag moves the guide within the window and opens nothing', async () => {
  const screen = await render(<FloatingHealthGuide record={of('Normal')} audience="teacher" />);
  const dock = screen.getByRole('complementary', { name: 'Adult BMI health guide' });
  const figure = screen.getByRole('button', { name: /^Open health guide/ });
  // Dropped at 2, 2, the dock is expected at 4, 4: it stops short of the window's edge.
  await userEvent.dragAndDrop(figure, document.documentElement, { targetPosition: { x: 2, y: 2 } });
  await expect.poll(() => dock.element().getBoundingClientRect()).toMatchObject({ left: 4, top: 4 });
  await expect.element(figure).toHaveAttribute('aria-expanded', 'false');
});
