import { useEffect, useState } from 'react';
import { listen } from '@/app/events';
import { type DocumentPreviewRequest, previewOfEvent, previewOfLink } from './documentPreview';

function previewOfClick({ target, defaultPrevented }: MouseEvent): DocumentPreviewRequest | null {
  // Its own component has dealt with it, as the viewer with the way to the document's source.
  if (defaultPrevented) return null;
  const link = target instanceof Element ? target.closest<HTMLAnchorElement>('a[href]') : null;
  if (!link) return null;
  const clicked = {
    href: link.getAttribute('href') ?? '',
    marks: link.dataset,
    label: link.getAttribute('aria-label'),
    caption: link.querySelector('span')?.firstChild?.textContent?.trim(),
  };
  return previewOfLink(clicked, window.location.href);
}

/** The document that a link anywhere on the page, or an event, asks to see. */
export function useDocumentPreview() {
  const [request, setRequest] = useState<DocumentPreviewRequest | null>(null);

  useEffect(() => {
    function onClick(event: MouseEvent) {
      const clicked = previewOfClick(event);
      if (!clicked) return;
      event.preventDefault();
      setRequest(clicked);
    }
    document.addEventListener('click', onClick);
    const stopListening = listen('nimbra:pdf-preview', (detail) => {
      const asked = previewOfEvent(detail);
      if (asked) setRequest(asked);
    });
    return () => {
      document.removeEventListener('click', onClick);
      stopListening();
    };
  }, []);

  return { request, close: () => setRequest(null) };
}
