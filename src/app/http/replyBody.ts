/**
 * Reads what came back from the school server. A hotspot's sign-in page, a host's notice during a release or an empty
 * answer says nothing about the session or the write: it throws, as a broken connection does.
 */
const foreign = () => new Error('This reply is not the school server’s.');

type Body = { data?: unknown; message?: unknown; errors?: unknown; id?: unknown };

/** The school server explains what it refuses, and answers a write with a record. What is read may also come bare. */
function isOwnReply(body: unknown, { refused, writes }: { refused: boolean; writes: boolean }): boolean {
  if (!body || typeof body !== 'object') return false;
  const { data, message, errors, id } = body as Body;
  if (refused) return typeof message === 'string' || Boolean(errors && typeof errors === 'object');
  return !writes || data !== undefined || typeof message === 'string' || Boolean(id);
}

export type ResponseType = 'json' | 'blob' | 'arraybuffer' | 'raw';

async function readFile(reply: Response, type: Exclude<ResponseType, 'json'>): Promise<Blob | ArrayBuffer> {
  if (type !== 'raw' && /html|json/.test(reply.headers.get('content-type') ?? '')) throw foreign();
  const file = await (type === 'blob' ? reply.blob() : reply.arrayBuffer());
  if ((file instanceof ArrayBuffer ? file.byteLength : file.size) === 0) throw foreign();
  return file;
}

export async function readBody(reply: Response, type: ResponseType, writes: boolean): Promise<unknown> {
  if (reply.ok && type !== 'json') return readFile(reply, type);
  if (!reply.headers.get('content-type')?.startsWith('application/json')) throw foreign();
  const body: unknown = await reply.json();
  if (!isOwnReply(body, { refused: !reply.ok, writes })) throw foreign();
  return body;
}
