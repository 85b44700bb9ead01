/*
 * Lays the update notices and the document preview over whatever page is open. The preview's code
 * is fetched at the first request, and its empty fallback leaves the page beneath undisturbed
 * meanwhile. On the sign-in page, the offer to install is held back.
 */
import { Suspense } from 'react';
import { useLocation } from 'react-router';
import { useDocumentPreview } from '@/app/documents/useDocumentPreview';
import { UpdateCenter } from '@/app/updates/UpdateCenter';
import { lazyScreen } from './lazyScreen';

const DocumentPreviewDialog = lazyScreen(() =>
  import('@/app/documents/DocumentPreviewDialog').then((file) => file.DocumentPreviewDialog),
);

/** What may lie over any page, the public ones included. */
export function Overlays() {
  const { pathname } = useLocation();
  const preview = useDocumentPreview();
  return (
    <>
      <UpdateCenter suppressInstallOffer={pathname === '/login'} />
      {preview.request && (
        <Suspense fallback={null}>
          <DocumentPreviewDialog {...preview.request} onClose={preview.close} />
        </Suspense>
      )}
    </>
  );
}
