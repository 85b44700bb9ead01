/*
 * Shows the controls above a chart: zoom, full screen, the choices of the chart type and the two
 * downloads. It keeps no state of its own. Zoom and full screen are read from and changed through
 * the frame hook's result, and a download is only requested from the parent, which reports through
 * a prop which kind is under way.
 */
import { FileDown, ImageDown, Maximize, Minimize, StretchHorizontal, ZoomIn, ZoomOut } from 'lucide-react';
import type { ReactNode } from 'react';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { Toolbar } from '@/app/ui/Toolbar';
import type { ChartFile } from './exportOrganizationChart';
import type { useChartFrame } from './useChartFrame';

type Props = {
  view: ReturnType<typeof useChartFrame>;
  /**
   * The kind being made, or null when none is: with 'pdf' the PDF button shows as busy and the
   * JPEG button is disabled, so a second download can't be started from here meanwhile.
   */
  exporting: ChartFile | null;
  onExport: (kind: ChartFile) => void;
  /** What this type of chart lets the reader choose. */
  children: ReactNode;
};

/**
 * The const assertion keeps each kind a literal, which onExport requires; a plain string would not
 * type-check.
 */
const files = [
  { kind: 'jpeg', label: 'JPEG', icon: ImageDown },
  { kind: 'pdf', label: 'PDF', icon: FileDown },
] as const;

export function ChartToolbar({ view, exporting, onExport, children }: Props) {
  const { zoom, setZoom, fitSheet, isFullScreen, toggleFullScreen } = view;
  // Zoom is a fraction, but the slider and the label work in whole percent. Rounding also hides
  // floating-point remains: 0.8 - 0.1 gives 0.7000000000000001, shown as 70%. The slider divides
  // by 100 on the way back.
  const percent = Math.round(zoom * 100);
  return (
    <div className="chart-tools" data-print="hide">
      <div className="chart-tools__zoom">
        <IconButton icon={ZoomOut} label="Zoom out" onClick={() => setZoom(zoom - 0.1)} />
        <output>{percent}%</output>
        <input
          type="range"
          aria-label="Zoom"
          min={35}
          max={160}
          value={percent}
          onChange={({ target }) => setZoom(Number(target.value) / 100)}
        />
        <IconButton icon={ZoomIn} label="Zoom in" onClick={() => setZoom(zoom + 0.1)} />
        <Button variant="quiet" size="sm" icon={StretchHorizontal} onClick={() => fitSheet()}>
          Fit
        </Button>
        <Button
          variant="quiet"
          size="sm"
          icon={isFullScreen ? Minimize : Maximize}
          onClick={() => void toggleFullScreen()}
        >
          {isFullScreen ? 'Exit fullscreen' : 'Fullscreen'}
        </Button>
        <Badge>A1 landscape · 841 × 594 mm</Badge>
      </div>
      <Toolbar summary="View and download">
        {children}
        <div className="chart-tools__files">
          {files.map(({ kind, label, icon }) => (
            <Button
              key={kind}
              size="sm"
              icon={icon}
              title={`Download A1 ${label}`}
              aria-label={`Download A1 ${label}`}
              busy={exporting === kind}
              disabled={exporting !== null && exporting !== kind}
              onClick={() => onExport(kind)}
            >
              {label}
            </Button>
          ))}
        </div>
      </Toolbar>
    </div>
  );
}
