import { gunzipSync } from 'fflate';
import { assetUrl } from '@/app/config/addresses';

/** Some hosts say of a packed file that it is one: the browser has unpacked it then. Older phones can't do it themselves. */
function unpacked(file: Uint8Array): string {
  const isPacked = file[0] === 0x1f && file[1] === 0x8b;
  return new TextDecoder().decode(isPacked ? gunzipSync(file) : file);
}

/** The words that count (one a line), or their meanings (a JSON record by word). */
export async function readWordList(name: 'enable1.txt' | 'wordnet.json'): Promise<string> {
  const reply = await fetch(assetUrl(`scrabble/${name}.gz`));
  const text = reply.ok ? unpacked(new Uint8Array(await reply.arrayBuffer())) : '';
  // A host may answer any address with a page, whose words are none of the game's.
  if (!/^[a-z{]/.test(text)) throw new Error('The word list could not be read.');
  return text;
}
