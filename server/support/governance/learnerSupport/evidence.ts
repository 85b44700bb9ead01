import type {
  DomainEvidence,
  EvidenceDomain,
} from '../../../../src/support/governance/learner-support/records.ts';
import type { Database } from '../../../core/database.ts';
import { digest } from '../../../core/request.ts';
import { familyEvidence, healthEvidence, incidentEvidence } from './careEvidence.ts';
import {
  assessmentEvidence,
  attendanceEvidence,
  libraryEvidence,
  participationEvidence,
} from './classEvidence.ts';
import type { Signs } from './rules.ts';
import type { SupportScope } from './scope.ts';

export type Evidence = { summary: string; records: number; signs?: Signs };

/** What one part of the school's records says of learners; whom it doesn't name has none. */
export type EvidenceReader = {
  /** Null where that means that the reader may not know of the learner. */
  none: string | null;
  isOpen?(scope: SupportScope): boolean;
  /** All that the answer follows from beside the records: readers for whom this is the same share it. */
  uses: (keyof SupportScope)[];
  read(db: Database, scope: SupportScope): Map<number, Evidence>;
};

const readers: Record<EvidenceDomain, EvidenceReader> = {
  attendance: attendanceEvidence,
  assessment: assessmentEvidence,
  anecdotal: incidentEvidence,
  health: healthEvidence,
  family: familyEvidence,
  library: libraryEvidence,
  participation: participationEvidence,
};

const closed: DomainEvidence = { summary: 'Not open to your account', records: null };

export type LearnerEvidence = { evidence: Record<EvidenceDomain, DomainEvidence>; signs: Signs };

/** Each domain is gone through again only when one of its own records has changed. */
export function evidenceBy(db: Database, scope: SupportScope): (learner: number) => LearnerEvidence {
  const read = (Object.keys(readers) as EvidenceDomain[]).map((domain) => {
    const { none, isOpen = () => true, uses, read } = readers[domain];
    const key = digest(JSON.stringify(uses.map((name) => scope[name])));
    const found = isOpen(scope)
      ? db.remembered(`support ${domain} ${key}`, () => read(db, scope), scope.recent.end)
      : null;
    return { domain, found, nothing: found && none ? { summary: none, records: 0 } : closed };
  });
  return (learner) => {
    const evidence = {} as LearnerEvidence['evidence'];
    const signs: Signs = {};
    for (const { domain, found, nothing } of read) {
      const own = found?.get(learner);
      evidence[domain] = own ? { summary: own.summary, records: own.records } : nothing;
      Object.assign(signs, own?.signs);
    }
    return { evidence, signs };
  };
}
