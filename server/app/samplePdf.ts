/**
 * Writes a PDF as one string: catalog, page tree and font as objects 1 to 3, then two objects for
 * each page, and last the table of offsets, each taken just before its object is added.
 * Backslashes and parentheses of the text are escaped, as a bare parenthesis could end the string
 * that is drawn.
 */
const escaped = (text: string) => text.replace(/[\\()]/g, '\\$&');

/** A PDF of A4 pages with lines of plain text; the first line of a page is its title. */
export function textPdf(pages: readonly (readonly string[])[]): Uint8Array<ArrayBuffer> {
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, index) => `${4 + 2 * index} 0 R`).join(' ')}] >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
  ];
  for (const [title = '', ...lines] of pages) {
    const drawing = [
      `BT /F1 20 Tf 64 760 Td (${escaped(title)}) Tj /F1 12 Tf 20 TL T*`,
      ...lines.map((line) => `T* (${escaped(line)}) Tj`),
      'ET',
    ].join('\n');
    // The page becomes object length + 1 and its drawing length + 2: with three objects so far,
    // page 4 points to 5.
    objects.push(
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents ${objects.length + 2} 0 R ` +
        '/Resources << /Font << /F1 3 0 R >> >> >>',
      `<< /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`,
    );
  }
  let file = '%PDF-1.4\n';
  let table = '0000000000 65535 f \n';
  for (const [index, object] of objects.entries()) {
    table += `${String(file.length).padStart(10, '0')} 00000 n \n`;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
  }
  const size = objects.length + 1;
  const end = `xref\n0 ${size}\n${table}trailer\n<< /Size ${size} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`;
  return new TextEncoder().encode(file + end);
}
