/*
 * Loads the health data of the current scope and shows it as a personal page or as the workspace
 * of the staff, by the permissions in the reply. The same workspace object feeds the dialogs,
 * which are rendered beside either page, and one printing operation serves both. Until the first
 * reply is here, a panel stands in for everything.
 */
import { useEffect } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { StatePanel } from '@/app/ui/StatePanel';
import { MonthlyReminder } from '../personal/MonthlyReminder';
import { PersonalHealthPage } from '../personal/PersonalHealthPage';
import { printHealthReport } from '../report/printHealthReport';
import { useHealthScope } from '../useHealthScope';
import { newMeasurement } from './measuring';
import { StaffWorkspace } from './StaffWorkspace';
import { useHealthDialogs } from './useHealthDialogs';
import { useHealthWorkspace } from './useHealthWorkspace';

type Props = { statistics?: boolean };

/** The health records of everyone for whom the viewer answers; learners see a page about themselves. */
export function HealthWorkspacePage({ statistics = false }: Props) {
  const scope = useHealthScope();
  const workspace = useHealthWorkspace(scope);
  const { dialogs, ...open } = useHealthDialogs(workspace);
  const printing = useOperation();
  const { data, asked, isCurrent, loading, error, reload } = workspace;

  // A link names a learner, who is known once the list is here.
  useEffect(() => {
    // Without a dependency list this runs after each render, until the reply for the present
    // filters is here. The link is forgotten before a dialog opens; otherwise a later render would
    // open it again. The id in the address is text, so the number 32 is compared as '32'.
    const { student, action } = workspace.link;
    const learner =
      student && isCurrent && (data?.student_options ?? []).find(({ id }) => String(id) === student);
    if (!learner) return;
    workspace.forgetLink();
    if (action !== 'add') open.view(learner);
    else if (data?.permissions.can_edit_scoped) open.measure(newMeasurement(learner));
  });

  // Only a failure before the first reply ends here. Once there is data, both pages are given the
  // error and show it themselves.
  if (!data) {
    return (
      <StatePanel
        wholePage
        type={error ? 'error' : 'loading'}
        title={error ? undefined : 'Loading authorized health records'}
        message={error}
        onRetry={reload}
        retrying={loading}
      />
    );
  }

  // The report goes by the filters of the list, in which the search text has settled, and not by
  // what is still being typed.
  const print = () =>
    void printing.run(
      'print',
      () => printHealthReport({ filters: asked, scope, statistics }),
      'The report could not be prepared.',
    );
  // A personal view can come without personal data. Then no month can be added and there is no
  // reminder.
  const { personal, permissions } = data;
  return (
    <>
      {permissions.personal_view ? (
        <>
          <PersonalHealthPage
            data={data}
            statistics={statistics}
            error={printing.outcome?.text ?? error}
            onPrint={print}
            onAdd={() => open.measure(null)}
            onAddMonth={({ record, default_date }) =>
              personal &&
              open.measure(record ?? { ...newMeasurement(personal.student), measurement_date: default_date })
            }
            onOpenHistory={open.view}
          />
          {personal && <MonthlyReminder prompt={personal.monthly_prompt} onAdd={() => open.measure(null)} />}
        </>
      ) : (
        <StaffWorkspace
          statistics={statistics}
          data={data}
          workspace={workspace}
          open={open}
          printing={printing}
          onPrint={print}
        />
      )}
      {dialogs}
    </>
  );
}
