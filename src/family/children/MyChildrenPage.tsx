import { useEffect } from 'react';
import { useParams, useSearchParams } from 'react-router';
import { type Loaded, useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { StatePanel } from '@/app/ui/StatePanel';
import { getChildren, getReadingProgress } from '../api';
import { positiveIdOrNull } from '../familyValues';
import { ChildrenDirectoryView } from './ChildrenDirectoryView';
import { ReadingProgressView } from './ReadingProgressView';
import type { ChildrenDirectory, ReadingProgress } from './records';

/** What parents see of their children: the classes they are in, and how they read. */
export function MyChildrenPage({ progress = false }: { progress?: boolean }) {
  const { access } = useWorkspace();
  const { studentId } = useParams();
  const [params] = useSearchParams();
  const child = positiveIdOrNull(studentId);
  const year = positiveIdOrNull(params.get('school_year_id')) ?? undefined;
  if (!access.canViewMyChildren) {
    return (
      <StatePanel
        type="forbidden"
        title="My Children is not assigned to this account"
        message="This private workspace is available only to a parent or guardian account with server-verified learner links."
      />
    );
  }
  if (!progress) return <Children year={year} />;
  if (!child) {
    return (
      <StatePanel
        type="error"
        title="Invalid learner reference"
        message="The reading-progress route does not contain a valid learner identifier."
      />
    );
  }
  return <Progress child={child} year={year} />;
}

function Children({ year }: { year?: number }) {
  const loaded = useLoad((signal) => getChildren(year, signal), [year], {
    fallback: 'Your linked learners could not be loaded.',
  });
  const shown = useYearInAddress(year, loaded);
  return <ChildrenDirectoryView loaded={shown} />;
}

function Progress({ child, year }: { child: number; year?: number }) {
  const loaded = useLoad((signal) => getReadingProgress(child, year, signal), [child, year], {
    fallback: 'Reading progress could not be loaded.',
  });
  const shown = useYearInAddress(year, loaded);
  return <ReadingProgressView loaded={shown} year={year} />;
}

/** Without a year in the address the server chooses one; the address then names it, and that year is loaded. */
function useYearInAddress<T extends ChildrenDirectory | ReadingProgress>(
  year: number | undefined,
  loaded: Loaded<T>,
): Loaded<T> {
  const [, setParams] = useSearchParams();
  const chosen = year ? undefined : loaded.data?.schoolYear.id;
  useEffect(() => {
    if (chosen) setParams({ school_year_id: String(chosen) }, { replace: true });
  }, [chosen, setParams]);
  return year ? loaded : { ...loaded, data: null };
}
