import { useLocation } from 'react-router';
import { DocumentPreviewDialog } from '@/app/documents/DocumentPreviewDialog';
import { useDocumentPreview } from '@/app/documents/useDocumentPreview';
import { UpdateCenter } from '@/app/updates/UpdateCenter';

/** What may lie over any page, the public ones included. */
export function Overlays() {
  const { pathname } = useLocation();
  const preview = useDocumentPreview();
  return (
    <>
      <UpdateCenter suppressInstallOffer={pathname === '/login'} />
      <DocumentPreviewDialog {...preview.request} onClose={preview.close} />
    </>
  );
}
