/*
 * Loads the section choices of one user and page and saves changes one at a time. Hiding shows at
 * once, showing waits for the server, and a failed save loads the stored state again.
 */
import { useEffect, useRef, useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useAuth } from '@/app/session/useAuth';
import { getSectionVisibility, putSectionVisibility } from './api';

/** The user's own choice of which parts of a page are shown, kept on the server. */
export function useSectionVisibility(page: string) {
  const { user } = useAuth();
  const owner = `${user?.id ?? ''}:${page}`;
  const { data, loading, error, outdated, reload, setData } = useLoad(
    (signal) => getSectionVisibility(page, signal),
    [user?.id, page],
    { enabled: Boolean(user && page), keepAs: 'visible sections' },
  );
  const [saving, setSaving] = useState('');
  const current = useRef(owner);

  useEffect(() => {
    current.current = owner;
    setSaving('');
    // Clearing the ref on a change of owner or on unmount makes a save still under way drop its
    // result.
    return () => {
      current.current = '';
    };
  }, [owner]);

  // Outdated data stays usable while a reload runs, but an error blocks changes.
  const ready = data !== null && (!loading || outdated) && !error;

  async function setVisible(section: string, visible: boolean): Promise<void> {
    if (!ready || saving) return;
    setSaving(section);
    if (!visible) setData({ ...data, [section]: false });
    let saved = true;
    try {
      await putSectionVisibility(page, section, visible);
    } catch {
      saved = false;
    }
    // The closure holds the owner from when the save began; a mismatch means its data belongs to
    // another user or page.
    if (current.current !== owner) return;
    setSaving('');
    if (saved) setData({ ...data, [section]: visible });
    else await reload();
  }

  return { ready, sections: data ?? {}, error, saving, reload, setVisible };
}
