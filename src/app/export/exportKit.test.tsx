/*
 * Runs the export helpers in a real browser and checks what they yield: pixels read back from
 * canvases, bytes and objects of files, and the state of the page before, during and after
 * printing. The drawing tests lay out small papers with known measures, so that one probed pixel
 * tells whether a part stands in its place. The tests share one document, which is why the body is
 * emptied and the spies are undone after each.
 */
import { unzipSync } from 'fflate';
import jsQR from 'jsqr';
import { useEffect, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { exportInTurn } from './exportInTurn';
import { jpegOf } from './jpegOf';
import { pdfOf } from './pdfOf';
import { photograph } from './photograph';
import { printAlone, printElement } from './printElement';
import { qrDataUrl } from './qrDataUrl';
import { zipOf } from './zipOf';

// The first drawing test counts the children of the body, and a spied `window.print` would
// otherwise stay in place for later tests.
afterEach(() => {
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

/**
 * The fill makes each pixel opaque; an untouched canvas is transparent.
 */
function plainCanvas(width: number, height: number, color = '#000') {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d');
  if (context) context.fillStyle = color;
  context?.fillRect(0, 0, width, height);
  return canvas;
}

/**
 * Drops the alpha value, so a pixel compares as red, green and blue.
 */
const colorAt = (canvas: HTMLCanvasElement, x: number, y: number) => [
  ...(canvas.getContext('2d')?.getImageData(x, y, 1, 1).data.slice(0, 3) ?? []),
];

/** A picture that arrives after the paper is laid out, as a learner's photo does. */
function LatePicture() {
  const [source, setSource] = useState('');
  // The 100 ms put the picture well after the first render. Until then `aria-busy` marks the gap,
  // and a drawing made too early would lack the blue half.
  useEffect(() => {
    const timer = setTimeout(() => setSource(plainCanvas(4, 4, '#00f').toDataURL()), 100);
    return () => clearTimeout(timer);
  }, []);
  return (
    <span aria-busy={!source} style={{ display: 'block', height: 50 }}>
      {source && <img src={source} alt="" style={{ width: '100%', height: '100%' }} />}
    </span>
  );
}

test('a paper that is on no page is drawn in full on the sheet asked for', async () => {
  const paper = (
    <div style={{ color: '#f00' }}>
      <LatePicture />
      <p style={{ height: 50, margin: 0, background: 'currentcolor' }}>{'Peña \u0001 <b> & Co'}</p>
    </div>
  );
  // The paper is 200 by 100, and 380 by 280 pixels are free within the margins. The smaller of 380
  // / 200 = 1.9 and 280 / 100 = 2.8 is the scale, so the paper covers y 55 to 245, and the probes
  // at 50 and 250 meet the background.
  const sheet = { width: 400, height: 300, margin: 10 };
  const canvas = await photograph(paper, { width: 200, sheet, background: '#0f0' });
  expect([canvas.width, canvas.height]).toEqual([400, 300]);
  // 380 by 190 pixels in the middle: the picture above, the text below.
  expect([50, 60, 240, 250].map((y) => colorAt(canvas, 385, y))).toEqual([
    [0, 255, 0],
    [0, 0, 255],
    [255, 0, 0],
    [0, 255, 0],
  ]);
  // The hidden element in which the paper was laid out must be gone again.
  expect(document.body.childElementCount).toBe(0);
});

test('a mark in the middle of its button stays there', async () => {
  const paper = (
    <button
      type="button"
      style={{ width: 100, height: 60, padding: 0, border: 0, lineHeight: 0, background: '#fff' }}
    >
      <i
        style={{ display: 'inline-block', width: 10, height: 10, background: '#00f', verticalAlign: 'top' }}
      />
    </button>
  );
  const canvas = await photograph(paper, { width: 100, height: 60 });
  // The mark is 10 high in a button of 60, so centred it covers y 25 to 35: only the probe at 30
  // may be blue.
  expect([5, 30, 55].map((y) => colorAt(canvas, 50, y))).toEqual([
    [255, 255, 255],
    [0, 0, 255],
    [255, 255, 255],
  ]);
});

test('a frame has only the sides that it has on the page', async () => {
  const paper = <div style={{ height: 60, border: 'solid #00f', borderWidth: '0 10px' }} />;
  const canvas = await photograph(paper, { width: 100, height: 60 });
  // The left border covers x 0 to 10. The probe one pixel below the top edge would turn blue if a
  // top border were drawn as well.
  expect([colorAt(canvas, 5, 30), colorAt(canvas, 50, 1)]).toEqual([
    [0, 0, 255],
    [255, 255, 255],
  ]);
});

test('what shares the room of a sheet up to a height grows no further in its picture', async () => {
  const paper = (
    <div style={{ display: 'flex', flexDirection: 'column', height: 60 }}>
      <div style={{ flex: '1 0 auto', maxHeight: 20, background: '#00f' }} />
    </div>
  );
  const canvas = await photograph(paper, { width: 100, height: 60 });
  // Growing freely, the blue part would fill all 60 pixels; its limit of 20 leaves y 40 white.
  expect([colorAt(canvas, 50, 10), colorAt(canvas, 50, 40)]).toEqual([
    [0, 0, 255],
    [255, 255, 255],
  ]);
});

test('a JPEG opens at its paper size', async () => {
  const jpeg = await jpegOf(plainCanvas(300, 150), { dpi: 150 });
  const bytes = new DataView(await jpeg.arrayBuffer());
  // Byte 13 is the unit of the JFIF header, where 1 means dots per inch; the horizontal and the
  // vertical density follow with two bytes each.
  expect([bytes.getUint8(13), bytes.getUint16(14), bytes.getUint16(16)]).toEqual([1, 150, 150]);
  // Decoding shows that the stamped file is still a valid picture. The canvas can't serve for
  // comparison, since `jpegOf` has set its size to 0.
  const { width, height } = await createImageBitmap(jpeg);
  expect([width, height]).toEqual([300, 150]);
});

test('a PDF has a page of the paper for each picture, and its table leads to every object', async () => {
  const sheets = [await jpegOf(plainCanvas(300, 200)), await jpegOf(plainCanvas(100, 400))];
  const pdf = await pdfOf(sheets, { paper: 'a4', landscape: true }, { margin: 10 });
  // This decoding gives one character for each byte, so the byte offsets of the PDF can be used as
  // positions in the text, even past the binary pictures.
  const text = new TextDecoder('latin1').decode(await pdf.arrayBuffer());
  expect(text.match(/\/Type \/Page .*?\/MediaBox \[.*?\]/g)).toEqual([
    expect.stringContaining('[0 0 841.89 595.28]'),
    expect.stringContaining('[0 0 841.89 595.28]'),
  ]);
  // The first fills the width between the margins, the second the height.
  expect(text.match(/^.* cm/gm)?.map((matrix) => matrix.split(' ').slice(0, 4).map(Number))).toEqual([
    [785.2, 0, 0, 523.46],
    [134.65, 0, 0, 538.58],
  ]);
  const table = Number(/startxref\n(\d+)/.exec(text)?.[1]);
  const entries = [...text.slice(table).matchAll(/^(\d{10}) 00000 n/gm)];
  // The catalogue, the list of pages and three objects for each of two pages make 8. The free
  // entry at the head of the table ends in "f" and isn't matched.
  expect(entries).toHaveLength(8);
  entries.forEach(([, offset], index) => {
    expect(text.slice(Number(offset))).toMatch(new RegExp(`^${index + 1} 0 obj`));
  });
});

test('an archive gives back its files', async () => {
  const large = new Uint8Array(2_500_000).fill(7);
  const archive = await zipOf([
    { name: 'Peña.jpg', content: new Blob([large]) },
    { name: 'empty.txt', content: new Blob([]) },
  ]);
  const files = unzipSync(new Uint8Array(await archive.arrayBuffer()));
  // The name beyond ASCII, the order and the entry without content must all survive.
  expect(Object.keys(files)).toEqual(['Peña.jpg', 'empty.txt']);
  // The length is checked too, because `every` is also true for an empty array.
  expect(files['Peña.jpg']?.length).toBe(large.length);
  expect(files['Peña.jpg']?.every((byte) => byte === 7)).toBe(true);
});

test('a QR code can be read', async () => {
  const address = 'https://school.example/verify/LAC-2026-0001';
  const image = new Image();
  image.src = await qrDataUrl(address, { width: 400, margin: 4, dark: '#2e7d32', light: '#fffef8' });
  await image.decode();
  // Both sides are 400, as `jsQR` needs the pixel data to agree with the width and height it is
  // given.
  const canvas = plainCanvas(400, 400);
  canvas.getContext('2d')?.drawImage(image, 0, 0);
  const pixels = canvas.getContext('2d')?.getImageData(0, 0, 400, 400);
  expect(pixels && jsQR(pixels.data, 400, 400)?.data).toBe(address);
});

test('a long export tells how far it is, lets the page work, and ends when it is cancelled', async () => {
  const cancelled = new Error('Download cancelled.');
  const controller = new AbortController();
  const seen: string[] = [];
  const exported = exportInTurn(
    ['a', 'b', 'c'],
    async (item) => {
      seen.push(item);
      // Cancels in the middle of the second item: that one is still noted, but neither "3/3" nor
      // "c" may follow.
      if (item === 'b') controller.abort(cancelled);
    },
    { signal: controller.signal, onProgress: (current, total) => seen.push(`${current}/${total}`) },
  );
  // `toBe` asks for the very error given to `abort`, not for one with the same message.
  await expect(exported).rejects.toBe(cancelled);
  expect(seen).toEqual(['1/3', 'a', '2/3', 'b']);
});

test('one element is printed over the whole page without what stands around it, and the page is as before', async () => {
  document.body.innerHTML =
    '<nav>Menu</nav><main style="display:grid;place-items:center;transform:scale(.5);height:10px"><h1>Title</h1><div id="paper">Paper</div></main>';
  // Read back from the page, because the browser may write the markup differently from the string
  // assigned.
  const before = document.body.innerHTML;
  document.title = 'SF10 Permanent Record';
  let printed: string[] = [];
  let file = '';
  // What is shown has to be recorded inside the call, as the page is restored afterwards. The
  // event sent at the end stands for the closed print dialog and spares the wait of one second.
  vi.spyOn(window, 'print').mockImplementation(() => {
    file = document.title;
    const shown = [...document.querySelectorAll<HTMLElement>('body *')].filter((part) =>
      part.checkVisibility(),
    );
    // For each visible part: its tag, whether a transform is left, and whether it is as wide as
    // the window.
    printed = shown.map((part) =>
      [part.localName, getComputedStyle(part).transform, part.offsetWidth === innerWidth].join(' '),
    );
    window.dispatchEvent(new Event('afterprint'));
  });
  // Makes the print styles count for `checkVisibility` and the computed styles. It is taken back
  // in `finally`, or later tests would run with print styles after a failure.
  await cdp().send('Emulation.setEmulatedMedia', { media: 'print' });
  try {
    await printElement(document.querySelector('#paper') as HTMLElement, 'School Form 10 · Reyes, Ana');
  } finally {
    await cdp().send('Emulation.setEmulatedMedia', { media: '' });
  }
  expect(printed).toEqual(['main none true', 'div none true']);
  expect([file, document.title]).toEqual(['School Form 10 · Reyes, Ana', 'SF10 Permanent Record']);
  // `innerHTML` leaves out the attributes of the body itself, so its class is compared separately.
  expect([document.body.innerHTML, document.body.className]).toEqual([before, '']);
});

test("the browser's own print command prints the paper alone, for as long as it is shown", () => {
  document.body.innerHTML = '<nav>Menu</nav><main><div id="paper">Paper</div></main>';
  const before = document.body.innerHTML;
  const stop = printAlone(document.querySelector('#paper') as HTMLElement);
  // The marks are set only when printing begins, not by `printAlone` itself.
  window.dispatchEvent(new Event('beforeprint'));
  expect(document.querySelector('[data-print-paper]')?.id).toBe('paper');
  window.dispatchEvent(new Event('afterprint'));
  expect([document.body.innerHTML, document.body.className]).toEqual([before, '']);
  stop();
  // After `stop` the listeners are gone, so another print command must leave the page unmarked.
  window.dispatchEvent(new Event('beforeprint'));
  expect(document.body.innerHTML).toBe(before);
});
