import { Badge } from '@/app/ui/Badge';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { NameButton } from '@/app/ui/NameButton';
import { PersonPhoto } from '@/app/ui/PersonPhoto';
import {
  classOf,
  designatedGuardians,
  drawnBranches,
  type FamilyMember,
  familyMembers,
  statusWords,
} from './familyMembers';
import type { FamilyParent, FamilyRecord } from './familyRecord';
import './FamilyTree.css';

export type FamilyPerson = { parent: FamilyParent } | { member: FamilyMember };

type Props = { record: FamilyRecord; onSelect?: (person: FamilyPerson) => void };

/** The households of a family; on the page and on paper. */
export function FamilyTree({ record, onSelect }: Props) {
  const members = familyMembers(record);
  const guardians = designatedGuardians(record.parents);
  const year = record.scope.schoolYear.label;
  return (
    <section className="family-tree" aria-label="Connected family tree">
      {drawnBranches(record).map(({ key, parents, studentIds, status }) => (
        <div className="family-tree__branch" key={key}>
          <h3>Parents and guardians</h3>
          <ul aria-label="Parents and guardians">
            {parents.map((parent) => (
              <li key={parent.id}>
                <ParentCard
                  parent={parent}
                  onSelect={() =>
                    onSelect?.({ parent: record.parents.find(({ id }) => id === parent.id) ?? parent })
                  }
                />
              </li>
            ))}
          </ul>
          {status && <p>{statusWords(status)}</p>}
          <h3 className="family-tree__descent">Learners and siblings</h3>
          <ul aria-label="Learners and siblings">
            {members
              .filter(({ id }) => studentIds.includes(id))
              .map((member) => (
                <li key={member.id}>
                  <MemberCard member={member} year={year} onSelect={() => onSelect?.({ member })} />
                </li>
              ))}
          </ul>
        </div>
      ))}
      {guardians.length > 0 && (
        <div className="family-tree__branch">
          <h3>Designated guardians · separate from mother and father</h3>
          <ul aria-label="Designated guardians">
            {guardians.map((parent) => (
              <li key={parent.id}>
                <ParentCard parent={parent} onSelect={() => onSelect?.({ parent })} />
              </li>
            ))}
          </ul>
        </div>
      )}
    </section>
  );
}

function ParentCard({ parent, onSelect }: { parent: FamilyParent; onSelect: () => void }) {
  const { id, displayName, relationshipLabels, profilePhotoReady, profile } = parent;
  const isDeceased = profile?.status === 'Deceased';
  return (
    <NameButton
      className={`family-tree__person ${isDeceased ? 'family-tree__person--past' : ''}`.trim()}
      onClick={onSelect}
    >
      <PersonPhoto parentId={id} ready={profilePhotoReady} name={displayName} />
      <span>
        <strong>{displayName}</strong>
        <small>{relationshipLabels.join(' · ') || 'Parent'}</small>
        {isDeceased && <small>Deceased</small>}
        {profile?.familyStatus && <small>{statusWords(profile.familyStatus)}</small>}
      </span>
    </NameButton>
  );
}

type MemberProps = { member: FamilyMember; year: string; onSelect: () => void };

function MemberCard({ member, year, onSelect }: MemberProps) {
  const { id, displayName, profilePhotoReady, isActive, enrollmentStatus, schoolYear, kind } = member;
  const status = isActive ? 'Active' : (enrollmentStatus ?? 'Former learner');
  return (
    <NameButton
      className={`family-tree__person ${isActive ? '' : 'family-tree__person--past'}`.trim()}
      onClick={onSelect}
    >
      <LearnerPhoto studentId={id} ready={profilePhotoReady} name={displayName} />
      <span>
        <strong>{displayName}</strong>
        <small>{classOf(member)}</small>
        <small>
          {schoolYear?.label ?? year} · {status}
        </small>
        <Badge tone={kind === 'Learner' ? 'info' : 'neutral'}>{kind}</Badge>
      </span>
    </NameButton>
  );
}
