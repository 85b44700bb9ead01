/*
 * Chooses what stands in place of the directory list: the faculty association panel for teachers,
 * or the section chart for other kinds. The chart waits for the saved visibility and is mounted
 * only while it is shown, which is how hiding it stops its loading. ViewVisibility changes that
 * setting.
 */
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { StatePanel } from '@/app/ui/StatePanel';
import { FacultyAssociationPanel } from '../FacultyAssociationPanel';
import type { DirectoryType } from '../records';
import { SectionChartPanel } from '../SectionChartPanel';
import type { DirectoryView } from './useDirectoryView';

/** The organization chart beside a list of people, or the word that this view is hidden. */
export function OrganizationView({ type, view }: { type: DirectoryType; view: DirectoryView }) {
  const { nimbraContext } = useWorkspace();
  const { visibility, isVisible } = view;
  const schoolYearId = nimbraContext.school_year?.id;

  // Returns before the visibility is looked at, so teachers get their panel without waiting for
  // it.
  if (type === 'teachers') return <FacultyAssociationPanel schoolYearId={schoolYearId} />;
  // Not ready covers both waiting and failure; the error tells them apart, and only a failure
  // offers a retry.
  if (!visibility.ready) {
    return (
      <StatePanel
        type={visibility.error ? 'error' : 'loading'}
        compact
        title="Loading your saved section visibility"
        message={visibility.error}
        onRetry={visibility.error ? () => void visibility.reload() : undefined}
      />
    );
  }
  return (
    <>
      <ViewVisibility view={view} />
      {isVisible && view.view === 'organization' && (
        <SectionChartPanel type="sslg" schoolYearId={schoolYearId} />
      )}
    </>
  );
}

/** Hides what someone doesn't need, so that it is no longer loaded. */
export function ViewVisibility({ view: { view, title, visibility, isVisible } }: { view: DirectoryView }) {
  return (
    <p data-print="hide">
      <strong>{title}</strong>{' '}
      {isVisible
        ? 'This section is shown. Its records load while it is open.'
        : 'This section is hidden. Its records will load only when shown.'}{' '}
      <Button
        size="sm"
        disabled={visibility.saving !== ''}
        onClick={() => void visibility.setVisible(view, !isVisible)}
      >
        {isVisible ? 'Hide section' : 'Show section'}
      </Button>
    </p>
  );
}
