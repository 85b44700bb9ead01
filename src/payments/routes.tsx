/*
 * Declares the payments routes in two lists, the receipt check under an absolute path and the
 * class page under a relative one, and loads each screen through a dynamic import.
 */
import type { RouteObject } from 'react-router';
import { lazyScreen } from '@/app/routes/lazyScreen';

const ClassPaymentsPage = lazyScreen(() =>
  import('./page/ClassPaymentsPage').then((file) => file.ClassPaymentsPage),
);
const ReceiptVerificationPage = lazyScreen(() =>
  import('./public/ReceiptVerificationPage').then((file) => file.ReceiptVerificationPage),
);

export const publicPaymentsRoutes: RouteObject[] = [
  { path: '/payments/receipt/:receipt', element: <ReceiptVerificationPage /> },
];

export const paymentsRoutes: RouteObject[] = [{ path: 'payments', element: <ClassPaymentsPage /> }];
