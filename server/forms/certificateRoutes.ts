/*
 * Joins the routes of attendance, honours and LAC certificates, of LAC planning and of
 * verification into one table, and passes on the public ones separately.
 */
import type { PublicRoutes, Routes } from '../core/api.ts';
import { attendanceCertificateRoutes } from './attendanceCertificates.ts';
import { publicVerificationRoutes, verificationRoutes } from './certificateVerification.ts';
import { honorsCertificateRoutes } from './honorsCertificates.ts';
import { lacPlanningRoutes } from './lacPlanning.ts';
import { lacCertificateRoutes } from './lacRegister.ts';

/**
 * A key that occurs twice would silently keep the later handler only.
 */
export const certificateRoutes: Routes = {
  ...attendanceCertificateRoutes,
  ...honorsCertificateRoutes,
  ...lacCertificateRoutes,
  ...lacPlanningRoutes,
  ...verificationRoutes,
};

/** What whoever holds a certificate in hand may ask without an account. */
export const publicCertificateRoutes: PublicRoutes = publicVerificationRoutes;
