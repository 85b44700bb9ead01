/** A text of a reply as one line without control characters; null when nothing is left. */
export function cleanText(value: unknown, most = 180): string | null {
  if (typeof value !== 'string') return null;
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what must not reach the screen
  const text = value.replace(/[\u0000-\u001f\u007f\s]+/g, ' ').trim();
  return text.slice(0, most) || null;
}
