import { pauseWhenLong } from './exportInTurn';
import { arrivedFaces } from './typeface';
import type { Face } from './typefaceFiles';

type Size = { width: number; height: number };

const sides = ['top', 'right', 'bottom', 'left'];
const corners = ['top-left', 'top-right', 'bottom-right', 'bottom-left'];

const around = (name: string, part = '') => sides.map((side) => `${name}-${side}${part}`);

/** An element takes these from the one around it, unless it says otherwise. */
const inherited = [
  'border-collapse',
  'border-spacing',
  'caption-side',
  'color',
  'direction',
  'font-family',
  'font-feature-settings',
  'font-kerning',
  'font-size',
  'font-stretch',
  'font-style',
  'font-variant-caps',
  'font-variant-numeric',
  'font-weight',
  'hyphens',
  'letter-spacing',
  'line-height',
  'list-style-position',
  'list-style-type',
  'overflow-wrap',
  'tab-size',
  'text-align',
  'text-align-last',
  'text-indent',
  'text-shadow',
  'text-transform',
  'text-wrap-style',
  'visibility',
  'white-space',
  'word-break',
  'word-spacing',
  'writing-mode',
];

const ownBox = [
  'display',
  'position',
  ...sides,
  'float',
  'clear',
  'box-sizing',
  'width',
  'height',
  'min-width',
  'min-height',
  'max-height',
  ...around('margin'),
  ...around('padding'),
  ...around('border', '-width'),
  ...around('border', '-style'),
  ...around('border', '-color'),
  ...corners.map((corner) => `border-${corner}-radius`),
  'table-layout',
  'vertical-align',
  'overflow-x',
  'overflow-y',
  'z-index',
  'opacity',
  'transform',
  'transform-origin',
  'translate',
  'rotate',
  'scale',
  'zoom',
  'clip-path',
  'filter',
  'mix-blend-mode',
  'box-shadow',
  'outline-width',
  'outline-style',
  'outline-color',
  'background-color',
  'background-image',
  'background-size',
  'background-position',
  'background-repeat',
  'background-clip',
  'flex-direction',
  'flex-wrap',
  'flex-grow',
  'flex-shrink',
  'flex-basis',
  'justify-content',
  'justify-items',
  'justify-self',
  'align-content',
  'align-items',
  'align-self',
  'order',
  'row-gap',
  'column-gap',
  'grid-template-columns',
  'grid-template-rows',
  'grid-template-areas',
  'grid-auto-flow',
  'grid-auto-columns',
  'grid-auto-rows',
  'grid-column-start',
  'grid-column-end',
  'grid-row-start',
  'grid-row-end',
  'column-count',
  'column-width',
  'column-rule-width',
  'column-rule-style',
  'column-rule-color',
  'object-fit',
  'object-position',
  'counter-reset',
  'counter-increment',
  'text-overflow',
  'text-decoration-line',
  'text-decoration-style',
  'text-decoration-color',
  'text-decoration-thickness',
  'text-underline-offset',
];

/** What the parts of a drawing, such as an icon or a chart, take from styles. */
const ofDrawing = [
  'display',
  'opacity',
  'fill',
  'fill-opacity',
  'stroke',
  'stroke-width',
  'stroke-dasharray',
  'stroke-linecap',
  'stroke-linejoin',
  'stroke-opacity',
  'text-anchor',
  'transform',
  'transform-origin',
  'transform-box',
];

/** Their defaults depend on other styles, so a value that looks like the default says something too. */
const neverDefault = new Set([
  ...['min-width', 'min-height'],
  ...around('border', '-width'),
  ...around('border', '-color'),
]);

/** These keep their tag, since it does more than styles can; browsers style them, though. */
const keptTags = new Set(
  'table caption colgroup col thead tbody tfoot tr th td img br ol ul li svg'.split(' '),
);
const styledByBrowsers = new Set([
  ...['display', 'box-sizing', 'vertical-align', 'border-spacing', 'border-collapse', 'font-weight'],
  ...['text-align', 'text-indent', 'list-style-type', 'counter-reset', 'overflow-x', 'overflow-y'],
  ...around('margin'),
  ...around('padding'),
]);

const keptAttributes = new Set(['colspan', 'rowspan', 'span', 'start', 'value', 'reversed', 'dir', 'lang']);

const marks: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

