/*
 * Checks the learners of the scope for incomplete profiles, families that can't be reached and
 * people who are on record twice. The three checks start from classLearners, and two of them
 * narrow it to keptSections, where personal data may be used. profileCompletions does the counting
 * for the profile check, and learnerRules decides which rules a viewer gets.
 */
import { plainText } from '../../../src/app/textSearch.ts';
import { completionSummary } from '../../../src/app/ui/completion.ts';
import { learnerCompletion } from '../../../src/directory/learnerCompletion.ts';
import { givenName } from '../../app/samePerson.ts';
import { groupedBy } from '../../core/lists.ts';
import { otherInformation } from '../../directory/otherInformation.ts';
import { type ClassLearner, classLearners } from './classLearners.ts';
import { termResults } from './healthRules.ts';
import { type Checked, type Found, type Rule, type Scope, tally } from './rule.ts';

const of = ({ id, name, section_id, section_name }: ClassLearner) => ({
  entity: name,
  path: `/students/${id}`,
  section_id,
  section_name,
});

/** Of the learner's own profile, how much is there and what is missing; the details of later terms are left out. */
export function profileCompletions(scope: Scope) {
  const results = termResults(scope);
  const terms = scope.terms.map(({ term }) => term);
  return classLearners(scope).map((learner) => {
    // The birthdate is taken out first and put back only for keptSections, together with the state
    // of the other information. Elsewhere both keys are absent, not empty, so that a missing
    // birthdate isn't named to someone who may not know of it.
    const { birthdate, ...open } = learner;
    const kept = scope.keptSections.has(learner.section_id)
      ? { birthdate, other_info_completed: otherInformation(learner).completed }
      : {};
    // An empty list of terms keeps health measurements out of the profile of a learner whose
    // section is not in healthSections.
    const fields = learnerCompletion(
      { ...open, ...kept, profile_photo_ready: learner.has_photo },
      results.get(learner.id),
      scope.healthSections.has(learner.section_id) ? terms : [],
    );
    const { missing, ...summary } = completionSummary(fields);
    return { learner, ...summary, missing: missing.map(({ label }) => label) };
  });
}

function incompleteProfiles(scope: Scope): Checked {
  const sum = tally();
  const found: Found[] = [];
  for (const { learner, completed, total, missing, percentage } of profileCompletions(scope)) {
    // The tally counts details, not learners: a profile with 12 of 15 details adds 15 and 12,
    // which leaves 3 missing but gives one finding. That is why missing may exceed the number of
    // findings for this rule.
    sum.add(learner, total, completed);
    if (missing.length === 0) continue;
    found.push({
      ...of(learner),
      id: `profile-${learner.id}`,
      explanation: `Not on record: ${missing.join(', ')}.`,
      completeness: percentage,
    });
  }
  return { counts: sum.counts(), found };
}

/**
 * Both checks that speak of guardians and birthdates must start from this list and not from
 * classLearners.
 */
const keptLearners = (scope: Scope) =>
  classLearners(scope).filter(({ section_id }) => scope.keptSections.has(section_id));

function unreachableFamilies(scope: Scope): Checked {
  const sum = tally();
  const found: Found[] = [];
  for (const learner of keptLearners(scope)) {
    sum.add(learner, 1, learner.has_guardian ? 1 : 0);
    if (learner.has_guardian) continue;
    found.push({
      ...of(learner),
      id: `family-${learner.id}`,
      explanation: 'No parent or guardian with a contact number is on record.',
    });
  }
  return { counts: sum.counts(), found };
}

function sameLearners(scope: Scope): Checked {
  const sum = tally();
  const found: Found[] = [];
  // The key joins last name, given name and birthdate after evening out their spelling, so that
  // “Maria Teresa Dela Cruz” and “Ma. Teresa De la Cruz” with one birthdate fall into the same
  // group.
  const people = groupedBy(keptLearners(scope), ({ firstname, lastname, birthdate }) =>
    [plainText(lastname), givenName(firstname), birthdate].join(),
  );
  for (const [learner, ...others] of people.values()) {
    // One record of a group is too many, however large the group is: three records of one person
    // add 3 expected and 2 present, to match the one finding. The group is booked on the section
    // of its first learner, whose id also forms the finding's id.
    sum.add(learner, 1 + others.length, others.length === 0 ? 1 : others.length);
    if (others.length === 0) continue;
    const lrns = [learner, ...others].map(({ lrn }) => lrn).join(', ');
    found.push({
      ...of(learner),
      id: `same-${learner.id}`,
      explanation: `The same name and birthdate stand under the LRNs ${lrns}.`,
      records: 1 + others.length,
    });
  }
  return { counts: sum.counts(), found };
}

const registrars = ['Class adviser', 'Registrar'];

const profileRule: Rule = {
  key: 'learner_records',
  label: 'Learner profiles',
  domain: 'records',
  title: 'Incomplete learner profile',
  status: 'incomplete',
  severity: 'medium',
  reason: 'School forms, certificates and summaries take these details from the profile.',
  source: 'learner profile',
  roles: registrars,
  action: 'Ask the family for the missing details, then complete the profile.',
  module: 'learners',
  check: incompleteProfiles,
};

/** They tell of personal data. */
const keptRules: Rule[] = [
  {
    key: 'family_records',
    label: 'Reachable families',
    domain: 'records',
    title: 'Family can’t be reached',
    status: 'incomplete',
    severity: 'high',
    reason: 'In an emergency, the school must be able to call someone.',
    source: 'learner profile',
    roles: registrars,
    action: 'Link a parent or guardian to the learner and record a contact number.',
    module: 'learners',
    check: unreachableFamilies,
  },
  {
    key: 'duplicates',
    label: 'Learners on record once',
    domain: 'records',
    title: 'Learner on record twice',
    status: 'conflicting',
    severity: 'high',
    reason: 'Two records of one person count twice, and each has only a part of the grades and attendance.',
    source: 'learner record',
    roles: ['Registrar'],
    action: 'Compare the records with the birth certificates. Deactivate the one that is wrong.',
    module: 'learners',
    check: sameLearners,
  },
];

/**
 * The profile rule is for every viewer, as its check itself holds back personal data. The other
 * two need at least one section in keptSections, and otherwise don't appear among the checks.
 */
export const learnerRules = ({ keptSections }: Scope): Rule[] =>
  keptSections.size > 0 ? [profileRule, ...keptRules] : [profileRule];
