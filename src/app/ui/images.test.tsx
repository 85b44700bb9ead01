/*
 * Runs the image helpers, the picker and the signature pad in a real browser and judges them by
 * the pixels they produce. Test pictures are drawn as coloured stripes, go through the code under
 * test, and are decoded again by `pixels`, so that a colour at a known place tells which part of
 * the picture survived. The picker is tested inside a small form that holds its value, the pad by
 * pointer events that are dispatched on its canvas.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { cropToSquareJpeg, readImage } from './cropToSquareJpeg';
import { ImagePicker } from './ImagePicker';
import { SignaturePad } from './SignaturePad';
import { sendableImage } from './sendableImage';

type Color = [red: number, green: number, blue: number, alpha: number];

/** An image of equal stripes, left to right; an empty one is transparent. */
async function stripes(width: number, height: number, colors: string[]): Promise<File> {
  const canvas = new OffscreenCanvas(width, height);
  const surface = canvas.getContext('2d');
  for (const [index, color] of colors.entries()) {
    if (!surface || !color) continue;
    surface.fillStyle = color;
    // Edges are shares of the width: 300 pixels and three colours give stripes that start at 0,
    // 100 and 200.
    surface.fillRect((index * width) / colors.length, 0, width / colors.length, height);
  }
  return new File([await canvas.convertToBlob()], 'stripes.png', { type: 'image/png' });
}

/**
 * Draws the picture at its natural size, so `at` takes coordinates of the file itself and not of a
 * place on the screen.
 */
async function pixels(image: Blob) {
  const element = await readImage(image);
  const { naturalWidth: width, naturalHeight: height } = element;
  const surface = new OffscreenCanvas(width, height).getContext('2d');
  surface?.drawImage(element, 0, 0);
  const at = (x: number, y: number) => [...(surface?.getImageData(x, y, 1, 1).data ?? [])] as Color;
  return { width, height, at };
}

/** The edge of a line is half transparent. */
const isInk = ([red, green, blue, alpha]: Color) =>
  alpha > 100 && Math.abs(red - 16) + Math.abs(green - 47) + Math.abs(blue - 85) < 12;

/** JPEG moves colours a little. */
function nameOf([red, green, blue]: Color): string {
  const high = [red > 200, green > 200, blue > 200].map(Number).join('');
  return { '100': 'red', '010': 'green', '001': 'blue', '111': 'white' }[high] ?? `${red} ${green} ${blue}`;
}

// The square is 100 pixels wide in a photo of 300, so it covers just one stripe. A positive x
// moves the photo to the right and thereby shows its left end.
test.each([
  ['the middle of a wide photo', {}, ['green', 'green', 'green']],
  ['its left end', { x: 100 }, ['red', 'red', 'red']],
  ['its right end', { x: -100 }, ['blue', 'blue', 'blue']],
])('a square keeps %s', async (_part, crop, colors) => {
  const photo = await stripes(300, 100, ['#f00', '#0f0', '#00f']);
  const jpeg = await cropToSquareJpeg(photo, { size: 64, ...crop });
  expect(jpeg.type).toBe('image/jpeg');
  const { width, height, at } = await pixels(jpeg);
  expect([width, height]).toEqual([64, 64]);
  // Two of the three samples lie 4 pixels from a side of the 64, so a crop that is off by more
  // than a little picks up the neighbouring stripe.
  expect([4, 32, 60].map((x) => nameOf(at(x, 32)))).toEqual(colors);
});

test('zoom takes a smaller part, and what is transparent turns white', async () => {
  // The four stripes are 25 pixels wide: red, two transparent ones from 25 to 75, and blue.
  const logo = await stripes(100, 100, ['#f00', '', '', '#00f']);
  const whole = await pixels(await cropToSquareJpeg(logo));
  expect([60, 256, 450].map((x) => nameOf(whole.at(x, 256)))).toEqual(['red', 'white', 'blue']);
  // Zoom 2 leaves the middle half, from 25 to 75, which is just the transparent part. Samples near
  // both sides therefore have to be white, too.
  const middle = await pixels(await cropToSquareJpeg(logo, { zoom: 2 }));
  expect([10, 256, 500].map((x) => nameOf(middle.at(x, 256)))).toEqual(['white', 'white', 'white']);
});

type PickerProps = { onChange: (image: File | null) => void };

/**
 * Keeps the value as a real form does, because the picker gets its image back through `value`.
 * Each change is reported to the test before it is stored.
 */
function PickerForm({ onChange }: PickerProps) {
  const [image, setImage] = useState<File | null>(null);
  const take = (next: File | null) => {
    onChange(next);
    setImage(next);
  };
  return <ImagePicker label="Receipt photo" value={image} onChange={take} />;
}