/** A picture is XML, which refuses a whole page for one stray control character in a name. */
const xmlText = (text: string) =>
  text
    // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must go
    .replace(/[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]|\p{Surrogate}/gu, '')
    .replace(/[&<>"]/g, (mark) => marks[mark] ?? mark);

/** Lengths are measured in 64ths of a pixel: rounded down by a digit, a word would no longer fit its line. */
const inWholeSteps = (length: string) =>
  length.replace(/^(\d+\.\d+)px$/, (_, pixels) => `${Math.round(Number(pixels) * 64) / 64}px`);

const isPlainText = (node: Node): node is Text => node.nodeType === Node.TEXT_NODE;
const isElement = (node: Node): node is Element => node.nodeType === Node.ELEMENT_NODE;

/** An image without an address is drawn with a sign that it is broken. */
const blank = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==';

/**
 * The bytes of a picture that the page shows already, no finer than it will be drawn: a chart has a hundred photos. One
 * that never came, or mustn't be read, stays blank.
 */
export function pictureData(image: HTMLImageElement, scale: number): string {
  if (image.src.startsWith('data:')) return image.src;
  const { naturalWidth, naturalHeight, offsetWidth, offsetHeight } = image;
  if (!naturalWidth) return blank;
  const needed = Math.max(offsetWidth / naturalWidth, offsetHeight / naturalHeight) * scale;
  const size = Math.min(1, needed || 1);
  const canvas = document.createElement('canvas');
  canvas.width = Math.ceil(naturalWidth * size);
  canvas.height = Math.ceil(naturalHeight * size);
  const context = canvas.getContext('2d');
  if (context) context.imageSmoothingQuality = 'high';
  context?.drawImage(image, 0, 0, canvas.width, canvas.height);
  try {
    return canvas.toDataURL();
  } catch {
    return blank;
  }
}

type Values = Map<string, string>;

function valuesOf(style: CSSStyleDeclaration, names: readonly string[]): Values {
  return new Map(names.map((name) => [name, style.getPropertyValue(name)]));
}

/** WebKit says that every column is 0 pixels wide, so the edges of the cells tell where each of them stands. */
function columnWidths(table: HTMLTableElement): Map<Element, string> {
  const columns = [...table.querySelectorAll('col')];
  if (!columns.some((column) => getComputedStyle(column).width === '0px')) return new Map();
  const cells = [...table.rows].flatMap((row) => [...row.cells]).map((cell) => cell.getBoundingClientRect());
  const edges = [...new Set(cells.flatMap(({ left, right }) => [left, right]))].sort((a, b) => a - b);
  const widths = new Map<Element, string>();
  let at = 0;
  for (const column of columns) {
    widths.set(column, `${(edges[at + 1] ?? 0) - (edges[at] ?? 0)}px`);
    at += column.span;
  }
  return at === edges.length - 1 ? widths : new Map();
}

/** Italics come first: a bold one is made from the italic face. */
function faceOf({ fontStyle, fontWeight }: CSSStyleDeclaration): Face {
  if (fontStyle !== 'normal') return 'italic';
  return Number(fontWeight) > 500 ? 'bold' : 'normal';
}

/** Writes an element as XML, with the styles that the page has worked out for it. */
class StyledText {
  readonly rules: string[] = [];
  readonly fonts = new Set<string>();
  private readonly classes = new Map<string, string>();
  private readonly defaults: Values;
  private columnWidths = new Map<Element, string>();
  private readonly rest = pauseWhenLong();

  /** `scale`: pixels of the picture for each of the page. */
  constructor(
    place: Element,
    private readonly scale: number,
  ) {
    const plain = document.createElement('div');
    plain.style.all = 'initial';
    place.append(plain);
    this.defaults = valuesOf(getComputedStyle(plain), [...inherited, ...ownBox]);
    plain.remove();
  }

  async write(node: Node, around: Values = this.defaults): Promise<string> {
    if (isPlainText(node)) return xmlText(node.data);
    if (!isElement(node)) return '';
    await this.rest();
    const style = getComputedStyle(node);
    const { localName } = node;
    if (style.display === 'none' || localName === 'style' || localName === 'script') return '';
    const isDrawing = node instanceof SVGElement;
    const tag = isDrawing || keptTags.has(localName) ? localName : 'span';
    const text = valuesOf(style, inherited);
    if (node instanceof HTMLTableElement) this.columnWidths = columnWidths(node);
    const attributes = [`class="${this.classOf(node, style, text, around)}"`];
    if (tag === 'svg') attributes.push('xmlns="http://www.w3.org/2000/svg"');
    // WebKit would begin to decode it when the paper is drawn, and draw the paper without it.
    if (node instanceof HTMLImageElement)
      attributes.push(`decoding="sync" src="${pictureData(node, this.scale)}"`);
    for (const { name, value } of node.attributes) {
      const isKept = isDrawing ? !/^(class|style|xmlns.*|on.*)$/.test(name) : keptAttributes.has(name);
      if (isKept) attributes.push(`${name}="${xmlText(value)}"`);
    }
    let content = '';
    for (const child of node.childNodes) content += await this.write(child, text);
    // Buttons centre what is in them, from top to bottom too.
    if (localName === 'button' && style.display.endsWith('block')) {
      attributes.push(`style="display:${style.display.replace('block', 'flex')};align-items:center"`);
      content = `<span style="flex:1">${content}</span>`;
    }
    return `<${tag} ${attributes.join(' ')}>${content}</${tag}>`;
  }

  /** Cells that look alike share a class: a sheet has thousands of them and few styles. */
  private classOf(element: Element, style: CSSStyleDeclaration, text: Values, around: Values): string {
    const rules = [{ part: '', look: this.lookOf(element, style, text, around) }];
    for (const part of element instanceof SVGElement ? [] : ['::before', '::after']) {
      const partStyle = getComputedStyle(element, part);
      const { content } = partStyle;
      if (content === 'none' || content === 'normal') continue;
      const own = this.said(valuesOf(partStyle, inherited), text) + this.said(valuesOf(partStyle, ownBox));
      rules.push({ part, look: `${own}content:${content};` });
    }
    const key = rules.map(({ part, look }) => part + look).join();
    const known = this.classes.get(key);
    if (known) return known;
    const name = `s${this.classes.size}`;
    this.classes.set(key, name);
    this.rules.push(...rules.map(({ part, look }) => `.${name}${part}{${look}}`));
    return name;
  }

  private lookOf(element: Element, style: CSSStyleDeclaration, text: Values, around: Values): string {
    this.fonts.add(`${style.fontFamily}|${faceOf(style)}`);
    const { localName } = element;
    const always = keptTags.has(localName) ? styledByBrowsers : undefined;
    const ofText = this.said(text, around, always);
    const drawing = element instanceof SVGElement ? this.said(valuesOf(style, ofDrawing), new Map()) : '';
    if (drawing && localName !== 'svg') return ofText + drawing;
    const box = valuesOf(style, ownBox);
    if (localName === 'col' && style.width === '0px')
      box.set('width', this.columnWidths.get(element) ?? 'auto');
    return ofText + this.said(box, this.defaults, always) + drawing;
  }

  /** The values that differ from what would hold without a word. */
  private said(values: Values, otherwise = this.defaults, always?: Set<string>): string {
    let text = '';
    for (const [name, value] of values) {
      if (!value || (value === otherwise.get(name) && !neverDefault.has(name) && !always?.has(name)))
        continue;
      text += `${name}:${inWholeSteps(value)};`;
    }
    return text;
  }
}

/** The typefaces are by far the longest part of a picture, and the same in all of them. */
const encodedFaces = new Map<string, string>();

function encodedFace(rule: string): string {
  const encoded = encodedFaces.get(rule) ?? encodeURIComponent(rule);
  encodedFaces.set(rule, encoded);
  return encoded;
}

function usedFaces(fonts: Set<string>): string[] {
  const used = arrivedFaces().filter(({ family, face }) =>
    [...fonts].some((font) => font.includes(family) && font.endsWith(`|${face}`)),
  );
  return used.map(({ rule }) => encodedFace(rule));
}

const signSize = 4;
const sign = `data:image/svg+xml,${encodeURIComponent(
  `<svg xmlns="http://www.w3.org/2000/svg" width="${signSize}" height="${signSize}"><path d="M0 0h9v9H0z"/></svg>`,
)}`;

/**
 * WebKit says that a picture is decoded before the pictures within it are. They arrive in their order, so it waits for
 * the sign below the drawing, which comes last.
 */
async function untilArrived(picture: HTMLImageElement, { height }: Size): Promise<void> {
  const dot = document.createElement('canvas');
  dot.width = dot.height = 1;
  const context = dot.getContext('2d', { willReadFrequently: true });
  for (let tries = 0; tries < 500; tries++) {
    context?.drawImage(picture, 1, height + 1, 1, 1, 0, 0, 1, 1);
    if (context?.getImageData(0, 0, 1, 1).data[3]) return;
    await new Promise((resolve) => setTimeout(resolve, 30));
  }
  throw new Error('The pictures on the paper did not arrive. Please try again.');
}

/** An element of the page as a picture of the given pixels, sharp at any size. Below them stands the sign. */
export async function pictureOf(element: HTMLElement, size: Size, pixels: Size): Promise<HTMLImageElement> {
  const across = pixels.width / size.width;
  const text = new StyledText(element.parentElement ?? document.body, across);
  const content = await text.write(element);
  const faces = usedFaces(text.fonts);
  const height = pixels.height + signSize;
  // Under a `viewBox`, WebKit would leave whatever has a layer of its own at its former size.
  const start = `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink"
width="${pixels.width}" height="${height}"><foreignObject width="${pixels.width}" height="${height}">
<div xmlns="http://www.w3.org/1999/xhtml" style="width:${size.width}px;height:${size.height}px;transform-origin:0 0;transform:scale(${across},${pixels.height / size.height})">
<style>`;
  const end = `${xmlText(text.rules.join('\n'))}</style>${content}</div>
<img xmlns="http://www.w3.org/1999/xhtml" src="${sign}" style="position:absolute;left:0;top:${pixels.height}px"/></foreignObject></svg>`;
  const picture = new Image();
  const drawing = [encodeURIComponent(start), ...faces, encodeURIComponent(end)].join('');
  picture.src = `data:image/svg+xml;charset=utf-8,${drawing}`;
  await picture.decode();
  await untilArrived(picture, pixels);
  return picture;
}
