/*
 * Splits the ticked certificates by what can be done with them and offers the matching bulk
 * actions. Downloading and approving don't start here: they fill the page's list or approval,
 * which opens a dialog.
 */
import { ShieldX } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { DownloadBar } from '../DownloadBar';
import type { LacCertificates } from './useLacCertificates';

/** What can be done with many certificates at once. */
export function LacDownloadBar({ page, canOverride }: { page: LacCertificates; canOverride: boolean }) {
  const { selection, shown, ready, setApproval } = page;
  const selected = selection.rows;
  // Ready and pending divide the selection between them, while approved may overlap with either.
  // With three ticked and one downloadable, the summary reads "3 selected · 1 ready" and two are
  // pending.
  const selectedReady = selected.filter((item) => item.can_download);
  const pending = selected.filter((item) => !item.can_download);
  const approved = selected.filter((item) => item.eligibility_overridden);
  // The no-break spaces keep each number on one line with its word. Each approval button passes on
  // only the items it can change, so ticking ready ones as well does no harm.
  return (
    <DownloadBar
      selection={selection}
      summary={`${selected.length}\u00a0selected · ${selectedReady.length}\u00a0ready`}
      selected={selectedReady}
      all={ready}
      empty={shown.length === 0}
      disabled={page.operation.busy !== null}
      onDownload={page.list}
    >
      {canOverride && (
        <>
          <Button
            size="sm"
            title="Admin approve pending certificates"
            disabled={pending.length === 0}
            onClick={() => setApproval({ enabled: true, items: pending })}
          >
            Admin approve
          </Button>
          <IconButton
            icon={ShieldX}
            label="Remove admin approval"
            disabled={approved.length === 0}
            onClick={() => setApproval({ enabled: false, items: approved })}
          />
        </>
      )}
    </DownloadBar>
  );
}
