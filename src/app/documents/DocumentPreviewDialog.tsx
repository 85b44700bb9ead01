import { ExternalLink } from 'lucide-react';
import { openExternal } from '@/app/config/addresses';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { type DocumentPreviewRequest, opensInBrowser } from './documentPreview';

type Props = Partial<DocumentPreviewRequest> & { onClose: () => void };

/** Says which document a link names and opens it outside the page. */
export function DocumentPreviewDialog({
  url = '',
  title = 'Document preview',
  badge,
  description,
  onClose,
}: Props) {
  const canOpen = opensInBrowser(url, window.location.href);
  const open = (
    <Button variant="primary" icon={ExternalLink} onClick={() => openExternal(url)}>
      Open document
    </Button>
  );
  return (
    <ModalDialog
      open={Boolean(url)}
      onClose={onClose}
      size="sm"
      eyebrow="Document viewer"
      title={title}
      footer={canOpen && open}
    >
      {badge && (
        <p>
          <Badge>{badge}</Badge>
        </p>
      )}
      {description && <p>{description}</p>}
      <p>
        {canOpen
          ? 'The document opens in a new window, so this page stays as it is.'
          : 'This link does not lead to a document that can be opened here.'}
      </p>
    </ModalDialog>
  );
}
