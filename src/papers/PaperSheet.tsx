import type { CSSProperties, ReactNode } from 'react';
import { type PaperFormat, paperSize } from '@/app/export/paperFormats';
import { useTypeface } from '@/app/export/useTypeface';
import './paper.css';
import './PaperSheet.css';

type Props = PaperFormat & {
  /** In pixels: all sizes on the sheet refer to it. */
  width: number;
  /** The blank edge of the printed page in millimetres; 0 for papers that bring their own. */
  margin?: number;
  className?: string;
  /** In the print window, what a sheet to which the paper runs on says of it: what it is, of whom and when. */
  runningHead?: string;
  children: ReactNode;
};

const pixelsPerMillimetre = 96 / 25.4;

/**
 * A sheet of an official paper, shown in a `PaperPreview`, printed with `printElement` and drawn with `photograph`. A
 * list that doesn't fit runs on to further pages, each under the table's `thead`.
 */
export function PaperSheet({
  paper,
  landscape = false,
  width,
  margin = 5,
  className = '',
  runningHead,
  children,
}: Props) {
  useTypeface();
  const page = paperSize({ paper, landscape });
  const inside = { width: page.width - 2 * margin, height: page.height - 2 * margin };
  const pageName = `${paper}-${landscape ? 'landscape' : 'portrait'}-${String(margin).replace('.', '_')}`;
  const size: CSSProperties & Record<`--${string}`, string | number> = {
    page: pageName,
    '--sheet-width': `${width}px`,
    '--sheet-height': `${(width * inside.height) / inside.width}px`,
    '--sheet-edge': margin > 0 ? '8px' : '0px',
    '--print-zoom': (inside.width * pixelsPerMillimetre) / width,
  };

  return (
    <section className={`paper paper-sheet ${className}`.trim()} style={size} data-running-head={runningHead}>
      <style href={pageName} precedence="page">
        {`@page ${pageName} {
          size: ${page.width}mm ${page.height}mm !important;
          margin: ${margin}mm !important;
          @top-left { content: none !important; }
          @top-right { content: none !important; }
        }`}
      </style>
      {children}
    </section>
  );
}
