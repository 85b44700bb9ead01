import { cpSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import subsetFont from 'subset-font';

/** Cuts the pieces of the board games out of a font of signs, which is a hundred times as large. */

const file = (path: string) => fileURLToPath(new URL(path, import.meta.url));
const source = file('../node_modules/@fontsource/noto-sans-symbols-2');
const target = file('../public/fonts');

const pieces = '♔♕♖♗♘♙♚♛♜♝♞♟●';
const font = readFileSync(`${source}/files/noto-sans-symbols-2-symbols-400-normal.woff2`);

mkdirSync(target, { recursive: true });
writeFileSync(`${target}/board-pieces.woff2`, await subsetFont(font, pieces, { targetFormat: 'woff2' }));
cpSync(`${source}/LICENSE`, `${target}/licence.txt`);
