import { lazy, Suspense } from 'react';
import type { MyProgramReview } from './review/api';

export type { MyProgramReview } from './review/api';

type Props = {
  /** Opens a dialog by itself, unless the teacher has hidden it for the school year. */
  autoOpen?: boolean;
  /** Stands in the page instead of a dialog. */
  embedded?: boolean;
  userId: number;
  /** Gets every review that was loaded. */
  onChanged?: (review: MyProgramReview) => void;
};

// A reminder that can't be loaded mustn't take the page with it.
const ProgramReview = lazy(() => import('./review/ProgramReview').catch(() => ({ default: () => null })));

/** A teacher's review of the own weekly program. */
export function TeacherProgramReview(props: Props) {
  return (
    <Suspense>
      <ProgramReview {...props} />
    </Suspense>
  );
}
