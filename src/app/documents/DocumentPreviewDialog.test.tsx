/*
 * Renders the viewer in a browser against a test server, and checks what a reader gets for
 * different addresses and replies. The PDFs are made here from black sheets, so that a drawn page
 * can be told by its pixels. The bytes that the server answers decide between pages, a citation
 * and an error, and the requests it records show which route was asked for which document. A
 * rerender with another address starts the viewer anew.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { buildConfig } from '@/app/config/config';
import { pdfOf } from '@/app/export/pdfOf';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { DocumentPreviewDialog } from './DocumentPreviewDialog';

const order = `${buildConfig.officialSite}/order.pdf`;

/**
 * Makes a PDF of so many equal pages: a canvas fills with black unless told otherwise, and its
 * JPEG is used for each page.
 */
async function pdfWithPages(count: number): Promise<ArrayBuffer> {
  const canvas = document.createElement('canvas');
  canvas.width = 60;
  canvas.height = 80;
  canvas.getContext('2d')?.fillRect(0, 0, 60, 80);
  const sheet = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg'));
  const sheets = sheet ? new Array<Blob>(count).fill(sheet) : [];
  return (await pdfOf(sheets, { width: 60, height: 80 })).arrayBuffer();
}

const bytesOf = (text: string) => new TextEncoder().encode(text).buffer;
/** The library is large, and a busy machine takes its time to read it. */
const drawn = (name: string) => expect.element(page.getByRole('img', { name })).toBeVisible();
/**
 * Joins the route with the address of the document, which travels as a parameter, so that one
 * comparison covers both.
 */
const names = ({ url, params }: SentRequest) => `${url} ${params.url}`;

test('turns the pages by the keyboard, up to the last one', async () => {
  const pdf = await pdfWithPages(3);
  const server = startTestServer(() => ({ data: pdf }));
  await render(<DocumentPreviewDialog url={order} title="Order 8" sourceUrl={order} onClose={vi.fn()} />);
  await drawn('PDF page 1 of 3');
  expect(server.requests.map(names)).toEqual([`/tavrel/pdf-preview ${order}`]);

  const next = page.getByRole('button', { name: 'Next' });
  await expect.element(page.getByRole('button', { name: 'Previous' })).toHaveAttribute('aria-disabled');
  await next.click();
  await drawn('PDF page 2 of 3');
  // The click left the focus on the button, so Enter presses it again and leads from page 2 to 3.
  await userEvent.keyboard('{Enter}');
  await drawn('PDF page 3 of 3');
  await expect.element(next).toHaveAttribute('aria-disabled');
  await expect.element(next).toHaveFocus();

  // Black sheets: something was drawn, in the middle too.
  const canvas = page.getByRole('img').element() as HTMLCanvasElement;
  // One pixel from the centre, of which the red part is checked. JPEG may shift colours a little,
  // so anything under 20 of 255 passes for black.
  const middle = canvas.getContext('2d')?.getImageData(canvas.width / 2, canvas.height / 2, 1, 1).data;
  expect(middle?.[0]).toBeLessThan(20);
  await expect
    .element(page.getByRole('link', { name: 'Open official source' }))
    .toHaveAttribute('href', order);
});

test('cites a web page of a publisher without asking for it, and one that comes in place of a PDF', async () => {
  const server = startTestServer(() => ({ data: bytesOf('<!doctype html><p>Moved') }));
  const citation = page.getByText('Cited portion used by Nimbra');
  const web = await render(
    <DocumentPreviewDialog url="https://law.example/act" officialDocument title="Act" onClose={vi.fn()} />,
  );
  await expect.element(citation).toBeVisible();
  // An official address without a PDF ending becomes a citation at once; the one below ends in
  // .pdf, so it is asked for, and the web page that comes back is cited but not shown.
  expect(server.requests).toEqual([]);
  await web.rerender(
    <DocumentPreviewDialog
      url="https://law.example/act.pdf"
      officialDocument
      title="Act"
      onClose={vi.fn()}
    />,
  );
  await vi.waitFor(() =>
    expect(server.requests.map(names)).toEqual(['/legal-documents/preview https://law.example/act.pdf']),
  );
  await expect.element(citation).toBeVisible();
  await expect.element(page.getByText('Moved')).not.toBeInTheDocument();
});

test('says why there is no document, and tries again', async () => {
  // Without officialDocument, a web page in place of the PDF is an error and no citation.
  const server = startTestServer(() => ({ data: bytesOf('<html>Not found') }));
  await render(<DocumentPreviewDialog url={order} onClose={vi.fn()} />);
  await expect.element(page.getByText('The document source did not return a valid PDF.')).toBeVisible();
  // The answer is changed before the retry, so the second message shows that the document was
  // really asked for again.
  server.answer = () => ({ status: 500, data: {} });
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByText('The PDF preview could not be loaded.')).toBeVisible();
});

test('a damaged PDF can still be downloaded; an address of another kind opens nothing', async () => {
  // The bytes begin like a PDF, so they are accepted, but they can't be drawn. The download stays,
  // as it needs the bytes and not the pages.
  startTestServer(() => ({ data: bytesOf('%PDF-1.4 cut off') }));
  const viewer = await render(<DocumentPreviewDialog url={order} onClose={vi.fn()} />);
  await expect.element(page.getByRole('alert')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Download cached PDF' })).toBeVisible();

  // It ends in .pdf, so the ending alone would let it pass. It is given as the source too, to show
  // that no link is made of it.
  const script = 'javascript:alert(1)//a.pdf';
  await viewer.rerender(<DocumentPreviewDialog url={script} sourceUrl={script} onClose={vi.fn()} />);
  await expect.element(page.getByRole('alert')).toHaveTextContent('does not lead to a document');
  await expect.element(page.getByRole('link')).not.toBeInTheDocument();
});

test('the app’s printer gets a picture of each page', async () => {
  const pdf = await pdfWithPages(2);
  startTestServer(() => ({ data: pdf }));
  // Calls back at once, as a printer that has finished.
  const print = vi.fn((_page, _job, done) => done());
  window.nimbraShell = { exec: vi.fn(), plugins: { printer: { print } } };
  await render(<DocumentPreviewDialog url={order} title="Order 8" onClose={vi.fn()} />);
  await page.getByRole('button', { name: 'Print / save PDF' }).click();
  // The pages have to be turned into pictures first, so the printer is called some time after the
  // click.
  await vi.waitFor(() => expect(print).toHaveBeenCalledOnce());
  // The window outlives this test; a printer left on it would change how later ones print.
  window.nimbraShell = undefined;
  const [html, job] = print.mock.calls[0] ?? [];
  expect(job).toBe('Order 8');
  expect(html.match(/<img [^>]*src="data:image\/jpeg;base64,/g)).toHaveLength(2);
});
