/*
 * Supplies the pieces of a learner workspace: tabs, an officers' chart and the control that hides
 * or shows the open view. The chosen tab selects one entry of the saved visibility, which decides
 * whether the caller gets the chart, leave to show its own list, or just the control.
 */
import { useState } from 'react';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { StatePanel } from '@/app/ui/StatePanel';
import { Tabs } from '@/app/ui/Tabs';
import { SectionChartPanel } from '../SectionChartPanel';
import { useSectionVisibility } from '../useSectionVisibility';

const views = [
  { key: 'organization', label: 'SSLG organization chart' },
  { key: 'directory', label: 'Student directory' },
] as const;

/** The officers' chart and the list; each can be hidden for good, so that it is no longer loaded. */
export function useLearnerViews() {
  const { access, nimbraContext } = useWorkspace();
  const isFamily = access.isStudent || access.isFamily;
  // Students and family accounts start on the chart, everyone else on the directory. Only the
  // first render reads this.
  const [view, setView] = useState<'organization' | 'directory'>(isFamily ? 'organization' : 'directory');
  const { ready, sections, error, saving, reload, setVisible } = useSectionVisibility('students');
  // Only an exact true counts, so a view without a saved entry is treated as hidden and its chart
  // is not mounted.
  const isShown = ready && sections[view] === true;
  const showsList = isShown && view === 'directory';

  const visibility = ready ? (
    <p data-print="hide">
      <strong>{views.find(({ key }) => key === view)?.label}</strong>{' '}
      {isShown
        ? 'This section is shown. Its records load while it is open.'
        : 'This section is hidden. Its records will load only when shown.'}{' '}
      <Button size="sm" disabled={saving !== ''} onClick={() => void setVisible(view, !isShown)}>
        {isShown ? 'Hide section' : 'Show section'}
      </Button>
    </p>
  ) : (
    <StatePanel
      type={error ? 'error' : 'loading'}
      compact
      title="Loading your saved section visibility"
      message={error}
      onRetry={error ? () => void reload() : undefined}
    />
  );

  // The visibility control lands in exactly one of the two slots: in below when the list is shown,
  // otherwise in instead.
  return {
    tabs: <Tabs label="Student workspace views" items={views} value={view} onChange={setView} />,
    showsList,
    instead: !showsList && (
      <>
        {visibility}
        {isShown && <SectionChartPanel type="sslg" schoolYearId={nimbraContext.school_year?.id} />}
      </>
    ),
    below: showsList && visibility,
  };
}
