import { pause } from './exportInTurn';
import type { PhotoSize, Sheet } from './photograph';
import { pictureOf } from './styledPicture';

/** Few enough pixels at a time for a cheap phone to draw between two frames. */
const pixelsAtOnce = 400_000;

/** The largest scale at which a paper of this size fits the sheet within its margins. */
export function scaleOnSheet(sheet: Sheet, width: number, height: number): number {
  const margins = 2 * (sheet.margin ?? 0);
  return Math.min((sheet.width - margins) / width, (sheet.height - margins) / height);
}

/** Draws an element of the page onto a canvas, in steps between which the page answers its user. */
export async function drawElement(
  element: HTMLElement,
  {
    scale = 1,
    sheet,
    within = sheet,
    background = '#fff',
    name = 'image',
    canvas = document.createElement('canvas'),
  }: PhotoSize,
): Promise<HTMLCanvasElement> {
  const { width, height } = element.getBoundingClientRect();
  if (!width || !height) throw new Error('There is nothing to draw yet.');
  const ratio = within ? scaleOnSheet(within, width, height) : scale;
  const drawn = { width: Math.round(width * ratio), height: Math.round(height * ratio) };
  const picture = await pictureOf(element, { width, height }, drawn);

  const { width: sheetWidth, height: sheetHeight } = sheet ?? drawn;
  // Even the same size, set anew, costs the canvas its memory.
  if (canvas.width !== sheetWidth) canvas.width = sheetWidth;
  if (canvas.height !== sheetHeight) canvas.height = sheetHeight;
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error(`Your browser could not prepare the ${name}.`);
  context.fillStyle = background;
  const left = Math.round((canvas.width - drawn.width) / 2);
  const top = Math.round((canvas.height - drawn.height) / 2);
  const step = Math.max(1, Math.floor(pixelsAtOnce / canvas.width));
  for (let y = 0; y < canvas.height; y += step) {
    await pause();
    context.fillRect(0, y, canvas.width, step);
    const from = Math.max(0, y - top);
    const rows = Math.min(drawn.height, y - top + step) - from;
    if (rows > 0) context.drawImage(picture, 0, from, drawn.width, rows, left, top + from, drawn.width, rows);
  }
  return canvas;
}
