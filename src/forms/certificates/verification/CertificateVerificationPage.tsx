/*
 * Takes the serial from the route, has it verified once the session has settled, and shows what
 * comes of it. The branches are tried in order: waiting, an error, an answer without a serial
 * number, and last the record. So a record is drawn only after loading has ended without an error.
 */
import type { ReactNode } from 'react';
import { Link, useLocation, useOutletContext, useParams } from 'react-router';
import { isUnauthorized } from '@/app/http/apiClient';
import { useLoad } from '@/app/http/useLoad';
import { useAuth } from '@/app/session/useAuth';
import { StatePanel } from '@/app/ui/StatePanel';
import { verifyCertificate } from '../api';
import type { CertificateVerification } from '../records';
import { LacRecordCard } from './LacRecordCard';
import { VerifiedCertificate } from './VerifiedCertificate';
import { isLacCertificate } from './verificationTexts';
import './CertificateVerificationPage.css';

const fallback = 'The certificate could not be verified.';

function resultOf(record: CertificateVerification): ReactNode {
  // The card has no word for a certificate that no longer holds, so an LAC record with another
  // status than `issued` gets the full view with its banner.
  const isShort = isLacCertificate(record) && record.status === 'issued';
  return isShort ? <LacRecordCard record={record} /> : <VerifiedCertificate record={record} />;
}

/** Where the code on a certificate leads: says whether the school gave it, and whether it still holds. */
export function CertificateVerificationPage() {
  const { serial = '' } = useParams();
  const { pathname } = useLocation();
  const isInWorkspace = Boolean(useOutletContext());
  // Learners' certificates are for whoever may verify them: the server must know who asks.
  const { ready, initializationError } = useAuth();
  // A session that failed to start lets the request go too; otherwise `!enabled` would keep the
  // waiting panel up for good.
  const enabled = ready || initializationError !== '';
  const { data, loading, error, failure, reload } = useLoad(
    (signal) => verifyCertificate(serial, signal),
    [serial],
    {
      fallback,
      enabled,
    },
  );
  const unavailable = { type: 'error', title: 'Certificate unavailable', wholePage: true } as const;
  let content: ReactNode;
  if (loading || !enabled) content = <StatePanel title="Verifying NIMBRA certificate" />;
  else if (error) {
    content = (
      <StatePanel {...unavailable} message={error}>
        {isUnauthorized(failure) && (
          <Link className="button button--primary button--md" to="/login" state={{ from: pathname }}>
            Sign in
          </Link>
        )}
      </StatePanel>
    );
  } else if (!data?.serial_number) {
    // An answer without a serial number counts as a failure even though the request succeeded, and
    // can be asked for again.
    content = <StatePanel {...unavailable} message={fallback} onRetry={() => void reload()} />;
  } else content = resultOf(data);

  // A document should show a single `main`, so within an outlet that hands down a context this is
  // a plain `div`.
  const Page = isInWorkspace ? 'div' : 'main';
  return <Page className="certificate-verification">{content}</Page>;
}
