import { Maximize, Minimize, StretchHorizontal, ZoomIn, ZoomOut } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { usePaperScale } from './usePaperScale';
import './PaperPreview.css';

type Props = {
  /** The sheets, drawn at the paper width. */
  children: ReactNode;
  className?: string;
  /** In pixels. */
  paperWidth?: number;
  /** Enlarges a paper that is narrower than the page. */
  fitWidth?: boolean;
  /** Shows the whole paper at once in the dialog around it. */
  fitModal?: boolean;
  zoomable?: boolean;
  /** How much a zoomable paper is enlarged at first. */
  startZoom?: number;
};

/** Scales official sheets to the screen; on paper they keep their own size. */
export function PaperPreview({
  children,
  className = '',
  paperWidth = 1120,
  fitWidth = false,
  fitModal = false,
  zoomable = false,
  startZoom = 1,
}: Props) {
  const [zoom, setZoom] = useState(startZoom);
  const { frame, paper, scale, height, fullScreen, toggleFullScreen } = usePaperScale({
    paperWidth,
    fitWidth,
    fitModal,
    zoom: zoomable ? zoom : null,
  });

  return (
    <div
      ref={frame}
      className={`paper-preview ${zoomable ? 'paper-preview--zoomable' : ''} ${className}`.trim()}
    >
      {zoomable && (
        <div
          className="paper-preview__tools"
          role="toolbar"
          aria-label="Document zoom controls"
          data-print="hide"
        >
          <IconButton
            icon={ZoomOut}
            label="Zoom out"
            disabled={zoom <= 0.5}
            onClick={() => setZoom(Math.max(0.5, zoom - 0.25))}
          />
          <output aria-live="polite">{Math.round(scale * 100)}%</output>
          <IconButton
            icon={ZoomIn}
            label="Zoom in"
            disabled={zoom >= 2.5}
            onClick={() => setZoom(Math.min(2.5, zoom + 0.25))}
          />
          <Button variant="quiet" icon={StretchHorizontal} title="Fit document" onClick={() => setZoom(1)}>
            <span>Fit</span>
          </Button>
          <Button
            variant="quiet"
            icon={fullScreen ? Minimize : Maximize}
            title={fullScreen ? 'Exit full screen' : 'Open full screen'}
            onClick={() => void toggleFullScreen()}
          >
            <span>{fullScreen ? 'Exit' : 'Full screen'}</span>
          </Button>
        </div>
      )}
      {/* A paper has nothing to press: the keyboard scrolls it from here. */}
      <div className="paper-preview__scroll" {...(zoomable && { tabIndex: 0 })}>
        <div className="paper-preview__stage" style={{ width: paperWidth * scale, height }}>
          <div
            ref={paper}
            className="paper-preview__paper"
            style={{ width: paperWidth, transform: `scale(${scale})` }}
          >
            {children}
          </div>
        </div>
      </div>
    </div>
  );
}
