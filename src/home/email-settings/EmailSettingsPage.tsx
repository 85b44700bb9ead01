/*
 * Loads the stored mail settings and hands them to the forms for editing. Until there are
 * settings, a panel stands in the forms' place: with an error if loading failed, otherwise as
 * loading. What the forms pass to onSaved goes straight into the loaded data by setData, so a save
 * needs no second load.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { StatePanel } from '@/app/ui/StatePanel';
import { UnsavedParts } from '@/app/ui/unsavedParts';
import { useUnsavedParts } from '@/app/ui/useUnsavedWork';
import { WorkPage } from '@/app/ui/WorkPage';
import { loadSmtpSettings } from './api';
import { EmailSettingsForms } from './EmailSettingsForms';

/** The mail server by which the school's e-mails leave. */
export function EmailSettingsPage() {
  const [visit, setVisit] = useState(0);
  const { data, error, loading, reload, setData } = useLoad(loadSmtpSettings, [visit], {
    fallback: 'SMTP settings could not be loaded.',
  });
  const { mayLeave, leaveQuestion, holdPart } = useUnsavedParts();

  // A raised visit number changes the dependency of useLoad, which loads the settings again.
  // mayLeave is awaited first, because new settings would replace those that the forms are working
  // on; a false answer leaves all as it is.
  async function refresh() {
    if (await mayLeave()) setVisit(visit + 1);
  }
  return (
    <WorkPage
      eyebrow="Administration"
      title="Tavrel email settings"
      about="Configure the secured SMTP sender shared with NIMBRA and preview the site-branded email template."
      actions={
        <Button icon={RefreshCw} disabled={loading} onClick={refresh}>
          Refresh
        </Button>
      }
    >
      {data ? (
        <UnsavedParts value={holdPart}>
          <EmailSettingsForms settings={data} onSaved={setData} />
        </UnsavedParts>
      ) : (
        <StatePanel
          type={error ? 'error' : 'loading'}
          title={error ? undefined : 'Loading email settings'}
          message={error}
          onRetry={reload}
          retrying={loading}
        />
      )}
      {leaveQuestion}
    </WorkPage>
  );
}
