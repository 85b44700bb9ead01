import { useRef } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { OfOneYear } from '@/app/routes/OfOneYear';
import { useAuth } from '@/app/session/useAuth';
import { StatePanel } from '@/app/ui/StatePanel';
import { getProfile } from '../api';
import type { OwnProfile } from '../records';
import { ProfileSettings } from './ProfileSettings';
import { useProfileTab } from './useProfileTab';
import { useTeacherState } from './useTeacherState';

type Props = { tab: ReturnType<typeof useProfileTab> };

/** Everyone's own profile: what they may change of it, and where it meets the services of the school. */
export function ProfileSettingsPage() {
  const tab = useProfileTab();
  return (
    <OfOneYear>
      <OwnProfilePage tab={tab} />
    </OfOneYear>
  );
}

function OwnProfilePage({ tab }: Props) {
  const loads = useRef(0);
  const { data, outdated, error, loading, reload, change } = useLoad(
    async (signal) => {
      const profile = await getProfile(signal);
      loads.current += 1;
      return { profile, load: loads.current };
    },
    [],
    { keepAs: 'own profile', isLasting: true },
  );
  const teacher = useTeacherState(data?.profile);
  const { refreshPendingApproval: readUser } = useAuth();

  function merge(changed: Partial<OwnProfile>) {
    change((was) => ({ ...was, profile: { ...was.profile, ...changed } }));
    // The name and photo at the top of every page are the session's.
    void readUser();
  }

  if (!data) {
    return error ? (
      <StatePanel type="error" message={error} onRetry={reload} retrying={loading} wholePage />
    ) : (
      <StatePanel title="Loading profile" wholePage />
    );
  }
  return (
    <ProfileSettings
      // What was typed belongs to the record that it was typed over.
      key={`${data.load} ${outdated}`}
      profile={data.profile}
      tab={tab}
      teacher={teacher}
      refreshing={loading}
      problem={error}
      onRefresh={reload}
      onChanged={merge}
    />
  );
}
