/*
 * Decides what a parent may open and loads it for the school year in the address. The page checks
 * access and the learner's id first, then mounts one of two small components, each of which loads
 * through the same hook and hands the result to its view. That hook keeps the address and the
 * loaded year in step in both directions.
 */
import { useLayoutEffect, useState } from 'react';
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
  // A year that is no positive id, such as 0, counts as none, and the server then chooses.
  const year = positiveIdOrNull(params.get('school_year_id')) ?? undefined;
  // Returning here keeps both loading components unmounted, so an account without access sends no
  // request from them.
  if (!access.canViewMyChildren) {
    return (
      <StatePanel
        type="forbidden"
        wholePage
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
        wholePage
        title="Invalid learner reference"
        message="The reading-progress route does not contain a valid learner identifier."
      />
    );
  }
  return <Progress child={child} year={year} />;
}

type YearProps = { year?: number };

function Children({ year }: YearProps) {
  const loaded = useYear(year, [], getChildren, 'Your linked learners could not be loaded.');
  return <ChildrenDirectoryView loaded={loaded} />;
}

function Progress({ child, year }: YearProps & { child: number }) {
  // The learner is bound in here, so its id is also passed among the inputs below; otherwise a
  // change of learner would not load anew.
  const load = (asked: number | undefined, signal: AbortSignal) => getReadingProgress(child, asked, signal);
  const loaded = useYear(year, [child], load, 'Reading progress could not be loaded.');
  return <ReadingProgressView loaded={loaded} year={year} />;
}

/** Where the address names no year the server chooses one. The address then names that one, which asks for nothing new. */
function useYear<T extends ChildrenDirectory | ReadingProgress>(
  year: number | undefined,
  inputs: number[],
  load: (asked: number | undefined, signal: AbortSignal) => Promise<T>,
  fallback: string,
): Loaded<T> {
  const [, setParams] = useSearchParams();
  const [chosen, setChosen] = useState<number>();
  // From then on the parent chooses.
  if (chosen && year && year !== chosen) setChosen(undefined);
  // With no year in the address, undefined is asked. Once the server's year 2 stands there, year
  // equals chosen and undefined is asked still, so the inputs of the load do not change. Year 1
  // clears chosen and is asked as 1.
  const asked = year === chosen ? undefined : year;
  const loaded = useLoad((signal) => load(asked, signal), [asked, ...inputs], { keepAs: fallback, fallback });
  const shown = loaded.data?.schoolYear.id;
  // With what is drawn: later, it would take back what the parent has chosen since.
  useLayoutEffect(() => {
    // A year that was asked for is already in the address, and without data there is none to
    // write. The last test ends the cycle once both agree.
    if (asked || !shown || shown === year) return;
    // Has to go with the change of address: without it, the new year would count as the parent's
    // and be loaded again.
    setChosen(shown);
    setParams({ school_year_id: String(shown) }, { replace: true });
  }, [asked, shown, year, setParams]);
  return loaded;
}
