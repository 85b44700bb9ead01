import type { BrowserContext } from 'playwright';

/**
 * Which part of two pictures differs, from 0 to 1, when one looks with eyes half closed: each browser draws letters its
 * own way, and its rows may be a hair lower. Columns, bars and seals still stand out.
 */
export async function difference(device: BrowserContext, one: Buffer, other: Buffer): Promise<number> {
  const page = await device.newPage();
  const part = await page.evaluate(
    async (sources) => {
      const [columns, rows] = [240, 8];
      const seen = await Promise.all(
        sources.map(async (source) => {
          const picture = new Image();
          picture.src = `data:image/jpeg;base64,${source}`;
          await picture.decode();
          const { naturalWidth: width, naturalHeight: height } = picture;
          const small = await createImageBitmap(picture, {
            resizeWidth: columns,
            resizeHeight: rows,
            resizeQuality: 'high',
          });
          const context = new OffscreenCanvas(columns, rows).getContext('2d');
          context?.drawImage(small, 0, 0);
          return { width, height, dots: context?.getImageData(0, 0, columns, rows).data ?? [] };
        }),
      );
      const [first, second] = seen;
      if (!first || !second) throw new Error('There are no two pictures.');
      if (first.width !== second.width || Math.abs(first.height / second.height - 1) > 0.05) return 1;
      const unlike = [...first.dots].filter((value, at) => Math.abs(value - (second.dots[at] ?? 0)) > 24);
      return unlike.length / first.dots.length;
    },
    [one, other].map((picture) => picture.toString('base64')),
  );
  await page.close();
  return part;
}

/** How many dots of a sheet's head, which is that part of its height, are blue: only those of the seals are. */
export async function sealDots(device: BrowserContext, jpeg: Buffer, head: number): Promise<number> {
  const page = await device.newPage();
  const dots = await page.evaluate(
    async ({ source, head }) => {
      const picture = new Image();
      picture.src = source;
      await picture.decode();
      const width = 1_000;
      const height = Math.round((picture.naturalHeight / picture.naturalWidth) * width);
      const context = new OffscreenCanvas(width, height).getContext('2d');
      context?.drawImage(picture, 0, 0, width, height);
      const colors = context?.getImageData(0, 0, width, Math.round(height * head)).data ?? [];
      return [...colors].filter((red, at) => at % 4 === 0 && Number(colors[at + 2]) > red + 15).length;
    },
    { source: `data:image/jpeg;base64,${jpeg.toString('base64')}`, head },
  );
  await page.close();
  return dots;
}
