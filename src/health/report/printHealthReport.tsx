/*
 * Loads the learners for the given filters and hands them as a finished paper to printPaper, which
 * shows the waiting text meanwhile.
 */
import type { RequestScope } from '@/app/http/apiClient';
import { printPaper } from '@/papers/printPaper';
import { supportPaper } from '@/papers/SupportReport';
import { exportHealthWorkspace } from '../api';
import type { HealthFilters } from '../records';
import { HealthReport } from './HealthReport';

type Options = { filters: HealthFilters; scope: RequestScope; statistics?: boolean };

/** Prints everyone who matches the filters, not only one page. Call it while the click is handled. */
export const printHealthReport = ({ filters, scope, statistics }: Options): Promise<void> =>
  printPaper(
    async () => {
      // Loading sits inside the callback so that printPaper can open its window first. The same
      // filters then go to the report, which names them.
      const data = await exportHealthWorkspace(filters, { scope });
      return supportPaper(
        statistics ? 'Health Statistics Report' : 'Learner Health Records',
        <HealthReport data={data} filters={filters} statistics={statistics} />,
      );
    },
    { waiting: 'Preparing the complete authorized health report…' },
  );
