/*
 * Ties the addresses of the information pages to their screens. The screens are imported lazily,
 * so their code is fetched when it is needed and not with the route table. The four public pages
 * share one component and differ in the name handed to it; each has a version inside the workspace
 * and one by itself. The issuances are exported apart from these, as a list of their own.
 */
import type { RouteObject } from 'react-router';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { WorkspaceRoute } from '@/app/routes/WorkspaceRoute';
import type { PublicPageName } from './public/PublicInfoArticle';

/**
 * The modules export their components by name, so each import picks the one that lazyScreen is to
 * show. The same holds for the two below.
 */
const PublicInfoArticle = lazyScreen(() =>
  import('./public/PublicInfoArticle').then((file) => file.PublicInfoArticle),
);
const SystemFlowRoute = lazyScreen(() =>
  import('./guide/SystemFlowRoute').then((file) => file.SystemFlowRoute),
);
const IssuancesPage = lazyScreen(() =>
  import('./issuances/IssuancesPage').then((file) => file.IssuancesPage),
);

/** Inside the workspace for who is signed in, by itself for everyone else. */
const publicInfo = (page: PublicPageName): RouteObject => ({
  path: `/${page}`,
  element: (
    <WorkspaceRoute
      loading="Loading Nimbra information"
      content={<PublicInfoArticle page={page} embedded />}
      alone={<PublicInfoArticle page={page} />}
    />
  ),
});

/**
 * The name of a page gives both its address and the prop, so "privacy" is served at /privacy. The
 * flowchart is given as workspace content alone, with no version to stand by itself. Its path is
 * written out in full because the documentation route has no wildcard that would cover it.
 */
export const publicDocsRoutes: RouteObject[] = [
  publicInfo('about'),
  publicInfo('privacy'),
  publicInfo('documentation'),
  publicInfo('legal'),
  {
    path: '/documentation/flowchart',
    element: <WorkspaceRoute loading="Loading the Tavrel system flow" content={<SystemFlowRoute />} />,
  },
];

/**
 * The path has no leading slash, unlike those above: it is relative, and the route under which
 * this list is placed decides the full address.
 */
export const docsRoutes: RouteObject[] = [{ path: 'issuances', element: <IssuancesPage /> }];
