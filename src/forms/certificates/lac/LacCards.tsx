/*
 * Lays out the certificates that are shown as cards, the grid counterpart of the rows in LacRows.
 */
import { LacStanding, LacTeacher, ViewCertificate } from './LacPieces';
import { lacCertificateKey } from './lacRules';
import type { LacCertificates } from './useLacCertificates';
import './LacCards.css';

export function LacCards({ page }: { page: LacCertificates }) {
  // The serial number already stands beside the position, so LacStanding is told to leave it out.
  return (
    <ul className="lac-cards">
      {page.shown.map((item) => (
        <li key={lacCertificateKey(item)}>
          <LacTeacher page={page} item={item} />
          <p>{[item.position, item.certificate?.serial_number].filter(Boolean).join(' · ')}</p>
          <LacStanding item={item} withSerial={false} />
          <ViewCertificate page={page} item={item} />
        </li>
      ))}
    </ul>
  );
}
