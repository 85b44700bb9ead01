import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { extname, join, posix, resolve, sep } from 'node:path';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import type { Context } from 'hono';
import { accepts } from 'hono/accepts';

const compress = promisify(gzip);

const types: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.md': 'text/markdown; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json',
  '.woff2': 'font/woff2',
};

/** The built client. A path that is no file is one of its routes and gets the start page. */
export function serveClient(folder: string) {
  const root = resolve(folder);
  const compressed = new Map<string, Uint8Array<ArrayBuffer>>();

  /** Every device asks for the same scripts and styles, so each is compressed only once. */
  async function replyCompressed(content: Uint8Array<ArrayBuffer>, path: string): Promise<Response> {
    const kept = compressed.get(path) ?? new Uint8Array(await compress(content));
    compressed.set(path, kept);
    return reply(kept, path, { 'Content-Encoding': 'gzip', Vary: 'Accept-Encoding' });
  }

  return async (context: Context): Promise<Response> => {
    const { req } = context;
    if (req.method !== 'GET' && req.method !== 'HEAD') return text('Method not allowed.', 405);
    // Windows takes a backslash for a slash, and so do browsers in the address of a redirect.
    const path = posix.normalize(readable(new URL(req.url).pathname).replaceAll('\\', '/'));
    const file = join(root, path);
    const isFile = extname(path) !== '' && file.startsWith(root + sep);
    const found = isFile ? await contentOf(file) : null;
    if (found) {
      const isShared = /^\/assets\/.*\.(m?js|css)$/.test(path) && readsGzip(context);
      return isShared ? replyCompressed(found, path) : reply(found, path);
    }
    if (isFile) return text('This file does not exist.', 404);
    const page = file.startsWith(root + sep) && (await contentOf(join(file, 'index.html')));
    // People type the address of the download page as it is spoken.
    if (page) return path.endsWith('/') ? reply(page, '/index.html') : context.redirect(`${path}/`);
    const start = await contentOf(join(root, 'index.html'));
    return start
      ? reply(start, '/index.html')
      : text('The client is not built yet: run "npm run build".', 404);
  };
}

const readsGzip = (context: Context) =>
  accepts(context, { header: 'Accept-Encoding', supports: ['gzip'], default: '' }) === 'gzip';

function readable(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    return path;
  }
}

async function contentOf(file: string): Promise<Uint8Array<ArrayBuffer> | null> {
  try {
    return new Uint8Array(await readFile(file));
  } catch {
    return null;
  }
}

function reply(content: Uint8Array<ArrayBuffer>, path: string, headers = {}): Response {
  // The build puts a digest of the content into the name of every asset, so a name never changes its content.
  const caching = path.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache';
  const type = types[extname(path)] ?? 'application/octet-stream';
  // Without it, `etag()` would copy each file to read it.
  const ETag = `"${createHash('sha1').update(content).digest('base64url')}"`;
  return new Response(content, {
    headers: { 'Content-Type': type, 'Cache-Control': caching, ETag, ...headers },
  });
}

function text(message: string, status: number): Response {
  return new Response(message, { status, headers: { 'Content-Type': 'text/plain; charset=utf-8' } });
}
