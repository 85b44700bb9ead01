/*
 * Maps the directory's paths to their screens, each loaded through lazyScreen from a dynamic
 * import. The list screens are children of a route without a path, while profiles, enrollment,
 * tracking and the organization chart stand beside it. Rooms is the one path that is wrapped in a
 * guard here.
 */
import { Navigate, type RouteObject } from 'react-router';
import { MenuRouteGuard } from '@/app/routes/guards';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { OfSchoolYear } from './records/OfSchoolYear';

/**
 * import() yields a whole module, so the callback picks out the named component to be rendered.
 */
const SectionsPage = lazyScreen(() => import('./sections/SectionsPage').then((file) => file.SectionsPage));
const RoomsPage = lazyScreen(() => import('./rooms/RoomsPage').then((file) => file.RoomsPage));
const TeachersPage = lazyScreen(() => import('./teachers/TeachersPage').then((file) => file.TeachersPage));
const LearnersPage = lazyScreen(() => import('./learners/LearnersPage').then((file) => file.LearnersPage));
const SubjectsPage = lazyScreen(() => import('./subjects/SubjectsPage').then((file) => file.SubjectsPage));
const SchoolOrganizationPage = lazyScreen(() =>
  import('./charts/SchoolOrganizationPage').then((file) => file.SchoolOrganizationPage),
);
const LearnerProfilePage = lazyScreen(() =>
  import('./learner/LearnerProfilePage').then((file) => file.LearnerProfilePage),
);
const TeacherProfilePage = lazyScreen(() =>
  import('./teachers/TeacherProfilePage').then((file) => file.TeacherProfilePage),
);
const EnrollmentPage = lazyScreen(() =>
  import('./enrollment/EnrollmentPage').then((file) => file.EnrollmentPage),
);
const YearOverYearReadingPage = lazyScreen(() =>
  import('./enrollment/YearOverYearReadingPage').then((file) => file.YearOverYearReadingPage),
);

/**
 * The parent without a path adds nothing to the address; it only puts OfSchoolYear above its
 * children. The three curriculum paths render the same component, and the differing keys make
 * React mount it afresh, so state of one curriculum isn't carried into the next. The governance
 * path redirects with replace, so going back doesn't land on it and redirect again; SectionsPage
 * reads manage=officers.
 */
export const directoryRoutes: RouteObject[] = [
  {
    element: <OfSchoolYear />,
    children: [
      { path: 'sections', element: <SectionsPage /> },
      {
        path: 'rooms',
        element: (
          <MenuRouteGuard feature="school_records">
            <RoomsPage />
          </MenuRouteGuard>
        ),
      },
      { path: 'teachers', element: <TeachersPage /> },
      { path: 'students', element: <LearnersPage /> },
      { path: 'curriculum/matatag', element: <SubjectsPage key="MATATAG" curriculum="MATATAG" /> },
      { path: 'curriculum/sshs', element: <SubjectsPage key="SSHS" curriculum="SSHS" /> },
      { path: 'curriculum/k12', element: <SubjectsPage key="K12" curriculum="K12" /> },
    ],
  },
  { path: 'teachers/:teacherId', element: <TeacherProfilePage /> },
  { path: 'students/:studentId', element: <LearnerProfilePage /> },
  { path: 'school-organization', element: <SchoolOrganizationPage /> },
  { path: 'settings/governance', element: <Navigate to="/sections?manage=officers" replace /> },
  { path: 'enrollment', element: <EnrollmentPage /> },
  { path: 'enrollment/import-sf1', element: <EnrollmentPage importOnly /> },
  { path: 'tracking/year-over-year', element: <YearOverYearReadingPage /> },
];
