import type { RouteObject } from 'react-router';
import { notYetBuilt } from '@/app/routes/NotYetBuilt';

const FamilyLinksPage = notYetBuilt('Family directory');
const MyChildrenPage = notYetBuilt<{ progress?: boolean }>('My children');
const CommunityWorkspace = notYetBuilt<{ module: 'pta' | 'brigada' }>('School community');

export const familyRoutes: RouteObject[] = [
  { path: 'parents', element: <FamilyLinksPage /> },
  { path: 'family/children', element: <MyChildrenPage /> },
  { path: 'family/children/:studentId/reading-progress', element: <MyChildrenPage progress /> },
  { path: 'pta', element: <CommunityWorkspace module="pta" /> },
  { path: 'brigada', element: <CommunityWorkspace module="brigada" /> },
];
