import type { RouteObject } from 'react-router';
import { notYetBuilt } from '@/app/routes/NotYetBuilt';

const ClassPaymentsPage = notYetBuilt('Class payments');
const ReceiptVerificationPage = notYetBuilt('Receipt verification');

export const publicPaymentsRoutes: RouteObject[] = [
  { path: '/payments/receipt/:receipt', element: <ReceiptVerificationPage /> },
];

export const paymentsRoutes: RouteObject[] = [{ path: 'payments', element: <ClassPaymentsPage /> }];
