/*
 * Turns a failed request for family records into the panel that explains it. The flags of the
 * state are tried in a fixed order, and the first one that is set decides the type and title of
 * the panel. Except for an expired session, the message is the error text that the state brings
 * along.
 */
import { StatePanel } from '@/app/ui/StatePanel';
import type { RequestErrorState } from './familyFailure';

/**
 * Here resource matters only for the title when nothing was found, and onRetry only for the last
 * panel. Giving onRetry for a refused request therefore has no effect.
 */
type Props = {
  state: RequestErrorState;
  resource?: 'family-link' | 'directory' | 'detail';
  onRetry?: () => void;
};

/** Why a family record isn't shown. What is refused or missing stays so: only the rest can be tried again. */
export function FamilyLinkErrorState({ state, resource = 'family-link', onRetry }: Props) {
  const { error, unauthorized, forbidden, notFound, invalid } = state;
  // Asked first, so that a session that has ended is reported as such even if another flag is set
  // as well. The text is fixed here and the error of the state isn't shown.
  if (unauthorized) {
    return (
      <StatePanel
        type="forbidden"
        title="Your Nimbra session has expired"
        message="Sign in again to continue. No family-link information was retained on this device."
      />
    );
  }
  if (forbidden) {
    return (
      <StatePanel
        type="forbidden"
        title="This family-link scope is not assigned to your account"
        message={error}
      />
    );
  }
  // Only "detail" means one particular record; for the link and the directory, nothing found means
  // an empty list, and the title says so.
  if (notFound) {
    const title = resource === 'detail' ? 'Family record not found' : 'No family records found';
    return <StatePanel type="empty" title={title} message={error} />;
  }
  // What is left is either a wrong filter or a failure of some other kind. Without a title of its
  // own, the latter leaves the heading to StatePanel.
  const title = invalid ? 'The selected family-link filters are invalid' : undefined;
  return <StatePanel type="error" title={title} message={error} onRetry={onRetry} />;
}
