import {
  GlobalWorkerOptions,
  getDocument,
  type PDFDocumentLoadingTask,
} from 'pdfjs-dist/legacy/build/pdf.mjs';
import workerAddress from 'pdfjs-dist/legacy/build/pdf.worker.mjs?worker&url';
import dingbats from 'pdfjs-dist/standard_fonts/FoxitDingbats.pfb?url';
import symbols from 'pdfjs-dist/standard_fonts/FoxitSymbol.pfb?url';
import photoDecoder from 'pdfjs-dist/wasm/openjpeg_nowasm_fallback.js?url';

// All of this loads when the first document opens. Cheap phones need the library's form for older browsers.

GlobalWorkerOptions.workerSrc = workerAddress;

/** The signs that documents use and no device has. */
const fonts: Record<string, string> = { 'FoxitDingbats.pfb': dingbats, 'FoxitSymbol.pfb': symbols };

class FontFiles {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const address = fonts[filename];
    const reply = address ? await fetch(address) : null;
    if (!reply?.ok) throw new Error(`${filename} is not here.`);
    return new Uint8Array(await reply.arrayBuffer());
  }
}

/** The library takes the bytes that it gets, so it gets a copy. */
export function openPdf(bytes: ArrayBuffer): PDFDocumentLoadingTask {
  return getDocument({
    data: bytes.slice(0),
    BinaryDataFactory: FontFiles,
    // The page's policy allows neither compiled code nor code from texts. Scans open without them.
    useWasm: false,
    isEvalSupported: false,
    wasmUrl: new URL('.', new URL(photoDecoder, window.location.href)).href,
  });
}
