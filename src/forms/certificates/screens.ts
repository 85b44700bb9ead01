/*
 * Wraps three certificate screens in lazyScreen, each around its own dynamic import, so their code
 * can load separately; `then` picks the named export from the module.
 */
import { lazyScreen } from '@/app/routes/lazyScreen';

export const AttendanceCertificateRegister = lazyScreen(() =>
  import('./attendance/AttendanceCertificateRegister').then((file) => file.AttendanceCertificateRegister),
);
export const CertificateCandidatesRegister = lazyScreen(() =>
  import('./honors/CertificateCandidatesRegister').then((file) => file.CertificateCandidatesRegister),
);
export const LacCertificateManager = lazyScreen(() =>
  import('./lac/LacCertificateManager').then((file) => file.LacCertificateManager),
);
