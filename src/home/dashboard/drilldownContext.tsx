/*
 * Hands one drill-down store to the components under the provider through a context. One hook
 * gives only the way to open it, the other also follows its state.
 */
import { createContext, type ReactNode, useContext, useState, useSyncExternalStore } from 'react';
import { createDrilldownStore, type DrilldownState, type DrilldownStore } from './drilldown';

const DrilldownContext = createContext<DrilldownStore | null>(null);

/** The drill-down lives as long as the page, whatever the page loads meanwhile. */
export function DrilldownProvider({ children }: { children: ReactNode }) {
  // The function is passed uncalled, so later renders keep the store made on mount.
  const [store] = useState(createDrilldownStore);
  return <DrilldownContext value={store}>{children}</DrilldownContext>;
}

function useStore(): DrilldownStore {
  const store = useContext(DrilldownContext);
  if (!store) throw new Error('There is no DrilldownProvider.');
  return store;
}

/**
 * Takes open without subscribing, so a component that only opens does not re-render with the
 * state.
 */
export const useOpenDrilldown = () => useStore().open;

export function useDrilldownState(): DrilldownState {
  const { read, subscribe, open, close, changeView } = useStore();
  return { ...useSyncExternalStore(subscribe, read), open, close, changeView };
}
