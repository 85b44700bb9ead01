/*
 * Maps the paths of the family area to their screens, each behind a dynamic import so that its
 * code can load apart from the routes.
 */
import type { RouteObject } from 'react-router';
import { lazyScreen } from '@/app/routes/lazyScreen';

const FamilyLinksPage = lazyScreen(() =>
  import('./links/FamilyLinksPage').then((file) => file.FamilyLinksPage),
);
const MyChildrenPage = lazyScreen(() =>
  import('./children/MyChildrenPage').then((file) => file.MyChildrenPage),
);
const CommunityWorkspace = lazyScreen(() =>
  import('./community/CommunityWorkspace').then((file) => file.CommunityWorkspace),
);

/**
 * Where two paths share a screen, a prop tells it which of them was opened.
 */
export const familyRoutes: RouteObject[] = [
  { path: 'parents', element: <FamilyLinksPage /> },
  { path: 'family/children', element: <MyChildrenPage /> },
  { path: 'family/children/:studentId/reading-progress', element: <MyChildrenPage progress /> },
  { path: 'pta', element: <CommunityWorkspace module="pta" /> },
  { path: 'brigada', element: <CommunityWorkspace module="brigada" /> },
];
