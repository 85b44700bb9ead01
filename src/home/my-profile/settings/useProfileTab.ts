import { useState } from 'react';
import { useLocation } from 'react-router';
import { type ProfileTab, tabInAddress } from './profileTabs';

/** The open tab. A link that names one leads there, also from the page itself. */
export function useProfileTab() {
  const { key, search } = useLocation();
  const asked = tabInAddress(new URLSearchParams(search).get('tab'));
  const [state, setState] = useState({ followed: key, tab: asked ?? ('profile' as ProfileTab) });
  if (state.followed !== key) setState({ followed: key, tab: asked ?? state.tab });
  return { value: state.tab, choose: (tab: ProfileTab) => setState((was) => ({ ...was, tab })) };
}
