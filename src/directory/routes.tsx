import { Navigate, type RouteObject } from 'react-router';
import { lazyScreen } from '@/app/routes/lazyScreen';

const DirectoryWorkspace = lazyScreen(() =>
  import('./records/DirectoryWorkspace').then((file) => file.DirectoryWorkspace),
);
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

export const directoryRoutes: RouteObject[] = [
  { path: 'sections', element: <DirectoryWorkspace type="sections" /> },
  { path: 'rooms', element: <DirectoryWorkspace type="rooms" /> },
  { path: 'teachers', element: <DirectoryWorkspace type="teachers" /> },
  { path: 'students', element: <DirectoryWorkspace type="students" /> },
  { path: 'curriculum/matatag', element: <DirectoryWorkspace type="subjects" curriculum="MATATAG" /> },
  { path: 'curriculum/sshs', element: <DirectoryWorkspace type="subjects" curriculum="SSHS" /> },
  { path: 'curriculum/k12', element: <DirectoryWorkspace type="subjects" curriculum="K12" /> },
  { path: 'teachers/:teacherId', element: <TeacherProfilePage /> },
  { path: 'students/:studentId', element: <LearnerProfilePage /> },
  { path: 'school-organization', element: <SchoolOrganizationPage /> },
  { path: 'settings/governance', element: <Navigate to="/sections?manage=officers" replace /> },
  { path: 'enrollment', element: <EnrollmentPage /> },
  { path: 'enrollment/import-sf1', element: <EnrollmentPage importOnly /> },
  { path: 'tracking/year-over-year', element: <YearOverYearReadingPage /> },
];
