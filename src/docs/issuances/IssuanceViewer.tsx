/*
 * Opens the PDF of one issuance in the shared preview dialog, translating the record into the
 * texts and the address that the dialog takes.
 */
import { DocumentPreviewDialog } from '@/app/documents/DocumentPreviewDialog';
import { issuancePdf } from './api';
import { formatPublishedAt, kindOfIssuance } from './issuances';
import type { Issuance } from './records';

type Props = { issuance: Issuance; onClose: () => void };

export function IssuanceViewer({ issuance, onClose }: Props) {
  // The dialog's optional texts are passed as undefined where the record has null.
  const { id, title, description, source, source_url, issued_at, cached } = issuance;
  // Also stands in as the 'Source' entry when the record's `source` is empty.
  const kind = kindOfIssuance(issuance);
  return (
    <DocumentPreviewDialog
      url={issuancePdf(id)}
      title={title}
      description={description ?? undefined}
      sourceUrl={source_url ?? undefined}
      badge={kind}
      metadata={[
        { label: 'Issued', value: formatPublishedAt(issued_at) },
        { label: 'Source', value: source || kind },
        { label: 'PDF status', value: cached ? 'Cached and searchable' : 'Will cache on this first view' },
        { label: 'Record', value: `Issuance #${id}` },
      ]}
      onClose={onClose}
    />
  );
}
