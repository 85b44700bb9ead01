/*
 * Exports a small view with the real drawing and encoding, and catches the download at its two
 * browser calls: the object address yields the file, the click on the link its name. The picture's
 * size then shows the scale and the missing button.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { exportNodeAsJpeg } from './exportNodeAsJpeg';

afterEach(() => {
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

test('downloads the view at three times its size, without its navigation, and leaves the page as it was', async () => {
  const view = document.createElement('section');
  view.style.cssText = 'width:200px;height:100px;padding:0;background:#c00';
  view.innerHTML =
    '<p id="kept">June</p><button data-calendar-export-ignore style="height:400px">Next</button>';
  document.body.append(view);
  const before = document.body.innerHTML;
  const files: { blob: Blob; name: string }[] = [];
  vi.spyOn(URL, 'createObjectURL').mockImplementation((blob) => {
    files.push({ blob: blob as Blob, name: '' });
    return 'blob:test';
  });
  // A `function`, since `this` has to be the clicked link; the name goes to the file caught last.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    const file = files.at(-1);
    if (file) file.name = this.download;
  });
  await exportNodeAsJpeg(view, 'June', { fit: 'content' });
  expect(files).toHaveLength(1);
  expect(files[0]?.name).toBe('June-a2.jpg');
  const image = await createImageBitmap(files[0]?.blob as Blob);
  expect(image.width).toBe(600);
  // The copy's height follows its content, so the 400 pixel button alone would make 1200.
  expect(image.height).toBeLessThan(600);
  expect(document.body.innerHTML).toBe(before);
});
