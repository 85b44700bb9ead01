import { directoryPersonName } from '@/app/personNames';
import { withHeld } from '@/app/ui/heldChoice';
import type { AssignablePerson, InterventionFinding, InterventionRecord } from './records';

export type InterventionForm = Omit<
  InterventionRecord,
  'id' | 'assigned_to' | 'assigned_name' | 'finding_title' | 'evidence_used'
> & {
  id?: number;
  finding_title?: string;
  assigned_name?: string | null;
  /** As the choice writes it: empty for nobody. */
  assigned_to: string;
  evidence_used: string[];
};

export const interventionFormDefaults: InterventionForm = {
  finding_id: '',
  action_taken: '',
  assigned_to: '',
  target_date: '',
  supporting_notes: '',
  follow_up_result: '',
  status: 'open',
  evidence_used: [],
};

/** A text that isn't the JSON of a list is the evidence itself. */
export function evidenceList(evidence: InterventionRecord['evidence_used']): string[] {
  if (typeof evidence !== 'string') return evidence ?? [];
  try {
    const list: unknown = JSON.parse(evidence);
    if (Array.isArray(list)) return list.map(String);
  } catch {
    // Shown as it is.
  }
  return evidence ? [evidence] : [];
}

export const formForFinding = ({
  id,
  title,
  explanation,
  detected,
}: InterventionFinding): InterventionForm => ({
  ...interventionFormDefaults,
  finding_id: id,
  evidence_used: [explanation || detected || title],
});

export const formForIntervention = (intervention: InterventionRecord): InterventionForm => ({
  ...interventionFormDefaults,
  ...intervention,
  assigned_to: String(intervention.assigned_to ?? ''),
  evidence_used: evidenceList(intervention.evidence_used),
});

/**
 * The findings of today, and the one that a recorded intervention is about: once it is mended, its result is still to be
 * noted. A new intervention needs a finding that still stands.
 */
export function findingsFor(findings: InterventionFinding[], form: InterventionForm): InterventionFinding[] {
  const { id: recorded, finding_id, finding_title } = form;
  const isListed = !recorded || findings.some(({ id }) => id === finding_id);
  return isListed ? findings : [{ id: finding_id, title: finding_title || finding_id }, ...findings];
}

/** Who may be asked, and who was: an account that is closed since still stands beside its intervention. */
export function assigneesFor(people: AssignablePerson[], { assigned_to, assigned_name }: InterventionForm) {
  const choices = people.map(({ id, position, ...person }) => ({
    value: String(id),
    label: `${directoryPersonName(person)} · ${position || 'Staff'}`,
  }));
  return withHeld(choices, assigned_to, assigned_name || 'Former staff');
}
