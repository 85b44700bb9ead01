/**
 * What a field for a number of so many digits takes from a text: the one that a pasted row holds, else all digits. Nothing is
 * cut off, or a digit typed twice would make another number of it.
 */
export function idNumberIn(text: string, length: number): string {
  const numbers = text.match(/\d+/g) ?? [];
  return numbers.find((number) => number.length === length) ?? numbers.join('');
}
