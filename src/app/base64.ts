/**
 * Converts between bytes and base64 through a string with one character per byte, built in slices
 * because spreading too many arguments into one call throws a RangeError.
 */
export function bytesToBase64(bytes: Uint8Array): string {
  const slice = 32_768;
  let binary = '';
  for (let start = 0; start < bytes.length; start += slice) {
    binary += String.fromCharCode(...bytes.subarray(start, start + slice));
  }
  return btoa(binary);
}

export const base64ToBytes = (text: string): Uint8Array<ArrayBuffer> =>
  Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
