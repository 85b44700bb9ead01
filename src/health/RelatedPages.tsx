import { Link } from 'react-router';
import { useAuth } from '@/app/session/useAuth';
import { featureVisible } from '@/app/shell/featureVisible';
import { useWorkspace } from '@/app/shell/workspace';

type Props = {
  /** `feature` is the key by which the menu knows who may open the page. */
  pages: readonly { to: string; label: string; feature?: string }[];
  reference: { url: string; label: string };
};

/** Where else to look about a screening, as far as the viewer may, and by what it was judged. */
export function RelatedPages({ pages, reference }: Props) {
  const { access } = useWorkspace();
  const { user } = useAuth();
  return (
    <>
      {pages
        .filter(({ feature }) => featureVisible(feature, access, user ?? null))
        .map(({ to, label }) => (
          <Link key={to} to={to}>
            {label}
          </Link>
        ))}
      <a href={reference.url} target="_blank" rel="noreferrer">
        {reference.label}
      </a>
    </>
  );
}
