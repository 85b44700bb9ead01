import sansItalic from '@fontsource/arimo/files/arimo-latin-400-italic.woff2?inline';
import sans from '@fontsource/arimo/files/arimo-latin-400-normal.woff2?inline';
import sansBold from '@fontsource/arimo/files/arimo-latin-700-normal.woff2?inline';
import sansPeso from '@fontsource/arimo/files/arimo-latin-ext-400-normal.woff2?inline';
import sansBoldPeso from '@fontsource/arimo/files/arimo-latin-ext-700-normal.woff2?inline';
import serifItalic from '@fontsource/tinos/files/tinos-latin-400-italic.woff2?inline';
import serif from '@fontsource/tinos/files/tinos-latin-400-normal.woff2?inline';
import serifBold from '@fontsource/tinos/files/tinos-latin-700-normal.woff2?inline';

export type Face = 'normal' | 'italic' | 'bold';

/** As text, the faces reach print windows and pictures, which load no files. */
function describe(family: string, face: Face, file: string, range = '') {
  const style = face === 'italic' ? 'italic' : 'normal';
  const weight = face === 'bold' ? 700 : 400;
  return {
    family,
    face,
    /** As the fonts of a page are asked for. */
    font: `${style} ${weight} 1em "${family}"`,
    rule: `@font-face{font-family:"${family}";font-style:${style};font-weight:${weight};src:url(${file}) format("woff2")${range && `;unicode-range:${range}`}}`,
  };
}

/** The peso sign stands in a file of its own. */
const peso = 'U+20B1';

export const faces = [
  describe('Paper Sans', 'normal', sans),
  describe('Paper Sans', 'italic', sansItalic),
  describe('Paper Sans', 'bold', sansBold),
  describe('Paper Sans', 'normal', sansPeso, peso),
  describe('Paper Sans', 'bold', sansBoldPeso, peso),
  describe('Paper Serif', 'normal', serif),
  describe('Paper Serif', 'italic', serifItalic),
  describe('Paper Serif', 'bold', serifBold),
];
