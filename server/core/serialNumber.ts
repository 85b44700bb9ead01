import { randomInt } from 'node:crypto';

// Without letters and digits that look alike.
const signs = '23456789ABCDEFGHJKLMNPQRSTUVWXYZ';

/** A number that nobody can guess: whoever knows it has seen the certificate or the receipt. */
export function newSerialNumber(
  prefix: 'ATT' | 'HON' | 'LAC' | 'PAY' | 'CLM' | 'REM' | 'ORC',
  date: string,
): string {
  const code = Array.from({ length: 8 }, () => signs[randomInt(signs.length)]).join('');
  return `${prefix}-${date.slice(0, 4)}-${code}`;
}