async function openPicker() {
  const onChange = vi.fn<PickerProps['onChange']>();
  await render(<PickerForm onChange={onChange} />);
  const choose = (file: File) =>
    userEvent.upload(page.getByLabelText('Receipt photo: choose an image', { exact: true }), file);
  return { onChange, choose };
}

test('the picker refuses what is no image, and makes a photo smaller that is too large to be sent', async () => {
  const { onChange, choose } = await openPicker();
  // The type alone rules this file out, and the form must not hear of it.
  await choose(new File(['%PDF'], 'receipt.pdf', { type: 'application/pdf' }));
  await expect.element(page.getByRole('alert')).toHaveTextContent('Choose a JPEG, PNG or WebP image.');
  expect(onChange).not.toHaveBeenCalled();

  const photo = await stripes(4_800, 1_200, ['#f00', '#0f0', '#00f']);
  // The zeros stand behind the end of the PNG, where a decoder no longer looks. They bring the
  // file above 5,000,000 bytes and leave the picture as it is.
  const large = new File([photo, new Uint8Array(5_500_000)], 'receipt.png', { type: 'image/png' });
  await choose(large);
  await expect.element(page.getByRole('img', { name: 'Receipt photo' })).toBeVisible();
  // The last call has the smaller file. The first call came earlier, and sendableImage must lead
  // from its file to the same File object, which is why the comparison is by identity.
  const sent = onChange.mock.lastCall?.[0] as File;
  // Whoever sends the form before that gets the smaller one, too.
  expect(await sendableImage(onChange.mock.calls[0]?.[0] as File)).toBe(sent);
  expect([sent.name, sent.type, sent.size < 5_000_000]).toEqual(['receipt.jpg', 'image/jpeg', true]);
  const { width, height, at } = await pixels(sent);
  // Half of 4,800 by 1,200 is 2,400 by 600. Each stripe is then 800 wide, and x = 1,200 is the
  // middle of the green one.
  expect([width, height, nameOf(at(1_200, 300))]).toEqual([2_400, 600, 'green']);
  expect(page.getByRole('alert').query()).toBeNull();
  await page.getByRole('button', { name: 'Remove' }).click();
  expect(onChange).toHaveBeenLastCalledWith(null);
});

test('a form has the image while it is still being read; one that can’t be read gives way to the former', async () => {
  const { onChange, choose } = await openPicker();
  // Taken before the spy replaces it, or the mock below would call itself without end.
  const { decode } = HTMLImageElement.prototype;
  // The promise runs its function at once, so `goOn` already is the real resolver when the test
  // calls it.
  let goOn = () => {};
  const pause = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  // An ordinary function and not an arrow, since `this` has to be the image that is being decoded.
  const reading = vi.spyOn(HTMLImageElement.prototype, 'decode').mockImplementation(async function (
    this: HTMLImageElement,
  ) {
    // Holds back only what is decoded before `goOn`. Once the promise is resolved, later images
    // pass without a stop.
    await pause;
    return decode.call(this);
  });
  const photo = await stripes(4, 4, ['#f00']);
  await choose(photo);
  // Waits until decoding has begun; the checks that follow are about the time in between, when the
  // form has the file but no preview is shown.
  await expect.poll(() => reading.mock.calls.length).toBe(1);
  expect(onChange.mock.lastCall?.[0]?.name).toBe(photo.name);
  expect(page.getByRole('img').query()).toBeNull();
  goOn();
  await expect.element(page.getByRole('img', { name: 'Receipt photo' })).toBeVisible();

  // The name and type claim a PNG, so the file passes the check of its type and fails only when it
  // is decoded.
  await choose(new File(['%PDF'], 'renamed.png', { type: 'image/png' }));
  await expect.element(page.getByRole('alert')).toHaveTextContent('could not be read as an image');
  await expect.element(page.getByRole('img', { name: 'Receipt photo' })).toBeVisible();
  // The form is told three times: of the photo, of the unreadable file while it is being read, and
  // of the photo again once reading has failed.
  expect(onChange.mock.calls.map(([image]) => image?.name)).toEqual([photo.name, 'renamed.png', photo.name]);
  // The spy sits on the prototype that all image elements of the page share.
  reading.mockRestore();
});

