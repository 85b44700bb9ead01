import type { AuthorizationDecision } from './records';

/** How the account was linked to the class, the load and the learner that it asked for. */
export function linksOf({
  section_id,
  teacher_load_id,
  relationship_evidence: links,
}: Pick<AuthorizationDecision, 'section_id' | 'teacher_load_id' | 'relationship_evidence'>) {
  const section = links.advisory_section
    ? 'Current adviser'
    : links.authorized_section
      ? 'Authorized scope'
      : section_id
        ? 'Not authorized'
        : 'Not applicable';
  const load =
    links.teacher_load_assigned === true ? 'Assigned' : teacher_load_id ? 'Not assigned' : 'Not applicable';
  const person = links.learner_identity
    ? 'Matching learner identity'
    : links.family_relationship
      ? 'Verified family relationship'
      : 'No learner relationship used';
  return { section, load, person };
}
