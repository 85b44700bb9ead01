/*
 * Reads the text of a PDF without a PDF library. The file is cut into numbered objects, the fonts'
 * character maps are unpacked into tables, and the glyphs of each page are then looked up in the
 * table of the font that their text block names. It relies on deflated streams and glyphs written
 * as four hex digits.
 */
import { inflateSync } from 'node:zlib';

/**
 * Four digits make one UTF-16 unit, so "00480069" gives "Hi".
 */
const hexText = (hex: string) =>
  (hex.match(/.{4}/g) ?? []).map((unit) => String.fromCharCode(Number.parseInt(unit, 16))).join('');

/** Which character each glyph of a font stands for. */
function charactersOf(map: string): Map<number, string> {
  const characters = new Map<number, string>();
  for (const [, block = ''] of map.matchAll(/beginbfchar(.*?)endbfchar/gs)) {
    for (const [, glyph = '', text = ''] of block.matchAll(/<(\w+)> <(\w+)>/g)) {
      characters.set(Number.parseInt(glyph, 16), hexText(text));
    }
  }
  for (const [, block = ''] of map.matchAll(/beginbfrange(.*?)endbfrange/gs)) {
    for (const [, first = '', last = '', text = ''] of block.matchAll(/<(\w+)> <(\w+)> <(\w+)>/g)) {
      const start = Number.parseInt(first, 16);
      // A range gives only its first character and counts on from there: 3 to 5 starting at 0041
      // become A, B and C.
      for (let glyph = start; glyph <= Number.parseInt(last, 16); glyph++) {
        characters.set(glyph, String.fromCharCode(Number.parseInt(text, 16) + glyph - start));
      }
    }
  }
  return characters;
}

/** The words on each page of a PDF that Chromium has printed, in the order in which they were drawn. */
export function textOfPdf(pdf: Buffer): string[] {
  const objects = new Map<string, string>();
  // Latin-1 keeps one character for each byte, so packed streams come through the text unharmed
  // and can be turned back into bytes.
  for (const [, id = '', body = ''] of pdf.toString('latin1').matchAll(/(\d+) 0 obj\s(.*?)endobj/gs)) {
    objects.set(id, body);
  }
  const streamOf = (id = '') => {
    const [, data = ''] = /stream\r?\n(.*)\r?\nendstream/s.exec(objects.get(id) ?? '') ?? [];
    return inflateSync(Buffer.from(data, 'latin1')).toString('latin1');
  };
  const fonts = new Map<string, Map<number, string>>();
  for (const [id, body] of objects) {
    const map = /\/ToUnicode (\d+) 0 R/.exec(body)?.[1];
    if (map) fonts.set(id, charactersOf(streamOf(map)));
  }

  // The space after the name keeps out the "/Pages" objects, which only group pages.
  const pages = [...objects.values()].filter((body) => /\/Type \/Page\s/.test(body));
  return pages.map((page) => {
    const names = new Map([...page.matchAll(/\/(F\d+) (\d+) 0 R/g)].map(([, name, id = '']) => [name, id]));
    const lines = [...streamOf(/\/Contents (\d+) 0 R/.exec(page)?.[1]).matchAll(/BT(.*?)ET/gs)];
    return lines
      .map(([, line = '']) => {
        const font = fonts.get(names.get(/\/(F\d+) /.exec(line)?.[1]) ?? '');
        const glyphs = [...line.matchAll(/<(\w+)>/g)].flatMap(([, hex = '']) => hex.match(/.{4}/g) ?? []);
        return glyphs.map((glyph) => font?.get(Number.parseInt(glyph, 16)) ?? '').join('');
      })
      .join(' ')
      .replace(/\s+/g, ' ');
  });
}
