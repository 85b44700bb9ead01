type Color = [red: number, green: number, blue: number];

/**
 * The average of every fourth pixel, without what is nearly white, black or transparent; `weight` lets some count for
 * more. None when nothing else is left.
 */
export function averageColor(pixels: ArrayLike<number>, weight: (color: Color) => number = () => 1) {
  const sums: Color = [0, 0, 0];
  let total = 0;
  for (let at = 0; at + 3 < pixels.length; at += 16) {
    const color: Color = [pixels[at] ?? 0, pixels[at + 1] ?? 0, pixels[at + 2] ?? 0];
    const mean = (color[0] + color[1] + color[2]) / 3;
    if ((pixels[at + 3] ?? 0) < 180 || mean > 238 || mean < 24) continue;
    const own = weight(color);
    color.forEach((value, index) => {
      sums[index] = (sums[index] ?? 0) + own * value;
    });
    total += own;
  }
  return total ? (sums.map((sum) => Math.round(sum / total)) as Color) : null;
}

/** A photo's pixels, scaled to a small square; none for one that can't be read. */
export function pixelsOf(photo: HTMLImageElement, size: number): Uint8ClampedArray | null {
  try {
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = size;
    const context = canvas.getContext('2d', { willReadFrequently: true });
    context?.drawImage(photo, 0, 0, size, size);
    return context?.getImageData(0, 0, size, size).data ?? null;
  } catch {
    return null;
  }
}
