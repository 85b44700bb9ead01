/*
 * Loads the stored health settings for the current scope and shows them as figures, an editable
 * form and a reference card. Until there is data, a panel for loading or failure takes the whole
 * page. The reply goes to both the figures and the form; what the form saves comes back through
 * setData, so the figures follow without another load. A refresh rebuilds the form by its key,
 * unless the form has marked its work as unsaved.
 */
import { RefreshCw } from 'lucide-react';
import { useRef, useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { CountStrip } from '@/app/ui/CountStrip';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { WorkPage } from '@/app/ui/WorkPage';
import { getHealthSettings } from '../api';
import { useHealthScope } from '../useHealthScope';
import { ScreeningReference } from './ScreeningReference';
import { SettingsForm } from './SettingsForm';
import { summaryOf } from './settingsRules';
import './HealthSettingsPage.css';

/** What the clinic records of everyone, and in which words. */
export function HealthSettingsPage() {
  const scope = useHealthScope();
  const { data, error, loading, reload, setData } = useLoad(
    (signal) => getHealthSettings({ scope, signal }),
    [scope.school_id, scope.school_year_id],
    { fallback: 'Health settings could not be loaded.', keepAs: 'health settings' },
  );
  // Serves as the key of the form: a higher number makes React drop the form with its state and
  // start one from the loaded data.
  const [edition, setEdition] = useState(0);
  // A ref, because the form writes it while rendering and refresh must read its value after the
  // await, not the one at the click.
  const isUnsaved = useRef(false);

  async function refresh() {
    // The reload comes first, so that a rebuilt form starts from the new data.
    await reload();
    // What is being typed stays; the server notices if a colleague has changed the same.
    if (!isUnsaved.current) setEdition((was) => was + 1);
  }
  // An error takes the whole page only without data; otherwise it is a notice above the form.
  if (!data) {
    return (
      <StatePanel
        type={error ? 'error' : 'loading'}
        wholePage
        title={error ? undefined : 'Loading health settings'}
        message={error}
        onRetry={reload}
        retrying={loading}
      />
    );
  }
  return (
    <WorkPage
      eyebrow="Nurse / principal configuration"
      title="Health Settings"
      about="Choose clinical fields and maintain school-standardized screening remarks in a clear, auditable workspace."
      actions={
        <Button icon={RefreshCw} busy={loading} onClick={refresh}>
          Refresh
        </Button>
      }
      notices={error && <Notice tone="danger">{error}</Notice>}
      counts={<CountStrip label="Stored settings" counts={summaryOf(data)} />}
    >
      <SettingsForm key={edition} settings={data} isUnsaved={isUnsaved} onSaved={setData} />
      <ScreeningReference />
    </WorkPage>
  );
}
