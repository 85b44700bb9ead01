import { Bell, BellOff, RefreshCw } from 'lucide-react';
import { buildConfig } from '@/app/config/config';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { disablePush, enablePush, getPushStatus } from '@/app/push/push';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { WorkPage } from '@/app/ui/WorkPage';

/** Whether notices of new releases reach this device. */
export function UpdateAlertsPage() {
  const { data, loading, error, reload, setData } = useLoad(getPushStatus, []);
  const { busy, outcome, run } = useOperation();
  const { supported = true, enabled = false } = data ?? {};
  const switchLabel = enabled ? 'Disable alerts' : 'Enable alerts';
  const busyLabel = enabled ? 'Disabling…' : 'Enabling…';
  return (
    <WorkPage
      eyebrow="Release delivery"
      title="Update alerts"
      about="Receive verified Nimbra School Records web and signed APK release notices on this device."
      actions={
        <Button icon={RefreshCw} disabled={loading || busy !== null} onClick={reload}>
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
        {(outcome?.failed || error) && <Notice tone="danger">{outcome?.text || error}</Notice>}
        <div>
          <Button
            icon={enabled ? BellOff : Bell}
            variant={enabled ? 'secondary' : 'primary'}
            disabled={!supported || loading || busy !== null}
            onClick={() =>
              run('switch', async () => {
                setData(await (enabled ? disablePush() : enablePush()));
              })
            }
          >
            {busy ? busyLabel : switchLabel}
          </Button>
        </div>
      </Card>
      <Notice title="Safe update delivery">
        The application accepts only the official {URL.parse(buildConfig.webOrigin)?.host} APK path, the
        established package ID and signing certificate, and a valid SHA-256 checksum. Android always leaves
        installation under your control.
      </Notice>
    </WorkPage>
  );
}
