import type { ReactNode } from 'react';
import { capitalizeName } from '@/papers/learnerOrder';
import { paperSettings } from '@/papers/paperSettings';
import { Seal } from '@/papers/Seal';
import './CertificateHeading.css';

type Props = {
  schoolName: string | null | undefined;
  /** A line between the department and the school. */
  children?: ReactNode;
};

const department = capitalizeName(paperSettings.department);

/** Who gives the certificate, between the seals of the division and the school. */
export function CertificateHeading({ schoolName, children }: Props) {
  return (
    <header className="certificate-heading">
      <Seal of="division" alt={`${department} Division seal`} />
      <div>
        <p>{paperSettings.country}</p>
        <p className="certificate-heading__department">{department}</p>
        {children}
        <p className="certificate-heading__school">{schoolName}</p>
      </div>
      <Seal of="school" />
    </header>
  );
}
