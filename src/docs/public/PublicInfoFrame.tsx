import { lazyScreen } from '@/app/routes/lazyScreen';
import { useAuth } from '@/app/session/useAuth';
import { StatePanel } from '@/app/ui/StatePanel';
import { useLate } from '@/app/ui/useLate';
import { PublicInfoArticle, type PublicPageName } from './PublicInfoArticle';
import './PublicInfoFrame.css';

const AppShell = lazyScreen(() => import('@/app/shell/AppShell').then((file) => file.AppShell));

/** An information page: inside the workspace for who is signed in, by itself for everyone else. */
export function PublicInfoFrame({ page }: { page: PublicPageName }) {
  const { ready, authenticated, initializationError } = useAuth();
  const isLate = useLate(!ready);
  if (!ready && !initializationError && !isLate) {
    return (
      <main className="public-loading">
        <StatePanel title="Loading Nimbra information" />
      </main>
    );
  }
  const article = <PublicInfoArticle page={page} />;
  // Whoever has begun to read by now goes on undisturbed.
  if (!authenticated || isLate) return article;
  return <AppShell content={<PublicInfoArticle page={page} embedded />} withoutContext={article} />;
}
