/** Draws the pictures of `public/` from the sources in this folder: `npx tsx tools/artwork/render.ts`. */
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright';
import { chromiumPath } from '../chromium.ts';

/**
 * The size is in pixels and serves as both width and height.
 */
const pictures: [source: string, file: string, size: number][] = [
  ['logo', 'tavrel-logo.png', 192],
  ['icon', 'tavrel-icon-192.png', 192],
  ['icon', 'tavrel-icon-512.png', 512],
  ['favicon', 'favicon.png', 64],
  ['nimbra-mark', 'nimbra-mark.png', 192],
  ['division-seal', 'division-seal.jpg', 360],
  ['school-seal', 'school-seal.png', 360],
];

const path = (place: string) => fileURLToPath(new URL(place, import.meta.url));
/**
 * The font is written into each page as base64, so the page has nothing to load from an address.
 */
const font = readFileSync(
  path('../../node_modules/@fontsource-variable/public-sans/files/public-sans-latin-wght-normal.woff2'),
).toString('base64');

const browser = await chromium.launch({ executablePath: chromiumPath() });
const page = await browser.newPage();
// One page is used for all pictures. The SVG fills the width of the viewport, so the viewport
// alone decides the size: 64 for the favicon, 360 for the seals.
for (const [source, file, size] of pictures) {
  await page.setViewportSize({ width: size, height: size });
  await page.setContent(`<style>
    @font-face { font-family: 'Public Sans Variable'; font-weight: 100 900; src: url(data:font/woff2;base64,${font}) }
    body { margin: 0 }
    svg { display: block; width: 100vw }
  </style>${readFileSync(path(`${source}.svg`), 'utf8')}`);
  // Without this wait the picture could be taken before the font is ready.
  await page.evaluate(() => document.fonts.ready);
  const target = path(`../../public/${file}`);
  // JPEG knows no transparency; the PNG files leave out the page's white background.
  if (file.endsWith('.jpg')) await page.screenshot({ path: target, quality: 88 });
  else await page.screenshot({ path: target, omitBackground: true });
}
await browser.close();
