/*
 * Runs the grade card in a browser and follows a download that fails once and then succeeds,
 * checking that the alert appears and goes away again.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { GradeCard } from './GradeCard';

afterEach(() => vi.restoreAllMocks());

test('a grade image that fails says so, and can be tried again', async () => {
  // Handing null to the callback is how a canvas reports that it could not encode an image.
  const encode = vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation((done) => done(null));
  // Keeps the successful second attempt from starting a real file download in the browser.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  const screen = await render(
    <GradeCard
      subject={{ id: 1, name: 'Science' }}
      result={{ period: 1, grade: 90 }}
      teachers={[]}
      student={{}}
    />,
  );
  const download = screen.getByRole('button', { name: 'Download grade image' });
  await download.click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The A2 image could not be encoded.');
  // Only the encoder gets its real behaviour back here; the stubbed link click stays until the
  // hook after the test.
  encode.mockRestore();
  await download.click();
  await expect.element(download).toBeEnabled();
  // Unlike expect.element, this looks just once, so it has to come after the awaited check.
  expect(screen.getByRole('alert').elements()).toEqual([]);
});
