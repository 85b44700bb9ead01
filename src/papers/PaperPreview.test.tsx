/*
 * Renders PaperPreview in a browser and measures the result, as the scale depends on real layout.
 * Frames of known width make the expected numbers plain ratios. Sizes and percentages that follow
 * from the scale are polled, since it may settle only after the first render.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { PaperPreview } from './PaperPreview';

const sheet = (height = 400) => <div style={{ height }}>Sheet</div>;
const stage = (container: ParentNode) => container.querySelector<HTMLElement>('.paper-preview__stage');

// The frame is 600 wide and the sheet 400 high: 600 / 1200 halves the paper to 600 by 200, and
// with fitWidth 600 / 300 doubles it to 600 by 800.
test.each([
  ['a wide paper shrinks', { paperWidth: 1200 }, 600, 200],
  ['a narrow paper keeps its size', { paperWidth: 300 }, 300, 400],
  ['unless it is to fill the width', { paperWidth: 300, fitWidth: true }, 600, 800],
])('%s', async (_what, props, width, height) => {
  const { container } = await render(
    <div style={{ width: 600 }}>
      <PaperPreview {...props}>{sheet()}</PaperPreview>
    </div>,
  );
  await expect.poll(() => stage(container)?.getBoundingClientRect().width).toBeCloseTo(width, 0);
  expect(stage(container)?.offsetHeight).toBe(height);
});

test('zoom starts at the fitted size and returns to it', async () => {
  const screen = await render(
    <div style={{ width: 602 }}>
      <PaperPreview paperWidth={1200} zoomable>
        {sheet()}
      </PaperPreview>
    </div>,
  );
  const tools = screen.getByRole('toolbar', { name: 'Document zoom controls' });
  await expect.element(tools).toHaveTextContent('50%');
  await tools.getByRole('button', { name: 'Zoom in' }).click();
  await tools.getByRole('button', { name: 'Zoom in' }).click();
  // The tools show the scale on screen, not the zoom: two clicks raise the zoom from 1 to 1.5, and
  // 1.5 times 50% is 75%.
  await expect.element(tools).toHaveTextContent('75%');
  await tools.getByRole('button', { name: 'Fit' }).click();
  await expect.element(tools).toHaveTextContent('50%');
});

test('a tall paper fits into its dialog without scrolling', async () => {
  await render(
    <ModalDialog open title="SF9" footer="Close" size="lg" onClose={() => {}}>
      <PaperPreview paperWidth={800} fitModal>
        {sheet(3000)}
      </PaperPreview>
    </ModalDialog>,
  );
  const body = document.querySelector('.modal-dialog__body');
  await expect.poll(() => stage(document)?.offsetHeight).toBeLessThan(window.innerHeight);
  // A paper that had collapsed to nothing would pass the other two checks.
  expect(stage(document)?.offsetHeight).toBeGreaterThan(100);
  expect(body?.scrollHeight).toBe(body?.clientHeight);
});
