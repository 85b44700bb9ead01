import { useSearchParams } from 'react-router';
import { useWorkspace } from '@/app/shell/workspace';
import {
  AttendanceCertificateRegister,
  CertificateCandidatesRegister,
  LacCertificateManager,
} from './screens';

/** Each register starts anew in another school or year: its rows must not get certificates there. */
function useScopeKey(): string {
  const { nimbraContext: context } = useWorkspace();
  const school = context.school?.id ?? context.school_id ?? '';
  const year = context.school_year?.id ?? context.school_year_id ?? '';
  return `${school}-${year}`;
}

/** The register of the certificates that an address names. */
export function CertificatesRoute({ type }: { type: 'attendance' | 'honors' }) {
  const scope = useScopeKey();
  return type === 'attendance' ? (
    <AttendanceCertificatesRoute />
  ) : (
    <CertificateCandidatesRegister key={scope} />
  );
}

/** Who teaches, but has no class to report on, has certificates of faculty development here. */
function AttendanceCertificatesRoute() {
  const [params] = useSearchParams();
  const { nimbraContext: context, access } = useWorkspace();
  const scope = useScopeKey();
  const teaches = context.active_work_mode === 'subject_teacher' || !access.canViewSf2;
  if (params.get('view') === 'lac' || (access.canViewLacCertificates && teaches)) {
    return <LacCertificateManager key={scope} />;
  }
  return <AttendanceCertificateRegister key={scope} />;
}
