import arimo from '@fontsource/arimo/files/arimo-latin-400-normal.woff2?url';
import arimoBold from '@fontsource/arimo/files/arimo-latin-700-normal.woff2?url';
import arimoExt from '@fontsource/arimo/files/arimo-latin-ext-400-normal.woff2?url';
import arimoBoldExt from '@fontsource/arimo/files/arimo-latin-ext-700-normal.woff2?url';
import tinos from '@fontsource/tinos/files/tinos-latin-400-normal.woff2?url';
import tinosBold from '@fontsource/tinos/files/tinos-latin-700-normal.woff2?url';
import tinosExt from '@fontsource/tinos/files/tinos-latin-ext-400-normal.woff2?url';
import tinosBoldExt from '@fontsource/tinos/files/tinos-latin-ext-700-normal.woff2?url';

const basicLatin = 'U+0000-00FF, U+2000-206F, U+20AC, U+2122, U+2212';
/**
 * Leaves out U+20AC, the euro sign, which the basic files cover. The peso sign U+20B1 falls in
 * here, while ñ (U+00F1) is basic. A browser fetches a file only when the text uses a character of
 * its range.
 */
const furtherLatin = 'U+0100-02AF, U+1E00-1EFF, U+20A0-20AB, U+20AD-20C0';

/**
 * Each weight needs a row for both ranges; otherwise its characters from the absent range fall
 * back to another font.
 */
const faces: [family: string, weight: number, file: string, range: string][] = [
  ['Arimo', 400, arimo, basicLatin],
  ['Arimo', 400, arimoExt, furtherLatin],
  ['Arimo', 700, arimoBold, basicLatin],
  ['Arimo', 700, arimoBoldExt, furtherLatin],
  ['Tinos', 400, tinos, basicLatin],
  ['Tinos', 400, tinosExt, furtherLatin],
  ['Tinos', 700, tinosBold, basicLatin],
  ['Tinos', 700, tinosBoldExt, furtherLatin],
];

/** The papers' own typefaces, as wide as the usual office faces: a record looks the same on every machine. */
export const paperFontFaces = () =>
  faces
    .map(
      ([family, weight, file, range]) =>
        `@font-face { font-family: ${family}; font-weight: ${weight}; src: url("${new URL(file, document.baseURI)}") format("woff2"); unicode-range: ${range}; }`,
    )
    .join('\n');
