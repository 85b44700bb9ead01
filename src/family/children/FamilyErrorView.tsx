/*
 * Turns a failed family request into a panel that tells the parent what to do next. The failure is
 * sorted into kinds first, then the first matching kind decides the text, and what matches none
 * falls through to a general error with a retry. Both the directory and the reading-progress view
 * use it, and resource adapts the wording to them.
 */
import type { Loaded } from '@/app/http/useLoad';
import { StatePanel } from '@/app/ui/StatePanel';
import { classifyRequestError } from '../familyFailure';

type Props = {
  /**
   * Typed by what is needed rather than by the data, so loads of different records fit.
   */
  loaded: Pick<Loaded<unknown>, 'failure' | 'error' | 'reload'>;
  resource: 'family records' | 'reading progress';
};

export const askAdviser = 'If your child is in a class here, ask the adviser.';

/** Why a family's records aren't shown; only what may pass is offered again. */
export function FamilyErrorView({ loaded, resource }: Props) {
  const { error, unauthorized, forbidden, notFound, invalid } = classifyRequestError(loaded);
  const isProgress = resource === 'reading progress';
  if (unauthorized) {
    return (
      <StatePanel
        type="forbidden"
        title="Your session has expired"
        message="Sign in again to review your linked learners."
      />
    );
  }
  if (forbidden) {
    return (
      <StatePanel
        type="forbidden"
        title="This family workspace is not assigned to your account"
        message="Only the parent or guardian linked to these learner records may open this view."
      />
    );
  }
  if (notFound) {
    return (
      <StatePanel
        type="empty"
        title={isProgress ? 'Reading-progress record not found' : 'No linked parent record'}
        message={
          isProgress
            ? 'This learner is not linked to your account in the current school year.'
            : `Your account does not have a linked parent or guardian record. ${askAdviser}`
        }
      />
    );
  }
  if (invalid) {
    // The server's own message is shown, without a retry, because the same request would be
    // refused again.
    return <StatePanel type="error" title="The requested family record is invalid" message={error} />;
  }
  // What is left may pass on a second try, so this is the one panel given onRetry.
  return (
    <StatePanel type="error" title={`Unable to load ${resource}`} message={error} onRetry={loaded.reload} />
  );
}
