/*
 * Decides what a tab shows for its load: the content, a loading panel or a failure panel.
 */
import type { ReactNode } from 'react';
import { replyStatus } from '@/app/http/send';
import type { Loaded } from '@/app/http/useLoad';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';

type Props<T> = { module: Loaded<T>; title: string; children: (data: T) => ReactNode };

/** One module of the profile, or why it isn't here. */
export function SectionGuard<T>({ module, title, children }: Props<T>) {
  const { data, error, failure, loading, reload } = module;
  // Only null means "not loaded", so an empty list still reaches children. Data from an earlier
  // load stays visible under a warning if a reload fails.
  if (data !== null) {
    return (
      <>
        {error && <Notice tone="warning">{error}</Notice>}
        {children(data)}
      </>
    );
  }
  if (!error) return <StatePanel compact title={`Loading ${title}`} />;
  // A failure without a status becomes 0 and counts as an ordinary error, which can be retried;
  // 403 and 404 offer no retry.
  const isRefused = [403, 404].includes(replyStatus(failure) ?? 0);
  return (
    <StatePanel
      type={isRefused ? 'forbidden' : 'error'}
      compact
      title={`${title} is unavailable`}
      message={error}
      onRetry={isRefused ? undefined : () => void reload()}
      retrying={loading}
    />
  );
}
