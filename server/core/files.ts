import { imageSize } from '../../src/app/ui/imageSize.ts';
import { Reply } from './api.ts';
import { SentFile } from './body.ts';
import type { Database } from './database.ts';
import { notFound } from './errors.ts';
import type { Check } from './fields.ts';

type Kind = {
  label: string;
  type: string;
  has(bytes: Buffer): boolean;
  /** How the file's name must end, where other kinds begin with the same bytes. */
  ending?: RegExp;
};
export type CheckedFile = { name: string; type: string; bytes: Uint8Array<ArrayBuffer> };

const startsWith = (text: string, at = 0) => {
  const start = Buffer.from(text, 'latin1');
  return (bytes: Buffer) => bytes.subarray(at, at + start.length).equals(start);
};
const isZip = startsWith('PK\x03\x04');
const office = (label: string, type: string, folder: string): Kind => ({
  label,
  type: `application/vnd.openxmlformats-officedocument.${type}`,
  has: (bytes) => isZip(bytes) && bytes.includes('[Content_Types].xml') && bytes.includes(folder),
});

export const images: Kind[] = [
  { label: 'JPEG', type: 'image/jpeg', has: startsWith('\xff\xd8\xff') },
  { label: 'PNG', type: 'image/png', has: startsWith('\x89PNG\r\n\x1a\n') },
  {
    label: 'WebP',
    type: 'image/webp',
    has: (bytes) => startsWith('RIFF')(bytes) && startsWith('WEBP', 8)(bytes),
  },
];
export const documents: Kind[] = [
  { label: 'PDF', type: 'application/pdf', has: startsWith('%PDF-') },
  office('Word', 'wordprocessingml.document', 'word/'),
  office('Excel', 'spreadsheetml.sheet', 'xl/'),
  office('PowerPoint', 'presentationml.presentation', 'ppt/'),
];

/** An .xls workbook, in the container that the former office programs shared with others, such as installers. */
export const oldWorkbook: Kind = {
  label: 'Excel',
  type: 'application/vnd.ms-excel',
  has: startsWith('\xd0\xcf\x11\xe0\xa1\xb1\x1a\xe1'),
  ending: /\.xls$/i,
};
/** Any .doc, .xls or .ppt: which of them, only the name tells. */
export const oldOffice: Kind = {
  ...oldWorkbook,
  label: 'Office',
  type: 'application/octet-stream',
  ending: /\.(doc|xls|ppt)$/i,
};

/** A file of one of these kinds, as its own bytes tell, and its name where they don't. */
export const file =
  (kinds: Kind[]): Check<CheckedFile> =>
  (value) => {
    if (!(value instanceof SentFile) || !value.bytes.length) return { problem: 'is required' };
    const bytes = Buffer.from(value.bytes.buffer);
    const kind = kinds.find(({ has, ending }) => has(bytes) && (ending?.test(value.name) ?? true));
    const names = [...new Set(kinds.map(({ label }) => label))].join(', ');
    return kind
      ? { value: { name: value.name, type: kind.type, bytes: value.bytes } }
      : { problem: `must be a file of the type ${names}` };
  };

/** A picture that no browser chokes on: a list shows many at a time, each decoded in its full size. */
export const picture =
  (mostMegapixels: number): Check<CheckedFile> =>
  (value) => {
    const found = file(images)(value);
    if ('problem' in found) return found;
    const size = imageSize(found.value.bytes);
    if (!size) return { problem: 'cannot be read as a picture' };
    return size.width * size.height > mostMegapixels * 1_000_000
      ? { problem: `must have at most ${mostMegapixels} megapixels` }
      : found;
  };

export function keepFile(db: Database, { name, type, bytes }: CheckedFile, now: Date): number {
  return db.run('INSERT INTO files (name, media_type, bytes, created_at) VALUES (?, ?, ?, ?)', [
    [...name].slice(-200).join(''),
    type,
    bytes,
    now.toISOString(),
  ]).id;
}

/** The file as a download: opened by its address it must not run as a page of ours. */
export function fileReply(db: Database, id: number): Reply {
  const found = db.get<{ name: string; media_type: string; bytes: Uint8Array<ArrayBuffer> }>(
    'SELECT name, media_type, bytes FROM files WHERE id = ?',
    [id],
  );
  if (!found) throw notFound('This file was not found.');
  const name = encodeURIComponent(found.name).replace(
    /['()*]/g,
    (sign) => `%${sign.charCodeAt(0).toString(16)}`,
  );
  return new Reply(found.bytes, 200, {
    'Content-Type': found.media_type,
    'Content-Disposition': `attachment; filename*=UTF-8''${name}`,
  });
}
