/*
 * Shows the privacy notice in one of two modes. As plain information it can be dismissed, and its
 * button works at once. When it asks for an account's consent it cannot be dismissed, gains a
 * checkbox and keeps the button disabled until the box is ticked. The consent is not stored here:
 * the parent passes it in and receives each change, so the same value can drive the checkbox of
 * the first-login form.
 */
import { Check, Database, type LucideIcon, Scale, ShieldCheck, UserRoundCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { ModalDialog } from '@/app/ui/ModalDialog';
import './PrivacyNoticeModal.css';

/**
 * Headings and points double as React keys, so a heading must be unique in this list and a point
 * unique within its section. The section on rights is written out in the dialog because it
 * contains a link, which plain strings cannot hold.
 */
const sections: { icon: LucideIcon; heading: string; points: string[] }[] = [
  {
    icon: Database,
    heading: 'Information we process',
    points: [
      'Identity and contact details such as name, LRN or employee ID, birthdate, sex, address, email, and contact number.',
      'Enrollment, class schedules, attendance, assessments, grades, health screening, family links, payments, library and accountable-property records.',
      'Account security data including hashed credentials, authorized roles, device sessions, access logs, approvals, and audit history.',
    ],
  },
  {
    icon: Scale,
    heading: 'Purpose and lawful handling',
    points: [
      'Deliver school services, protect learners, maintain official Morvad records, and generate authorized reports.',
      'Information is shown only within the learner, family, teaching, advisory, nursing, school, or administrative scope assigned to the signed-in account.',
      'Data is retained, corrected, disclosed, and disposed of under applicable Morvad, National Archives, and privacy requirements.',
    ],
  },
  {
    icon: UserRoundCheck,
    heading: 'Your responsibilities',
    points: [
      'Keep your password and verification codes private; sign out on shared devices.',
      'Verify the selected school and school year before encoding or approving records.',
      'Report incorrect data, a lost device, or a suspected privacy incident promptly to the school head or Nimbra administrator.',
    ],
  },
];

/**
 * The icon is renamed with a capital letter because JSX reads a lowercase tag as an HTML element.
 */
function Section({
  icon: Icon,
  heading,
  children,
}: {
  icon: LucideIcon;
  heading: string;
  children: ReactNode;
}) {
  return (
    <section>
      <h3>
        <Icon size={20} aria-hidden />
        {heading}
      </h3>
      {children}
    </section>
  );
}

type Props = {
  open: boolean;
  /** The notice asks for the consent of the account that is signing in for the first time. */
  accountConsent?: boolean;
  /**
   * Matters only together with accountConsent. Without it the value is ignored, so the default of
   * false does not disable the button.
   */
  accepted?: boolean;
  /**
   * Optional because the checkbox that calls it is rendered only when the account's consent is
   * asked for.
   */
  onAcceptedChange?: (accepted: boolean) => void;
  /**
   * Called by the button, by the link to the privacy center and by the dialog itself, without
   * saying which. Following the link closes the notice even while the box is unticked, so a parent
   * must read the consent from the accepted value and never from the closing.
   */
  onClose: () => void;
};

/**
 * With accountConsent the button starts disabled. Ticking the box calls onAcceptedChange, the
 * parent passes accepted back as true, and that enables the button. A parent that does not feed
 * the change back leaves the user in a dialog that cannot be accepted.
 */
export function PrivacyNoticeModal({
  open,
  accountConsent = false,
  accepted = false,
  onAcceptedChange,
  onClose,
}: Props) {
  return (
    <ModalDialog
      open={open}
      size="lg"
      className="privacy-notice"
      dismissible={!accountConsent}
      onClose={onClose}
      eyebrow="Republic Act No. 10173 · Data Privacy Act of 2012"
      title="Data Privacy Notice"
      footer={
        <Button variant="primary" icon={Check} disabled={accountConsent && !accepted} onClick={onClose}>
          I understand &amp; accept
        </Button>
      }
    >
      <p className="privacy-notice__introduction">
        <strong>Nimbra School Records</strong> is the role-scoped classroom, attendance, learner-support,
        library, inventory, family, payment, and school-health workspace of Project Nimbra for authorized
        schools in the Division of Corvana Esterin.
      </p>
      <div className="privacy-notice__sections">
        {sections.map(({ icon, heading, points }) => (
          <Section key={heading} icon={icon} heading={heading}>
            <ul>
              {points.map((point) => (
                <li key={point}>{point}</li>
              ))}
            </ul>
          </Section>
        ))}
        <Section icon={ShieldCheck} heading="Your privacy rights">
          <p>
            You may request access or correction and raise a privacy concern through your school, subject to
            lawful education-record restrictions. Visit the full{' '}
            {/* A first login would have to begin anew. */}
            <Link to="/privacy" target={accountConsent ? '_blank' : undefined} onClick={onClose}>
              Nimbra privacy center
            </Link>{' '}
            for contacts, safeguards, retention, and official references.
          </p>
        </Section>
      </div>
      {accountConsent && (
        <Checkbox
          className="privacy-notice__consent"
          label="I have read this notice and consent to the authorized processing of my school records for the purposes described above."
          value={accepted}
          onChange={(checked) => onAcceptedChange?.(checked)}
        />
      )}
    </ModalDialog>
  );
}
