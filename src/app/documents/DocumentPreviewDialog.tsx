/*
 * Loads the document at an address and shows it in a dialog, with the facts its caller gives and
 * the actions in the footer. The loaded reply decides the rest: bytes go to the page renderer, the
 * download and the printer, while a null in their place brings up the citation. Loading and its
 * errors are shown inside the dialog, where a failed load can be tried again. Printing keeps its
 * own state in the footer, so a failure there leaves the pages in view.
 */
import { Download, ExternalLink, Printer, ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { openExternal } from '@/app/config/addresses';
import { downloadFile } from '@/app/export/download';
import { describeRequestError } from '@/app/http/reply';
import { useLoad } from '@/app/http/useLoad';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { FactList } from '@/app/ui/FactList';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { loadDocument } from './api';
import { type DocumentPreviewRequest, opensFromLink } from './documentPreview';
import { PdfPageRenderer } from './PdfPageRenderer';
import { printPdf } from './printPdf';
import './DocumentPreviewDialog.css';

/**
 * Everything about the document may be missing; without an address nothing is shown, so a caller
 * can leave the dialog in place.
 */
type Props = Partial<DocumentPreviewRequest> & { onClose: () => void };

/** Shows a document without leaving the page: a PDF page by page, a publisher's web page as a citation. */
export function DocumentPreviewDialog({ url, ...document }: Props) {
  // The address is the key: another document starts with fresh state, and no page number, zoom or
  // message of the former one stays behind.
  return url ? <OpenDocument key={url} url={url} {...document} /> : null;
}

function OpenDocument({
  url,
  title,
  sourceUrl,
  badge,
  description,
  metadata = [],
  officialDocument = false,
  onClose,
}: Props & { url: string }) {
  // Goes to the loader as the text for a failure that has no better message of its own.
  const fallback = officialDocument
    ? 'The official document could not be loaded.'
    : 'The PDF preview could not be loaded.';
  // The address and the kind of document both go into the request, so a change of either has to
  // load again.
  const { data, loading, error, reload } = useLoad(
    (signal) => loadDocument(url, officialDocument, signal),
    [url, officialDocument],
    { fallback },
  );
  // Strictly null: while nothing has loaded this is undefined, and a looser check would show the
  // citation before the reply is in.
  const isCitation = data?.pdf === null;
  // A source that may not be opened from this page becomes empty text, which drops its link, and
  // the whole footer if there is no PDF either.
  const source = sourceUrl && opensFromLink(sourceUrl, window.location.href) ? sourceUrl : '';
  return (
    <ModalDialog
      open
      onClose={onClose}
      size="xl"
      className="document-viewer"
      eyebrow="Document viewer"
      title={title || 'Document preview'}
      footer={(source || data?.pdf) && <Actions source={source} pdf={data?.pdf ?? null} title={title} />}
    >
      {(badge || metadata.length > 0 || (description && !isCitation)) && (
        <div className="document-viewer__facts">
          {badge && <Badge>{badge}</Badge>}
          {description && !isCitation && <p>{description}</p>}
          {metadata.length > 0 && <FactList facts={metadata.map(({ label, value }) => [label, value])} />}
        </div>
      )}
      {loading && !data && <StatePanel compact title="Loading official document" />}
      {error && <StatePanel type="error" compact message={error} onRetry={reload} />}
      {data?.pdf && <PdfPageRenderer bytes={data.pdf} />}
      {isCitation && <Citation title={title} description={description} />}
    </ModalDialog>
  );
}

/**
 * Shows the description as the cited text, or a general sentence without one. The facts above
 * leave the description out in this case, or it would appear twice.
 */
function Citation({ title, description }: Pick<Props, 'title' | 'description'>) {
  return (
    <Card eyebrow="Cited portion used by Nimbra" title={title} aside={<ShieldCheck size={22} aria-hidden />}>
      <p>
        {description ||
          'The relevant provision is identified above. Nimbra does not reproduce publisher-controlled web text inside the application.'}
      </p>
      <p>
        <small>
          This source is an official web document, not a PDF. Read the current controlling text at the
          publisher’s website.
        </small>
      </p>
    </Card>
  );
}

/**
 * The link needs a source and the two buttons need bytes, so a citation can have the link alone,
 * and a PDF without a source just the buttons.
 */
function Actions({ source, pdf, title }: { source: string; pdf: ArrayBuffer | null; title?: string }) {
  const [problem, setProblem] = useState('');
  const [printing, setPrinting] = useState(false);

  function print(bytes: ArrayBuffer) {
    // Clears the message of an earlier try, so that it doesn't stand beside a print that is under
    // way.
    setProblem('');
    setPrinting(true);
    // The button is busy until the print has either ended or failed; a failure is caught first and
    // told above the actions.
    printPdf(asPdf(bytes), title)
      .catch((failure) => setProblem(describeRequestError(failure, 'The document could not be printed.')))
      .finally(() => setPrinting(false));
  }

  return (
    <>
      {problem && <Notice tone="warning">{problem}</Notice>}
      {source && (
        <a
          className="button button--secondary"
          href={source}
          target="_blank"
          rel="noreferrer"
          onClick={(event) => {
            // Left to the page, a link to a PDF would open this viewer again.
            event.preventDefault();
            openExternal(source);
          }}
        >
          <ExternalLink size={17} aria-hidden />
          Open official source
        </a>
      )}
      {pdf && (
        <>
          <Button
            icon={Download}
            aria-label="Download cached PDF"
            onClick={() => downloadFile(asPdf(pdf), `${title || 'document'}.pdf`)}
          >
            <span>Download cached PDF</span>
          </Button>
          <Button icon={Printer} aria-label="Print / save PDF" busy={printing} onClick={() => print(pdf)}>
            <span>Print / save PDF</span>
          </Button>
        </>
      )}
    </>
  );
}

/**
 * Gives the bare bytes the type of a PDF, for the download as for the printer.
 */
const asPdf = (bytes: ArrayBuffer) => new Blob([bytes], { type: 'application/pdf' });
