import { useLocation } from 'react-router';
import { DocumentPreviewDialog } from '@/app/documents/DocumentPreviewDialog';
import { UpdateCenter } from '@/app/updates/UpdateCenter';
import { useDocumentPreview } from './useDocumentPreview';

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
