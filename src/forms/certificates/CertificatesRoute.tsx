import { useSearchParams } from 'react-router';
import { useWorkspace } from '@/app/shell/workspace';
import {
  AttendanceCertificateRegister,
  CertificateCandidatesRegister,
  LacCertificateManager,
} from './screens';

/** The register of the certificates that an address names. */
export function CertificatesRoute({ type }: { type: 'attendance' | 'honors' }) {
  return type === 'attendance' ? <AttendanceCertificatesRoute /> : <CertificateCandidatesRegister />;
}

/** Who teaches, but has no class to report on, has certificates of faculty development here. */
export function AttendanceCertificatesRoute() {
  const [params] = useSearchParams();
  const { nimbraContext: context, access } = useWorkspace();
  const teaches = context.active_work_mode === 'subject_teacher' || !access.canViewSf2;
  if (params.get('view') === 'lac' || (access.canViewLacCertificates && teaches)) {
    return <LacCertificateManager />;
  }
  const school = context.school?.id ?? context.school_id ?? '';
  const year = context.school_year?.id ?? context.school_year_id ?? '';
  return <AttendanceCertificateRegister key={`${school}-${year}`} />;
}
