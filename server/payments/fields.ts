import { mostMegapixels } from '../../src/app/ui/imageSize.ts';
import { centavosOf } from '../../src/payments/money.ts';
import { type Check, oneOf } from '../core/fields.ts';
import { picture } from '../core/files.ts';

/** Pesos as a number or a text with at most two decimals; the value is centavos. */
export const amount: Check<number> = (value) => {
  const text = String(value ?? '').trim();
  if (!text) return { problem: 'is required' };
  if (!/^\d{1,9}(\.\d{1,2}0*)?$/.test(text)) return { problem: 'must be an amount in pesos and centavos' };
  const centavos = centavosOf(text);
  return centavos > 0 ? { value: centavos } : { problem: 'must be greater than zero' };
};

export const method = oneOf('cash', 'gcash', 'maya', 'bank_transfer', 'other');
export const decision = oneOf('approve', 'reject');
/** As a phone takes it, so that its small print can be read. */
export const receiptPhoto = picture(mostMegapixels);

/** `lines[0][amount]`, `lines[1][amount]` and so on of a form, as records. */
export function formLines(body: Record<string, unknown>): Record<string, unknown>[] {
  const lines: Record<string, unknown>[] = [];
  for (const [name, value] of Object.entries(body)) {
    const [, index, field] = /^lines\[(\d{1,2})\]\[(\w+)\]$/.exec(name) ?? [];
    if (index === undefined || !field || field === '__proto__') continue;
    const line = lines[Number(index)] ?? {};
    line[field] = value;
    lines[Number(index)] = line;
  }
  return [...lines].map((line) => line ?? {});
}
