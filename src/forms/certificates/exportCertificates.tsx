/*
 * Turns certificate documents into one downloadable file. A kind, attendance or LAC, supplies what
 * differs: the paper component, the QR code, the paper sizes and the file names. The shared path
 * makes the code, draws the paper, photographs it onto a canvas and encodes a JPEG, one
 * certificate after another. The pictures then become a PDF, stay a single JPEG, or go into a ZIP
 * archive. Failures foreseen here are thrown as ShownError.
 */
import type { ReactNode } from 'react';
import { buildConfig } from '@/app/config/config';
import { exportInTurn } from '@/app/export/exportInTurn';
import { jpegOf } from '@/app/export/jpegOf';
import { type PaperFormat, paperSize } from '@/app/export/paperFormats';
import { pdfOf } from '@/app/export/pdfOf';
import { photograph } from '@/app/export/photograph';
import { qrDataUrl } from '@/app/export/qrDataUrl';
import { zipOf } from '@/app/export/zipOf';
import { ShownError } from '@/app/http/reply';
import { AttendanceCertificatePaper } from './AttendanceCertificatePaper';
import { certificateDesignBox, certificateDesigns, certificatePaperColor } from './certificateDesigns';
import {
  type AttendanceCertificateDocument,
  attendanceCertificateFileStem,
  type LacCertificateDocument,
  lacCertificateFileStem,
} from './certificateDocuments';
import { LacCertificatePaper } from './LacCertificatePaper';
import { stopIfCancelled } from './stopIfCancelled';

type CertificateFile = { blob: Blob; filename: string };

type Format = 'pdf' | 'jpeg';

export type CertificateExportOptions = {
  format?: Format;
  /** Called before each certificate with its number from 1. */
  progress?: (current: number, total: number) => void;
  /** Asked before each certificate and after the last: true ends the export. */
  cancelled?: () => boolean;
};

/** What tells one kind of certificate from another on its way into a file. */
type Kind<Document> = {
  /**
   * Receives the result of qr below, so the code has to be ready before the paper is drawn.
   */
  draw: (document: Document, qr: string) => ReactNode;
  qr: (document: Document) => Promise<string>;
  /** The paper that each format is made for, and how its files' names end. */
  formats: Record<Format, { paper: 'a1' | 'a2' | 'a3'; ending: string }>;
  /**
   * Has neither the paper's ending nor the extension; the export adds both.
   */
  fileStem: (document: Document) => string;
  /** The name of a file with several certificates. */
  batchName: (documents: readonly Document[]) => string;
};

const dpi = 300;

/**
 * Converts millimetres to pixels, 25.4 to the inch. The long side of A2 is 594 mm: 594 / 25.4 ×
 * 300 = 7015.7, rounded to 7016.
 */
const pixelsOf = (format: PaperFormat) => {
  const { width, height } = paperSize(format);
  const pixels = (millimetres: number) => Math.round((millimetres / 25.4) * dpi);
  return { width: pixels(width), height: pixels(height) };
};

async function render<Document>(
  kind: Kind<Document>,
  document: Document,
  format: Format,
  canvas: HTMLCanvasElement,
): Promise<Blob> {
  // This stands outside the try block, so a missing verification link keeps its own message
  // instead of the general one below.
  const paper = kind.draw(document, await kind.qr(document));
  const { width, height } = certificateDesignBox;
  // The paper is laid out in the design box, whatever the format; only this sheet size differs.
  // Thus an A3 and an A2 certificate share one layout.
  const sheet = pixelsOf({ paper: kind.formats[format].paper, landscape: true });
  try {
    await photograph(paper, { width, height, sheet, background: certificatePaperColor, canvas });
    // The encoding must be awaited inside the try block, or its failure would escape the catch.
    return await jpegOf(canvas, { dpi, quality: 0.96, keep: true });
  } catch {
    throw new ShownError('The certificate image could not be created. Please try again.');
  }
}

