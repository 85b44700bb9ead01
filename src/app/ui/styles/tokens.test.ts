/*
 * Reads the colour tokens from the stylesheet's text and checks that they can be told apart: ink
 * from paper by contrast, the attendance marks from each other by their distance for colour-blind
 * eyes. Both measures start from `light`, because luminance and the eye matrices add up amounts of
 * light, which the stored hex values are not proportional to.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

const css = readFileSync(new URL('./tokens.css', import.meta.url), 'utf8');
/**
 * Only six lowercase hex digits match. A token written in another way is left out, and `light`
 * then throws with its name.
 */
const tokens = new Map(
  [...css.matchAll(/--color-([\w-]+): (#[0-9a-f]{6})/g)].map(([, name, color]) => [name, color]),
);

/** Red, green and blue as shares of light. */
function light(name: string): number[] {
  const color = tokens.get(name);
  if (!color) throw new Error(`No colour ${name}`);
  return [1, 3, 5].map((at) => {
    const share = Number.parseInt(color.slice(at, at + 2), 16) / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
}

const weigh = (weights: number[], rgb: number[]) =>
  weights.reduce((sum, weight, at) => sum + weight * (rgb[at] ?? 0), 0);

function contrast(one: string, other: string): number {
  // Sorting makes the order of the two names irrelevant. The ratio runs from 1 for equal colours
  // to 21 for black and white: 1.05 / 0.05.
  const [darker = 0, lighter = 0] = [one, other]
    .map((name) => weigh([0.2126, 0.7152, 0.0722], light(name)))
    .sort((a, b) => a - b);
  return (lighter + 0.05) / (darker + 0.05);
}

const semantic = ['danger', 'warning', 'success', 'info', 'present', 'late', 'absent', 'cutting'];
const papers = ['page', 'surface', 'surface-sunken'];

test.each([
  ...['text', 'text-muted', 'primary', ...semantic].flatMap((ink) => papers.map((paper) => [ink, paper])),
  ...['primary', ...semantic].map((ink) => [ink, `${ink}-soft`]),
  ...semantic.map((paper) => ['on-primary', paper]),
  ...['text', 'text-muted', 'primary-strong'].map((ink) => [ink, 'primary-soft']),
  ...['primary', 'primary-strong'].map((paper) => ['on-primary', paper]),
  ...['shell-text', 'shell-text-muted', 'gold'].flatMap((ink) => [
    [ink, 'shell'],
    [ink, 'shell-raised'],
  ]),
])('%s is readable on %s', (ink, paper) => {
  expect(contrast(ink, paper)).toBeGreaterThanOrEqual(4.5);
});

test.each(papers)('the edge of a control shows on %s', (paper) => {
  expect(contrast('border-strong', paper)).toBeGreaterThanOrEqual(3);
});

/** What is left of red, green and blue for eyes without one kind of cone (Machado et al. 2009). */
const eyes = {
  protanopia: [
    [0.152, 1.053, -0.205],
    [0.115, 0.786, 0.099],
    [-0.004, -0.048, 1.052],
  ],
  deuteranopia: [
    [0.367, 0.861, -0.228],
    [0.28, 0.673, 0.047],
    [-0.012, 0.043, 0.969],
  ],
};

/** Lightness, green to red and blue to yellow, in steps that look alike (CIELAB). */
function seen(name: string, eye: number[][]): number[] {
  // Some weights are negative: pure blue would give protanopia a red of -0.205, which no screen
  // can show, so it becomes 0.
  const rgb = eye.map((weights) => Math.max(0, weigh(weights, light(name))));
  const [x = 0, y = 0, z = 0] = [
    [0.4339, 0.3762, 0.1899],
    [0.2126, 0.7152, 0.0722],
    [0.0177, 0.1095, 0.8729],
  ].map((weights) => Math.cbrt(weigh(weights, rgb)));
  // CIELAB also takes 16 off the lightness; only differences are used here, and there it cancels
  // out.
  return [116 * y, 500 * (x - y), 200 * (y - z)];
}

test.each(Object.entries(eyes))('attendance marks stay apart with %s', (_, eye) => {
  const marks = ['present', 'late', 'absent', 'cutting'].map((name) => seen(name, eye));
  // Each pair is measured once, so four marks give six distances, and the closest pair decides.
  const distances = marks.flatMap((one, at) =>
    marks.slice(at + 1).map((other) => Math.hypot(...one.map((value, axis) => value - (other[axis] ?? 0)))),
  );
  expect(Math.min(...distances)).toBeGreaterThan(20);
});
