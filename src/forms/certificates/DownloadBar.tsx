import { Download, FolderDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import type { CertificateSelection } from './useCertificateSelection';
import './DownloadBar.css';

type Props<Row> = {
  selection: CertificateSelection<Row>;
  /** How much is ticked, in words. */
  summary: string;
  /** What of the ticked rows can be downloaded, and what of all that are listed. */
  selected: readonly Row[];
  all: readonly Row[];
  /** Nothing can be ticked. */
  empty: boolean;
  disabled?: boolean;
  onDownload: (rows: readonly Row[]) => void;
  /** More that can be done with the ticked rows. */
  children?: ReactNode;
};

/** Ticks many certificates at once and downloads them. */
export function DownloadBar<Row>({
  selection,
  summary,
  selected,
  all,
  empty,
  disabled = false,
  onDownload,
  children,
}: Props<Row>) {
  return (
    <div className="certificate-download-bar">
      <Checkbox
        label="Select all matching"
        value={selection.all}
        disabled={disabled || empty}
        onChange={selection.toggleAll}
      />
      <output>{summary}</output>
      {children}
      <Button
        size="sm"
        icon={Download}
        title="Download selected"
        aria-label={`Download ${selected.length} selected certificates`}
        disabled={disabled || selected.length === 0}
        onClick={() => onDownload(selected)}
      >
        <span>Download selected</span>
      </Button>
      <Button
        size="sm"
        icon={FolderDown}
        title="Download all"
        aria-label={`Download all ${all.length} certificates`}
        disabled={disabled || all.length === 0}
        onClick={() => onDownload(all)}
      >
        <span>Download all</span>
      </Button>
    </div>
  );
}
