import { assetUrl } from '@/app/config/addresses';

/** The words that count (one a line), or their meanings (a JSON record by word). */
export async function readWordList(name: 'enable1.txt' | 'wordnet.json'): Promise<string> {
  const reply = await fetch(assetUrl(`scrabble/${name}.gz`));
  if (!reply.ok || !reply.body) throw new Error('The word list could not be read.');
  return new Response(reply.body.pipeThrough(new DecompressionStream('gzip'))).text();
}
