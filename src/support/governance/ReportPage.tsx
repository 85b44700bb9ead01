import { RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { replyStatus } from '@/app/http/send';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { StatePanel } from '@/app/ui/StatePanel';
import { WorkPage } from '@/app/ui/WorkPage';
import './ReportPage.css';

export type Scope = { school_id?: number; school_year_id?: number };

type Props<Report> = {
  eyebrow: string;
  title: string;
  about?: string;
  /** A few words of the report itself, beside the title. */
  description?: (report: Report) => ReactNode;
  /** What is being loaded. */
  loading: string;
  load: (scope: Scope, signal: AbortSignal) => Promise<Report>;
  /** What the button says that reads the report anew. */
  refresh?: string;
  actions?: (report: Report) => ReactNode;
  /** `outdated` while the report is that of the last visit. */
  children: (report: Report, reload: () => Promise<void>, outdated: boolean) => ReactNode;
};

/** The frame of the governance pages: one report of the chosen school and year, read anew after each decision. */
export function ReportPage<Report>({
  eyebrow,
  title,
  about,
  description,
  loading: loadingTitle,
  load,
  refresh,
  actions,
  children,
}: Props<Report>) {
  const { nimbraContext: context } = useWorkspace();
  const scope = { school_id: context.school?.id, school_year_id: context.school_year?.id };
  const { data, error, failure, loading, outdated, reload } = useLoad(
    (signal) => load(scope, signal),
    [scope.school_id, scope.school_year_id],
    { keepAs: title },
  );
  if (replyStatus(failure) === 403) {
    return <StatePanel type="forbidden" wholePage title={`${title} is restricted`} message={error} />;
  }
  return (
    <WorkPage
      className="report-page"
      eyebrow={eyebrow}
      title={title}
      about={about}
      description={data !== null && !error && description?.(data)}
      actions={
        <>
          {refresh && (
            <Button icon={RefreshCw} disabled={loading} onClick={() => void reload()}>
              {refresh}
            </Button>
          )}
          {data !== null && !error && actions?.(data)}
        </>
      }
    >
      {error ? (
        <StatePanel type="error" message={error} onRetry={() => void reload()} />
      ) : (
        data === null && <StatePanel title={loadingTitle} />
      )}
      {data !== null && (
        // A dialog that is open over the report outlives a failed reload, with what was typed into it.
        <div className="work-page" hidden={error !== ''}>
          {children(data, reload, outdated)}
        </div>
      )}
    </WorkPage>
  );
}
