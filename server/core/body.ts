import { invalid, RequestError } from './errors.ts';
import { isRecord } from './fields.ts';

export const megabyte = 1024 * 1024;
const mostFields = 500;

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
  if (isTooDeep(text)) throw invalid({ body: ['The request body has too many levels.'] });
  const body = parsed(text);
  if (!isRecord(body)) throw invalid({ body: ['The request body must be a JSON record.'] });
  if (Object.keys(body).length > mostFields) throw invalid({ body: ['The request has too many fields.'] });
  return body;
}

function parsed(json: string): unknown {
  try {
    return JSON.parse(json);
  } catch {
    return undefined;
  }
}

const deepest = 50;

/** Half a million levels fit into a megabyte, and reading them takes half a second in which nobody else is answered. */
function isTooDeep(json: string): boolean {
  let depth = 0;
  let isText = false;
  for (let at = 0; at < json.length; at++) {
    const sign = json[at];
    if (sign === '"') isText = !isText;
    else if (isText) at += sign === '\\' ? 1 : 0;
    else if (sign === '[' || sign === '{') depth += 1;
    else if (sign === ']' || sign === '}') depth -= 1;
    if (depth > deepest) return true;
  }
  return false;
}

/** The fields and files of a form. */
export async function readForm(request: Request, most: number): Promise<Record<string, unknown>> {
  const type = request.headers.get('Content-Type') ?? '';
  const [, boundary] = /;\s*boundary="?([^\s";,\\]+)/i.exec(type) ?? [];
  const bytes = await readBytes(request, most);
  if (!boundary) throw invalid({ body: ['The request body must be a form.'] });
  if (hasTooManyParts(bytes, boundary)) throw invalid({ body: ['The form has too many fields.'] });
  // A header may name several boundaries: the parser gets the one that was counted.
  const sent = new Response(bytes, {
    headers: { 'Content-Type': `multipart/form-data; boundary="${boundary}"` },
  });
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

/** Tens of thousands of fields fit into a few megabytes, and take as long to read as too many levels. */
function hasTooManyParts(bytes: Uint8Array, boundary: string): boolean {
  const body = Buffer.from(bytes.buffer);
  let parts = 0;
  for (let at = 0; at >= 0 && parts <= mostFields; parts++) at = body.indexOf(boundary, at + 1);
  return parts > mostFields;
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
