import { Square, SquareCheck } from 'lucide-react';
import { Signature, Signatures } from '@/papers/pieces';
import type { Signatory as SignatoryName } from '@/papers/signatoryName';
import type { StoredChecklist } from '../conditions';
import { type ChecklistKind, checklistItems, conditionChecklistState } from './conditionChecklist';
import type { SlipSection } from './slipDocument';

type ChecklistProps = {
  heading: string;
  stored: StoredChecklist | null | undefined;
  /** The overall condition, which fills the boxes where none was ticked. */
  condition: string | null | undefined;
  kind: ChecklistKind;
};

/** What was found at an inspection; drawn, since not every machine has a letter for a ticked box. */
export function ConditionChecklist({ heading, stored, condition, kind }: ChecklistProps) {
  const ticks = conditionChecklistState(stored, condition, kind);
  return (
    <div className="slip-checklist">
      <h4>{heading}</h4>
      <ul>
        {checklistItems[kind].map(([key, label]) => {
          const Box = ticks[key] ? SquareCheck : Square;
          return (
            <li key={key}>
              <Box size={11} role="img" aria-label={ticks[key] ? 'Ticked:' : 'Not ticked:'} /> {label}
            </li>
          );
        })}
      </ul>
    </div>
  );
}

export function Remarks({ label = 'Remarks', children }: { label?: string; children: string }) {
  return (
    <p>
      <strong>{label}:</strong> {children}
    </p>
  );
}

/** The remarks on what never came back. */
export const lostRemarks = (remarks: string | null | undefined): string =>
  ['Recorded as lost', remarks].filter(Boolean).join('. ');

export type Signatory = { name: SignatoryName; role: string };

/** The last section of a slip. */
export function signatureSection(signatories: readonly Signatory[]): SlipSection {
  return {
    title: 'Acknowledgment and signatures',
    content: (
      <Signatures>
        {signatories.map(({ name, role }) => (
          <Signature key={role} name={name} position={role} fallback="Signature over printed name">
            <div>Date / time: ____________________</div>
          </Signature>
        ))}
      </Signatures>
    ),
  };
}
