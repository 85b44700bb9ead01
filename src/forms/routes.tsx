/*
 * Declares the routes of the school forms in two lists. Pages in the main list are wrapped in a
 * guard that may be told which form they belong to; the public list holds the certificate
 * verification without that guard. The verification page is in both lists, under different paths.
 * The report pages and the verification page are loaded when first needed, while the certificates
 * route is imported directly.
 */
import type { ReactNode } from 'react';
import type { RouteObject } from 'react-router';
import type { schoolFormTests } from '@/app/routes/guardRules';
import { SchoolFormRouteGuard } from '@/app/routes/guards';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { CertificatesRoute } from './certificates/CertificatesRoute';

/**
 * The import yields a whole module, so `then` picks the named component out of it.
 */
const Sf2ReportPage = lazyScreen(() => import('./sf2/Sf2ReportPage').then((file) => file.Sf2ReportPage));
const Sf4ReportPage = lazyScreen(() => import('./sf4/Sf4ReportPage').then((file) => file.Sf4ReportPage));
const SchoolFormsPage = lazyScreen(() =>
  import('./report-cards/page/SchoolFormsPage').then((file) => file.SchoolFormsPage),
);
const CertificateVerificationPage = lazyScreen(() =>
  import('./certificates/verification/CertificateVerificationPage').then(
    (file) => file.CertificateVerificationPage,
  ),
);

/**
 * Taken from the keys of the guard's own table, so a form that isn't in it fails to compile.
 */
type Form = keyof typeof schoolFormTests;

/**
 * Without a `form`, as for sf9b, sf10 and honors, the guard receives undefined.
 */
function guarded(path: string, page: ReactNode, form?: Form): RouteObject {
  return { path, element: <SchoolFormRouteGuard form={form}>{page}</SchoolFormRouteGuard> };
}

/**
 * This path starts with a slash and is absolute; those of `formsRoutes` are relative to the route
 * they are placed under.
 */
export const publicFormsRoutes: RouteObject[] = [
  { path: '/certificates/lac/verify/:serial', element: <CertificateVerificationPage /> },
];

export const formsRoutes: RouteObject[] = [
  guarded('attendance/sf2', <Sf2ReportPage />, 'sf2'),
  guarded('reports/sf4', <Sf4ReportPage />, 'sf4'),
  guarded('reports/sf9', <SchoolFormsPage type="sf9" />, 'sf9'),
  guarded('reports/sf9b', <SchoolFormsPage type="sf9b" />),
  guarded('reports/sf10', <SchoolFormsPage type="sf10" />),
  guarded('certificates/attendance', <CertificatesRoute type="attendance" />, 'attendance_certificates'),
  guarded('certificates/honors', <CertificatesRoute type="honors" />),
  guarded('certificates/verify/:serial', <CertificateVerificationPage />, 'verification'),
];
