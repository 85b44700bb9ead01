type Size = { width: number; height: number };

/** A canvas beyond this many pixels stays empty on some phones. */
const mostPixels = 16_000_000;

/** The size on the screen of a page that fits into the room, enlarged by `zoom`, and how many pixels each of its points has. */
export function pageSize(
  page: Size,
  { room, zoom = 1, density = 1 }: { room: number; zoom?: number; density?: number },
): Size & { ratio: number } {
  const width = Math.min(1_100, Math.max(280, room - 24)) * zoom;
  const height = (page.height / page.width) * width;
  const ratio = Math.min(density || 1, 2, Math.sqrt(mostPixels / (width * height)));
  return { width, height, ratio };
}