async function exportCertificates<Document>(
  kind: Kind<Document>,
  documents: readonly Document[],
  { format = 'pdf', progress, cancelled }: CertificateExportOptions,
): Promise<CertificateFile> {
  const onProgress = (current: number, total: number) => {
    // Cancelling is checked first, so a cancelled export does not report another step.
    stopIfCancelled(cancelled);
    progress?.(current, total);
  };
  // One canvas serves the whole batch, as a sheet of this size takes much memory: A1 has 9933 ×
  // 7016 pixels at four bytes each, about 279 MB. The certificates must therefore be drawn in
  // turn, each encoded before the next.
  const canvas = window.document.createElement('canvas');
  const draw = (document: Document) => render(kind, document, format, canvas);
  const images = await exportInTurn(documents, draw, { onProgress }).finally(() => {
    // A size of zero lets the browser release the pixels at once. It happens after a failure or a
    // cancelled export too.
    canvas.width = canvas.height = 0;
  });
  // The check in onProgress comes before each certificate, so this one catches a cancellation
  // during the last. It is not asked again while the PDF or the archive is put together.
  stopIfCancelled(cancelled);

  const [first] = documents;
  const [image] = images;
  // An empty list of LAC certificates ends here; for attendance it is refused earlier. The check
  // also assures the compiler that both values exist.
  if (!first || !image) throw new ShownError('There is no certificate to download.');
  const { paper, ending } = kind.formats[format];
  const name = documents.length === 1 ? kind.fileStem(first) : kind.batchName(documents);
  if (format === 'pdf') {
    return { blob: await pdfOf(images, { paper, landscape: true }), filename: `${name}${ending}.pdf` };
  }
  if (images.length === 1) return { blob: image, filename: `${name}${ending}.jpg` };
  // Pictures and documents are matched by position, so exportInTurn has to return them in the
  // order given.
  const files = documents.map((document, index) => ({
    name: `${kind.fileStem(document)}${ending}.jpg`,
    content: images[index] ?? image,
  }));
  return { blob: await zipOf(files), filename: `${name}${ending}.zip` };
}

/**
 * The light parts of the code take the paper's colour, so no white square stands out on the sheet.
 */
const qrOptions = { width: 400, margin: 4, light: certificatePaperColor };

/** The code of an attendance certificate as the address of a picture. */
export async function attendanceCertificateQr({
  issued,
  certificate,
}: AttendanceCertificateDocument): Promise<string> {
  // A document that is not issued gets a general address, so that it can still be drawn with a
  // code that vouches for nothing. An issued one must have its own link and is refused without it.
  const address = issued ? certificate?.verification_url : `${buildConfig.webOrigin}/certificates/attendance`;
  if (!address) {
    throw new ShownError(
      'This issued certificate has no verification link. Reload the register and try again.',
    );
  }
  return qrDataUrl(address, { ...qrOptions, dark: certificateDesigns.attendance.ink });
}

/** The code of a LAC certificate as the address of a picture. */
export async function lacCertificateQr({ teacher }: LacCertificateDocument): Promise<string> {
  const address = teacher.certificate?.verification_url;
  if (!address) {
    throw new ShownError('This certificate has no verification link. Reload the register and try again.');
  }
  return qrDataUrl(address, { ...qrOptions, dark: certificateDesigns.participation.ink });
}

const attendance: Kind<AttendanceCertificateDocument> = {
  draw: (document, qr) => <AttendanceCertificatePaper document={document} qr={qr} />,
  qr: attendanceCertificateQr,
  formats: { pdf: { paper: 'a3', ending: '-a3' }, jpeg: { paper: 'a2', ending: '-a2' } },
  fileStem: attendanceCertificateFileStem,
  // The term is taken from the first document, so a batch is expected to hold one term. Two
  // certificates of term 2 give "attendance-certificates-term-2-2".
  batchName: (documents) => `attendance-certificates-term-${documents[0]?.term}-${documents.length}`,
};

const lac: Kind<LacCertificateDocument> = {
  draw: (document, qr) => <LacCertificatePaper document={document} qr={qr} />,
  qr: lacCertificateQr,
  formats: { pdf: { paper: 'a1', ending: '-a1-landscape' }, jpeg: { paper: 'a1', ending: '-a1' } },
  fileStem: lacCertificateFileStem,
  batchName: (documents) => `lac-certificates-${documents.length}`,
};

/** Issued certificates as one file: a PDF, a picture, or an archive of pictures. Its failures are texts for the user. */
export async function exportAttendanceCertificates(
  documents: readonly AttendanceCertificateDocument[],
  options: CertificateExportOptions = {},
): Promise<CertificateFile> {
  // One document that is not issued refuses the whole batch before anything is drawn.
  if (documents.length === 0 || documents.some(({ issued }) => !issued)) {
    throw new ShownError('Issue the certificates before downloading them.');
  }
  return exportCertificates(attendance, documents, options);
}

export async function exportLacCertificates(
  documents: readonly LacCertificateDocument[],
  options: CertificateExportOptions = {},
): Promise<CertificateFile> {
  // A LAC document has no issued flag to check; one without a verification link fails when its
  // code is made.
  return exportCertificates(lac, documents, options);
}
