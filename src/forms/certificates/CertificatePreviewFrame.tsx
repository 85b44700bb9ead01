import { type ReactNode, useEffect, useRef } from 'react';
import { printAlone } from '@/app/export/printElement';
import { PaperPreview } from '@/papers/PaperPreview';
import { certificateDesignBox } from './certificateDesigns';
import './CertificatePreviewFrame.css';

type Props = {
  /** The certificate. */
  children: ReactNode;
  /** For a dialog that shows more than the certificate: it takes all the room that the screen has. */
  fitToModal?: boolean;
};

/** Shows a whole certificate at the size that the screen or the dialog allows; who prints the page gets it alone. */
export function CertificatePreviewFrame({ children, fitToModal = false }: Props) {
  const paper = useRef<HTMLDivElement>(null);
  useEffect(() => (paper.current ? printAlone(paper.current) : undefined), []);

  return (
    <PaperPreview
      paperWidth={certificateDesignBox.width}
      fitModal
      className={`certificate-preview ${fitToModal ? 'certificate-preview--roomy' : ''}`.trim()}
    >
      <div ref={paper}>{children}</div>
    </PaperPreview>
  );
}
