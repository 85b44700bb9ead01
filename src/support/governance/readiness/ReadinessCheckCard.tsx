/*
 * Shows one readiness check with an icon, its status in words and the evidence for it.
 */
import { CircleAlert, CircleCheck } from 'lucide-react';
import type { ImplementationStatus, ReadinessCheck } from './records';

const implementationStatusLabels: Record<ImplementationStatus, string> = {
  implemented: 'Implemented',
  evidence_recorded: 'Evidence recorded—not validated',
  incomplete: 'Incomplete',
  not_verified: 'Not verified',
  not_implemented: 'Not implemented',
};

/**
 * A status outside the known labels is shown as its code, and it also becomes part of the class
 * name.
 */
export function ReadinessCheckCard({ check: { status, label, evidence } }: { check: ReadinessCheck }) {
  // Only "implemented" earns the check mark; recorded evidence that isn't validated still gets the
  // alert.
  const Icon = status === 'implemented' ? CircleCheck : CircleAlert;
  return (
    <li className={`readiness-check readiness-check--${status}`}>
      <Icon size={20} aria-hidden />
      <div>
        <strong>{label}</strong>
        <span className="readiness-check__status">{implementationStatusLabels[status] ?? status}</span>
        <p>{evidence}</p>
      </div>
    </li>
  );
}
