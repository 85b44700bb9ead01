/*
 * Shows whether release alerts are on for this device, and lets the user switch them or load the
 * state again. `usePush` holds the state and does the work; the page only turns its flags into
 * texts and disabled buttons, and hands clicks back to it.
 */
import { Bell, BellOff, RefreshCw } from 'lucide-react';
import { parseUrl } from '@/app/config/addresses';
import { buildConfig } from '@/app/config/config';
import { usePush } from '@/app/push/usePush';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { WorkPage } from '@/app/ui/WorkPage';

/** Whether notices of new releases reach this device. */
export function UpdateAlertsPage() {
  // `failure` goes before `error`, so at most one of them is shown. Without support the switch
  // stays disabled, while Refresh still works.
  const { supported, enabled, loading, switching, error, failure, reload, toggle } = usePush();
  const switchLabel = enabled ? 'Disable alerts' : 'Enable alerts';
  // This text fits only while `enabled` keeps its old value during the switch: going from on to
  // off must read "Disabling…" until `switching` ends.
  const busyLabel = enabled ? 'Disabling…' : 'Enabling…';
  return (
    <WorkPage
      eyebrow="Release delivery"
      title="Update alerts"
      about="Receive verified Nimbra School Records web and signed APK release notices on this device."
      actions={
        <Button icon={RefreshCw} disabled={loading || switching} onClick={reload}>
          Refresh
        </Button>
      }
    >
      <Card title={enabled ? 'Update alerts are enabled' : 'Update alerts are off'}>
        <p>
          {supported
            ? 'Alerts announce releases published by the protected Tavrel release manifest.'
            : 'This browser or WebView does not provide notification services.'}
        </p>
        {(failure || error) && <Notice tone="danger">{failure || error}</Notice>}
        <div>
          <Button
            icon={enabled ? BellOff : Bell}
            variant={enabled ? 'secondary' : 'primary'}
            disabled={!supported || loading || switching}
            onClick={toggle}
          >
            {switching ? busyLabel : switchLabel}
          </Button>
        </div>
      </Card>
      <Notice title="Safe update delivery">
        The application accepts only the official {parseUrl(buildConfig.webOrigin)?.host} APK path, the
        established package ID and signing certificate, and a valid SHA-256 checksum. Android always leaves
        installation under your control.
      </Notice>
    </WorkPage>
  );
}
