import type { ReactNode } from 'react';
import { StatePanel } from '@/app/ui/StatePanel';
import type { Sf2Page } from './useSf2Report';

type Props = {
  page: Sf2Page;
  /** Leads on from a report that can't be read. */
  children?: ReactNode;
};

/** Stands where the report will be, or says why there is none. */
export function ReportPanel({ page: { options, choice, report, refresh }, children }: Props) {
  const error = options.error || report.error;
  if (error) {
    return (
      <StatePanel type="error" message={error} onRetry={refresh}>
        {children}
      </StatePanel>
    );
  }
  if (choice && !choice.section) {
    return <StatePanel type="empty" message="There is no section whose SF2 you may open." />;
  }
  return <StatePanel title="Preparing official SF2" />;
}
