import { assetUrl } from '@/app/config/addresses';

/** Some hosts say of a packed file that it is one: the browser has unpacked it then. */
async function unpacked(file: Blob): Promise<string> {
  const [first, second] = new Uint8Array(await file.slice(0, 2).arrayBuffer());
  if (first !== 0x1f || second !== 0x8b) return file.text();
  return new Response(file.stream().pipeThrough(new DecompressionStream('gzip'))).text();
}

/** The words that count (one a line), or their meanings (a JSON record by word). */
export async function readWordList(name: 'enable1.txt' | 'wordnet.json'): Promise<string> {
  const reply = await fetch(assetUrl(`scrabble/${name}.gz`));
  const text = reply.ok ? await unpacked(await reply.blob()) : '';
  // A host may answer any address with a page, whose words are none of the game's.
  if (!/^[a-z{]/.test(text)) throw new Error('The word list could not be read.');
  return text;
}
