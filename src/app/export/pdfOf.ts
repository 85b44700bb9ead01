import { type PaperFormat, paperSize } from './paperFormats';

type Size = { width: number; height: number };

const pointsPerMillimetre = 72 / 25.4;

const startsFrame = (marker: number) =>
  marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);

/** A JPEG tells its size in the header of its first frame. */
async function pixelsOf(jpeg: Blob): Promise<Size> {
  const bytes = new DataView(await jpeg.slice(0, 1 << 16).arrayBuffer());
  for (let at = 2; at + 9 < bytes.byteLength; at += 2 + bytes.getUint16(at + 2)) {
    if (startsFrame(bytes.getUint8(at + 1))) {
      return { height: bytes.getUint16(at + 5), width: bytes.getUint16(at + 7) };
    }
  }
  throw new Error('Invalid JPEG image.');
}

/**
 * A PDF with one page for each JPEG, as large as the page and its margin (in millimetres) allow. The pictures go into
 * the file as they are: a section's report cards take no time and no second copy in memory.
 */
export async function pdfOf(
  sheets: readonly Blob[],
  format: PaperFormat | Size,
  { margin = 0 }: { margin?: number } = {},
): Promise<Blob> {
  const page = 'paper' in format ? paperSize(format) : format;
  const parts: BlobPart[] = [];
  const offsets: number[] = [];
  let length = 0;
  const add = (part: string | Blob) => {
    parts.push(part);
    length += typeof part === 'string' ? part.length : part.size;
  };
  const addObject = (dictionary: string, stream?: string | Blob) => {
    offsets.push(length);
    add(`${offsets.length} 0 obj\n${dictionary}\n`);
    if (stream !== undefined) {
      add('stream\n');
      add(stream);
      add('\nendstream\n');
    }
    add('endobj\n');
  };
  const points = (millimetres: number) => (millimetres * pointsPerMillimetre).toFixed(2);

  // The catalogue and the list of pages come first; then each page has three objects.
  const pageNumber = (index: number) => 3 + 3 * index;
  add('%PDF-1.4\n');
  addObject('<< /Type /Catalog /Pages 2 0 R >>');
  const pages = sheets.map((_, index) => `${pageNumber(index)} 0 R`).join(' ');
  addObject(`<< /Type /Pages /Count ${sheets.length} /Kids [${pages}] >>`);
  for (const [index, jpeg] of sheets.entries()) {
    const { width, height } = await pixelsOf(jpeg);
    const scale = Math.min((page.width - 2 * margin) / width, (page.height - 2 * margin) / height);
    const left = (page.width - width * scale) / 2;
    const bottom = page.height - margin - height * scale;
    const drawing = `${points(width * scale)} 0 0 ${points(height * scale)} ${points(left)} ${points(bottom)} cm /Sheet Do`;
    const own = pageNumber(index);
    addObject(
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${points(page.width)} ${points(page.height)}] ` +
        `/Contents ${own + 1} 0 R /Resources << /XObject << /Sheet ${own + 2} 0 R >> >> >>`,
    );
    addObject(`<< /Length ${drawing.length} >>`, drawing);
    addObject(
      `<< /Type /XObject /Subtype /Image /Width ${width} /Height ${height} /ColorSpace /DeviceRGB ` +
        `/BitsPerComponent 8 /Filter /DCTDecode /Length ${jpeg.size} >>`,
      jpeg,
    );
  }
  const table = length;
  const entries = offsets.map((offset) => `${String(offset).padStart(10, '0')} 00000 n \n`);
  add(`xref\n0 ${offsets.length + 1}\n0000000000 65535 f \n${entries.join('')}`);
  add(`trailer\n<< /Size ${offsets.length + 1} /Root 1 0 R >>\nstartxref\n${table}\n%%EOF\n`);
  return new Blob(parts, { type: 'application/pdf' });
}
