/*
 * Packs files one after another into a single zip blob without compressing them again, reading
 * each in pieces of 1 MiB and pausing between pieces when work takes long.
 */
import { pauseWhenLong } from './exportInTurn';

type NamedFile = { name: string; content: Blob };

const chunkSize = 1 << 20;

/** One archive of files that are compressed already, such as pictures. */
export async function zipOf(files: readonly NamedFile[]): Promise<Blob> {
  const { Zip, ZipPassThrough } = await import('fflate');
  const parts: Uint8Array<ArrayBuffer>[] = [];
  let failure: Error | null = null;
  const archive = new Zip((error, part) => {
    failure ??= error;
    if (part) parts.push(new Uint8Array(part));
  });
  const rest = pauseWhenLong();
  for (const { name, content } of files) {
    const entry = new ZipPassThrough(name);
    archive.add(entry);
    for (let at = 0; at < content.size; at += chunkSize) {
      entry.push(new Uint8Array(await content.slice(at, at + chunkSize).arrayBuffer()));
      await rest();
    }
    // The empty last piece closes the entry, so a file of 0 bytes, which skips the loop, is ended
    // too.
    entry.push(new Uint8Array(), true);
  }
  archive.end();
  if (failure) throw failure;
  return new Blob(parts, { type: 'application/zip' });
}
