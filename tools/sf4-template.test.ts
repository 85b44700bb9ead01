import { readFileSync } from 'node:fs';
import { strFromU8, unzipSync } from 'fflate';
import { expect, it } from 'vitest';
import { sf4Template } from './sf4-template.ts';

it('keeps the template of School Form 4 as its columns are described now', () => {
  const kept = readFileSync(new URL('../public/templates/sf4-template.xlsx', import.meta.url));
  expect(Buffer.from(sf4Template()).equals(kept), 'run npx tsx tools/sf4-template.ts').toBe(true);
});

it('names the sheet in quotes, as SF4 alone is a cell', () => {
  const workbook = unzipSync(sf4Template())['xl/workbook.xml'] ?? new Uint8Array();
  expect(strFromU8(workbook)).toContain(">'SF4'!$3:$7<");
});
