import { base64ToBytes, bytesToBase64 } from '@/app/base64';
import { getAuthToken } from '@/app/http/apiClient';
import { once } from '@/app/once';

/** Made when it is first needed, and then at hand: a key press waits for nothing that can be done before. */
export type TextKey = () => Promise<CryptoKey>;

/**
 * By this key of the signed-in account a browser locks what is half written. The server has it, and the browser only as
 * long as the session lasts: whoever comes next can't read the texts. The Android app has an encrypted store and no key.
 */
let held: { token: string; key: TextKey } | null = null;

export function holdTextKey(key: string | null, token = getAuthToken()): void {
  held = token && key ? { token, key: once(() => cipherKey(key)) } : null;
}

export const heldTextKey = (): TextKey | null => (held && held.token === getAuthToken() ? held.key : null);

async function cipherKey(key: string): Promise<CryptoKey> {
  const bytes = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(key));
  return crypto.subtle.importKey('raw', bytes, 'AES-GCM', false, ['encrypt', 'decrypt']);
}

const ivLength = 12;

export async function lockText(text: string, key: TextKey): Promise<string> {
  const iv = crypto.getRandomValues(new Uint8Array(ivLength));
  const bytes = new TextEncoder().encode(text);
  const locked = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await key(), bytes);
  return bytesToBase64(new Uint8Array([...iv, ...new Uint8Array(locked)]));
}

/** Null for a text of another key. */
export async function unlockText(locked: string, key: TextKey): Promise<string | null> {
  try {
    const bytes = base64ToBytes(locked);
    const [iv, rest] = [bytes.slice(0, ivLength), bytes.slice(ivLength)];
    const text = await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, await key(), rest);
    return new TextDecoder().decode(text);
  } catch {
    return null;
  }
}
