import { FileText } from 'lucide-react';
import { Notice } from '@/app/ui/Notice';
import type { LegalReference } from './chartRecords';

/** An order that an organization follows; its document opens in the viewer, not in place of the page. */
export function LegalReferenceNote({ title, note, url }: LegalReference) {
  return (
    <div data-print="hide">
      <Notice title={title}>
        {note}{' '}
        {url && (
          <a href={url} target="_blank" rel="noreferrer" data-pdf-preview="true" data-pdf-title={title}>
            <FileText size={15} aria-hidden /> Open official reference
          </a>
        )}
      </Notice>
    </div>
  );
}
