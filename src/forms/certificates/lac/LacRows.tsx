import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { LacStanding, LacTeacher, ViewCertificate } from './LacPieces';
import { lacCertificateKey } from './lacRules';
import type { LacCertificates } from './useLacCertificates';

export function LacRows({ page }: { page: LacCertificates }) {
  return (
    <ResponsiveRecordTable aria-busy={page.register.loading}>
      <thead>
        <tr>
          <th>Participant</th>
          <th>Position / designation</th>
          <th>Certificate</th>
          <th>Actions</th>
        </tr>
      </thead>
      <tbody>
        {page.shown.map((item) => (
          <tr key={lacCertificateKey(item)}>
            <td>
              <LacTeacher page={page} item={item} />
            </td>
            <td>
              {item.position}
              {item.designation && <small className="lac-designation">{item.designation}</small>}
            </td>
            <td>
              <LacStanding item={item} />
            </td>
            <td>
              <ViewCertificate page={page} item={item} />
            </td>
          </tr>
        ))}
      </tbody>
    </ResponsiveRecordTable>
  );
}