test('a signature is drawn by pointer, undone, and saved without background', async () => {
  const onSave = vi.fn<(file: File) => void>();
  await render(<SignaturePad onSave={onSave} />);
  const pad = page.getByRole('img', { name: 'Draw your e-signature here' });
  const canvas = pad.element() as HTMLCanvasElement;
  const status = page.getByRole('status');
  // Points are shares of the canvas, from 0 to 1, so the test doesn't depend on how large the pad
  // is laid out.
  function stroke(points: [x: number, y: number][], button = 0) {
    const { left, top, width, height } = canvas.getBoundingClientRect();
    const events = ['pointerdown', ...points.slice(1).map(() => 'pointermove'), 'pointerup'];
    for (const [index, type] of events.entries()) {
      // The release has no point of its own and repeats the last one: two points give down at the
      // first, then move and up at the second. A single point gives only down and up.
      const [x, y] = points[Math.min(index, points.length - 1)] ?? [0, 0];
      const place = { clientX: left + x * width, clientY: top + y * height };
      canvas.dispatchEvent(
        new PointerEvent(type, { ...place, button, pointerId: 1, bubbles: true, cancelable: true }),
      );
    }
  }
  // The browser knows no active pointer for events made by script, and the real method would throw
  // for their id.
  canvas.setPointerCapture = () => {};

  // Button 2 is the right one, which must not draw.
  stroke([[0.5, 0.5]], 2);
  await expect.element(status).toHaveTextContent('Signature pad empty');
  stroke([
    [0.1, 0.5],
    [0.9, 0.5],
  ]);
  await expect.element(status).toHaveTextContent('Ready to save');
  // This stroke crosses the first one and runs far out of the pad, down to three times its height.
  // Undo has to take away this one alone.
  stroke([
    [0.5, 0.1],
    [0.5, 3],
  ]);
  await page.getByRole('button', { name: 'Undo' }).click();
  await page.getByRole('button', { name: 'Save drawn signature' }).click();
  await expect.poll(() => onSave.mock.calls.length).toBe(1);
  const file = onSave.mock.calls[0]?.[0] as File;
  expect([file.name, file.type]).toEqual(['drawn-signature.png', 'image/png']);
  const { width, height, at } = await pixels(file);
  expect(Math.abs(width / height - 3)).toBeLessThan(0.05);
  // The first stroke runs along half the height and so passes through the centre.
  expect(at(Math.round(width / 2), Math.round(height / 2))).toSatisfy(isInk);
  // The undone stroke would have passed here. An alpha of 0 shows both that it is gone and that
  // the file has no background.
  expect(at(Math.round(width / 2), Math.round(height * 0.9))[3]).toBe(0);

  await page.getByRole('button', { name: 'Clear' }).click();
  await expect.element(status).toHaveTextContent('Signature pad empty');
});

test('a palm that rests on the pad first leaves a dot, and the signature beside it is whole', async () => {
  const onSave = vi.fn<(file: File) => void>();
  await render(<SignaturePad onSave={onSave} />);
  const canvas = page.getByRole('img', { name: 'Draw your e-signature here' }).element() as HTMLCanvasElement;
  canvas.setPointerCapture = () => {};
  const { left, top, width, height } = canvas.getBoundingClientRect();
  const touch = (type: string, pointerId: number, x: number, y: number) =>
    canvas.dispatchEvent(
      new PointerEvent(type, {
        pointerId,
        clientX: left + x * width,
        clientY: top + y * height,
        bubbles: true,
        cancelable: true,
      }),
    );
  // Pointer 1 stays down while pointer 2 draws, and is lifted in the middle of that stroke.
  // Neither its start nor its end may break the line of the other.
  touch('pointerdown', 1, 0.9, 0.9);
  touch('pointerdown', 2, 0.1, 0.2);
  touch('pointermove', 2, 0.5, 0.2);
  touch('pointerup', 1, 0.9, 0.9);
  touch('pointermove', 2, 0.9, 0.2);
  touch('pointerup', 2, 0.9, 0.2);
  await page.getByRole('button', { name: 'Save drawn signature' }).click();
  await expect.poll(() => onSave.mock.calls.length).toBe(1);
  const drawn = await pixels(onSave.mock.calls[0]?.[0] as File);
  const at = (x: number, y: number) => drawn.at(Math.round(x * drawn.width), Math.round(y * drawn.height));
  // The palm was lifted when the line had reached 0.5, so two samples lie before that moment and
  // two after it.
  for (const x of [0.2, 0.4, 0.6, 0.8]) expect(at(x, 0.2)).toSatisfy(isInk);
  // A line from the palm at (0.9, 0.9) to the signature's points at x = 0.1, 0.5 and 0.9 would
  // cross the height 0.55 at x = 0.5, 0.7 and 0.9, which are the samples below.
  expect(at(0.9, 0.9)[3]).toBeGreaterThan(0);
  // Nothing leads from the signature to the palm.
  for (const x of [0.5, 0.7, 0.9]) expect(at(x, 0.55)[3]).toBe(0);
});
