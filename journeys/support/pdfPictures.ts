/** The JPEGs of a PDF whose pages are pictures, in the order of the pages. */
export function picturesOfPdf(pdf: Buffer): Buffer[] {
  const pictures: Buffer[] = [];
  const text = pdf.toString('latin1');
  for (const { index, 0: head, 1: length } of text.matchAll(
    /<<[^>]*\/DCTDecode[^>]*\/Length (\d+)[^>]*>>\s*stream\r?\n/g,
  )) {
    const start = index + head.length;
    pictures.push(pdf.subarray(start, start + Number(length)));
  }
  return pictures;
}
