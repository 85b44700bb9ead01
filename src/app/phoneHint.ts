/** What a field for a phone number says of a slip. It refuses nothing: numbers on record may be short, too. */
export function phoneHint(number: unknown): string | undefined {
  const text = String(number ?? '');
  if (text.includes('@')) return 'This is an e-mail address. Enter a phone number here.';
  const digits = text.replace(/\D/g, '');
  return digits.startsWith('09') && digits.length < 11
    ? 'A number that begins with 09 has 11 digits.'
    : undefined;
}
