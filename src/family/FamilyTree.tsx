/*
 * Draws a family record as cards: a block for each branch, with parents above learners, and a last
 * block for designated guardians if the record has some. Helpers from familyMembers turn the
 * record into members and branches, and FamilyTree joins the two by learner id. The three kinds of
 * card differ in what they print but share PersonCard, which puts photo and text on one button. A
 * press goes back to the owner as a FamilyPerson through onSelect; no state is kept here.
 */
import type { CSSProperties, ReactNode } from 'react';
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
  isGuardian,
  statusWords,
} from './familyMembers';
import { familyPhotoAccent } from './familyPhotoAccent';
import type { FamilyParent, FamilyRecord } from './familyRecord';
import './FamilyTree.css';

/**
 * The key tells the two kinds apart, so a receiver can narrow with a test such as 'member' in
 * person.
 */
export type FamilyPerson = { parent: FamilyParent } | { member: FamilyMember };

type Props = {
  record: FamilyRecord;
  /** Left out on paper, where nothing can be opened. */
  onSelect?: (person: FamilyPerson) => void;
};

/** The households of a family, the parents above their children. */
export function FamilyTree({ record, onSelect }: Props) {
  const members = familyMembers(record);
  const year = record.scope.schoolYear.label;
  // Without onSelect this yields undefined instead of a function, and the parent and guardian
  // cards take that as the sign to leave out their line about details. A parent drawn in a branch
  // is looked up by id in record.parents before it is handed on, so the receiver gets the record's
  // own entry; the branch's object is only the fallback.
  const opens = (person: FamilyPerson) => onSelect && (() => onSelect(person));
  return (
    <section className="family-tree" aria-label="Connected family tree">
      {drawnBranches(record).map(({ key, parents, studentIds, status }) => {
        // Filtering keeps the order of members, not that of studentIds, and an id without a member
        // draws nothing. The position in this list also decides how high a sibling stands.
        const own = members.filter(({ id }) => studentIds.includes(id));
        return (
          <div className="family-tree__branch" key={key}>
            <h4>Parents and guardians</h4>
            <ul aria-label="Parents and guardians">
              {parents.map((parent) => (
                <li key={parent.id}>
                  <ParentCard
                    parent={parent}
                    onOpen={opens({ parent: record.parents.find(({ id }) => id === parent.id) ?? parent })}
                  />
                </li>
              ))}
            </ul>
            {status && <p>{statusWords(status)}</p>}
            <h4 className="family-tree__descent">Learners and siblings</h4>
            <ul aria-label="Learners and siblings">
              {own.map((member, index) => (
                <li key={member.id}>
                  <MemberCard
                    member={member}
                    year={year}
                    after={own.length - index - 1}
                    onOpen={opens({ member })}
                  />
                </li>
              ))}
            </ul>
          </div>
        );
      })}
      {record.parents.some(isGuardian) && (
        <div className="family-tree__branch family-tree__branch--guardians">
          <h4>Designated guardians · separate from mother and father</h4>
          <ul aria-label="Designated guardians">
            {designatedGuardians(record.parents).map((parent) => (
              <li key={parent.id}>
                <GuardianCard parent={parent} onOpen={opens({ parent })} />
              </li>
            ))}
          </ul>
        </div>
      )}
    </section>
  );
}

type Open = { onOpen?: () => void };
type CardProps = Open & {
  isPast?: boolean;
  className?: string;
  style?: CSSProperties;
  photo: ReactNode;
  children: ReactNode;
};

/**
 * Absent parts leave extra spaces inside the class string, which class matching ignores; trim only
 * tidies the ends.
 */
function PersonCard({ isPast, className = '', style, photo, onOpen, children }: CardProps) {
  return (
    <NameButton
      className={`family-tree__person ${isPast ? 'family-tree__person--past' : ''} ${className}`.trim()}
      style={style}
      onClick={onOpen}
    >
      {photo}
      <span>{children}</span>
    </NameButton>
  );
}

const parentPhoto = ({ id, profilePhotoReady, displayName }: FamilyParent) => (
  <PersonPhoto parentId={id} ready={profilePhotoReady} name={displayName} onImageLoad={familyPhotoAccent} />
);

function ParentCard({ parent, onOpen }: Open & { parent: FamilyParent }) {
  const { displayName, relationshipLabels, profile } = parent;
  // A parent without a profile compares undefined with the word and so counts as living.
  const isDeceased = profile?.status === 'Deceased';
  return (
    <PersonCard isPast={isDeceased} photo={parentPhoto(parent)} onOpen={onOpen}>
      <strong>{displayName}</strong>
      <small>{relationshipLabels.join(' · ') || 'Parent'}</small>
      {isDeceased && <small>Deceased</small>}
      {profile?.familyStatus && <small>{statusWords(profile.familyStatus)}</small>}
      {onOpen && <small className="family-tree__more">View details</small>}
    </PersonCard>
  );
}

/**
 * The words "View guardian details" become part of the button's accessible name, by which the
 * tests tell this card from a ParentCard of the same person.
 */
function GuardianCard({ parent, onOpen }: Open & { parent: FamilyParent }) {
  return (
    <PersonCard photo={parentPhoto(parent)} onOpen={onOpen}>
      <strong>{parent.displayName}</strong>
      <small>{parent.relationshipLabels.join(' · ')}</small>
      {onOpen && <small className="family-tree__more">View guardian details</small>}
    </PersonCard>
  );
}

type MemberProps = Open & {
  member: FamilyMember;
  year: string;
  /** How many stand behind in the same row: elder siblings stand a little higher. */
  after: number;
};

/**
 * A sibling is lifted 4px for each member after it in the row, up to 16px. In a row of six
 * siblings, after runs 5, 4, 3, 2, 1, 0 and the lifts are 16, 16, 12, 8, 4, 0. The number reaches
 * the stylesheet as the custom property --family-lift, which other learners don't get.
 */
function MemberCard({ member, year, after, onOpen }: MemberProps) {
  const { id, displayName, profilePhotoReady, isActive, enrollmentStatus, schoolYear, kind } = member;
  // isActive wins over enrollmentStatus, which is read only for learners who are not active; null
  // or undefined there becomes "Former learner".
  const status = isActive ? 'Active' : (enrollmentStatus ?? 'Former learner');
  // The presence of the key decides, not its value, so building a member with siblingType set to
  // undefined would still make it a sibling here.
  const isSibling = 'siblingType' in member;
  return (
    <PersonCard
      isPast={!isActive}
      className={isSibling ? 'family-tree__person--sibling' : ''}
      style={isSibling ? { '--family-lift': `${Math.min(16, after * 4)}px` } : undefined}
      photo={
        <LearnerPhoto
          studentId={id}
          ready={profilePhotoReady}
          name={displayName}
          onImageLoad={familyPhotoAccent}
        />
      }
      onOpen={onOpen}
    >
      <strong>{displayName}</strong>
      <small>{classOf(member)}</small>
      <small>
        {schoolYear?.label ?? year} · {status}
      </small>
      <Badge tone={isSibling ? 'neutral' : 'info'}>{kind}</Badge>
    </PersonCard>
  );
}
