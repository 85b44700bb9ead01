import { type ComponentType, lazy } from 'react';
import { lettersAreHere } from '@/app/ui/lettersAreHere';
import { StatePanel } from '@/app/ui/StatePanel';
import './lazyScreen.css';

/** The one fallback for a screen whose file is still on its way. */
export function ScreenLoading() {
  return (
    <div className="screen-loading">
      <StatePanel />
    </div>
  );
}

function ScreenNotOnDevice() {
  return (
    <StatePanel
      type="error"
      title="This page is not on this device yet"
      message="It is loaded the first time you open it. Connect to the internet and try again; your unsent work is kept."
      onRetry={() => window.location.reload()}
      // It may stand beside a form that is being filled in.
      onlyWhenPressed
    />
  );
}

/** The page before stays until the new one has come; the mark on the document shows that the tap was heard. */
export async function loadVisibly<T>(load: () => Promise<T>): Promise<T> {
  const { dataset } = document.documentElement;
  dataset.loading = 'screen';
  try {
    return await load();
  } finally {
    delete dataset.loading;
  }
}

/** A screen in a file of its own, which is loaded when the screen is first shown. */
export function lazyScreen<Props>(load: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  return lazy(async () => {
    try {
      const [screen] = await Promise.all([loadVisibly(load), lettersAreHere()]);
      return { default: screen };
    } catch (failure) {
      if (navigator.onLine) throw failure;
      return { default: ScreenNotOnDevice };
    }
  });
}
