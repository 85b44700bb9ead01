import { invalid, RequestError } from './errors.ts';
import { isRecord } from './fields.ts';

export const megabyte = 1024 * 1024;

/** A file as it arrives; what it calls itself is not trusted. */
export class SentFile {
  constructor(
    readonly name: string,
    readonly bytes: Uint8Array<ArrayBuffer>,
  ) {}
}

/** A JSON record. */
export async function readRecord(request: Request): Promise<Record<string, unknown>> {
  const text = new TextDecoder().decode(await readBytes(request, megabyte));
  if (!text) return {};
  try {
    const body: unknown = JSON.parse(text);
    if (isRecord(body)) return body;
  } catch {
    // Answered below, like every body that isn't a record.
  }
  throw invalid({ body: ['The request body must be a JSON record.'] });
}

/** The fields and files of a form. */
export async function readForm(request: Request, most: number): Promise<Record<string, unknown>> {
  const headers = { 'Content-Type': request.headers.get('Content-Type') ?? '' };
  const sent = new Response(await readBytes(request, most), { headers });
  try {
    const fields: Record<string, unknown> = {};
    for (const [name, value] of await sent.formData()) {
      fields[name] = typeof value === 'string' ? value : new SentFile(value.name, await bytesOf(value));
    }
    return fields;
  } catch {
    throw invalid({ body: ['The request body must be a form.'] });
  }
}

const bytesOf = async (blob: Blob) => new Uint8Array(await blob.arrayBuffer());

/** Reads no more than the limit, whatever length the request names. */
async function readBytes(request: Request, most: number): Promise<Uint8Array<ArrayBuffer>> {
  const tooLarge = () =>
    new RequestError(413, `This is larger than the ${Math.floor(most / megabyte)} MB that can be sent here.`);
  if (Number(request.headers.get('Content-Length')) > most) throw tooLarge();
  const reader = request.body?.getReader();
  const chunks: Uint8Array[] = [];
  let size = 0;
  while (reader) {
    const { done, value } = await reader.read().catch(() => {
      throw new RequestError(422, 'The request broke off on its way.');
    });
    if (done) break;
    size += value.length;
    if (size > most) {
      void reader.cancel();
      throw tooLarge();
    }
    chunks.push(value);
  }
  return new Uint8Array(Buffer.concat(chunks));
}
