/*
 * Measures one sheet twice, first scaled down by its preview and then with print media switched on
 * through the DevTools protocol.
 */
import { afterEach, expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { PaperPreview } from './PaperPreview';
import { PaperSheet } from './PaperSheet';

// The emulated medium outlasts a test; the next case would otherwise measure its screen width in
// print.
afterEach(() => cdp().send('Emulation.setEmulatedMedia', { media: '' }));

const millimetre = 96 / 25.4;

// The millimetres are the page without its margins. The first sheet has the default margin of 5,
// so 10 are off each dimension; the second has none and fills A4.
test.each([
  [{ paper: 'legal', landscape: true, width: 1120 }, 320.2, 205.9],
  [{ paper: 'a4', width: 794, margin: 0 }, 210, 297],
] as const)(
  'the sheet %j is scaled to the screen and fills its page in print',
  async (props, width, height) => {
    await render(
      <div style={{ width: 397 }}>
        <PaperPreview paperWidth={props.width}>
          <PaperSheet {...props}>Sheet</PaperSheet>
        </PaperPreview>
      </div>,
    );
    const sheet = document.querySelector('.paper-sheet');
    await expect.poll(() => sheet?.getBoundingClientRect().width).toBeCloseTo(397, 0);
    await cdp().send('Emulation.setEmulatedMedia', { media: 'print' });
    const printed = sheet?.getBoundingClientRect();
    expect(printed?.width).toBeCloseTo(width * millimetre, 0);
    // Never higher than the page, or an empty one would follow.
    expect(printed?.height).toBeLessThan(height * millimetre);
    expect(printed?.height).toBeGreaterThan(height * millimetre - 5);
  },
);
