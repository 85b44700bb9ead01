/*
 * Shows one of the public texts by its name, either as a page of its own or inside the workspace.
 * The text is loaded when it is first drawn, with a panel in its place until then.
 */
import { Printer } from 'lucide-react';
import { Suspense } from 'react';
import { printPage } from '@/app/export/printPage';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { Button } from '@/app/ui/Button';
import { StatePanel } from '@/app/ui/StatePanel';
import { StandalonePage } from './StandalonePage';
import './PublicInfoArticle.css';

/** Each with the texts that it shows, so that nobody waits for those of another. */
const articles = {
  about: lazyScreen(() => import('./about/AboutArticle').then((file) => file.AboutArticle)),
  privacy: lazyScreen(() => import('./privacy/PrivacyArticle').then((file) => file.PrivacyArticle)),
  documentation: lazyScreen<{ embedded: boolean }>(() =>
    import('./documentation/DocumentationArticle').then((file) => file.DocumentationArticle),
  ),
  legal: lazyScreen(() => import('./legal/LegalArticle').then((file) => file.LegalArticle)),
};

export type PublicPageName = keyof typeof articles;

type Props = {
  page: PublicPageName;
  /** The workspace stands around it. */
  embedded?: boolean;
};

export function PublicInfoArticle({ page, embedded = false }: Props) {
  // Picked from components made once for the module; making them during a render would mount the
  // article anew each time.
  const Article = articles[page];
  const article = (
    <Suspense fallback={<StatePanel title="Loading Nimbra information" />}>
      <Article embedded={embedded} />
    </Suspense>
  );
  // The boundary for loading lies within the page, so the surroundings stay visible while the text
  // arrives. The print button below belongs to the embedded form only.
  if (!embedded) return <StandalonePage>{article}</StandalonePage>;
  return (
    <>
      <div className="public-tools" data-print="hide">
        <Button icon={Printer} onClick={() => void printPage()}>
          Print / PDF
        </Button>
      </div>
      {article}
    </>
  );
}
