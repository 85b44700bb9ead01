import { Badge } from '@/app/ui/Badge';
import { Card } from '@/app/ui/Card';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { PersonPhoto } from '@/app/ui/PersonPhoto';
import { StatePanel } from '@/app/ui/StatePanel';
import type { FamilyChild, FamilyParent, FamilyRecord, FamilySibling } from './familyRecord';
import './FamilyTreeView.css';

type Props = {
  state: {
    loading: boolean;
    error: string;
    detail: FamilyRecord | null;
    forbidden?: boolean;
    notFound?: boolean;
  };
  /** What the record must be about: another one that arrived late is not shown. */
  selection: { schoolId: number; schoolYearId: number; parentId?: number };
  onRetry: () => void;
  /** On a page instead of in a dialog. */
  inline: true;
};

/** A learner's family: parents and guardians above, the learner and the siblings below, the eldest first. */
export function FamilyTreeView({ state, selection, onRetry }: Props) {
  const { loading, error, detail, forbidden, notFound } = state;
  if (loading) return <StatePanel compact title="Loading family link" />;
  if (forbidden) {
    return <StatePanel type="forbidden" compact title="Family tree is unavailable" message={error} />;
  }
  if (notFound || (!error && !detail)) {
    return (
      <StatePanel
        type="empty"
        compact
        title="No linked family record"
        message="No authorized parent or guardian relationship is recorded for this learner in the selected school year."
      />
    );
  }
  if (error || !detail) return <StatePanel type="error" compact message={error} onRetry={onRetry} />;
  const { scope, parent, parents, children, siblings } = detail;
  const isCurrent =
    scope.school.id === selection.schoolId &&
    scope.schoolYear.id === selection.schoolYearId &&
    parent.id === selection.parentId;
  if (!isCurrent) return <StatePanel type="error" compact title="Family record is stale" onRetry={onRetry} />;
  const younger = [...siblings].sort((one, other) => (one.ageOrder ?? 999) - (other.ageOrder ?? 999));
  return (
    <Card eyebrow={`${scope.school.name} · ${scope.schoolYear.name}`} title="Family tree">
      <div className="family-tree">
        <ul aria-label="Parents and guardians">
          {parents.map((person) => (
            <Parent key={person.id} parent={person} />
          ))}
        </ul>
        <ul aria-label="Learners of the family">
          {children.map((child) => (
            <Learner key={child.id} learner={child} kind="Learner" />
          ))}
          {younger.map((sibling) => (
            <Learner key={sibling.id} learner={sibling} kind={sibling.siblingType} />
          ))}
        </ul>
      </div>
    </Card>
  );
}

function Parent({ parent }: { parent: FamilyParent }) {
  const { id, displayName, relationshipLabels, contacts, profilePhotoReady } = parent;
  return (
    <li className="family-tree__person">
      <PersonPhoto parentId={id} ready={profilePhotoReady} name={displayName} />
      <div>
        <strong>{displayName}</strong>
        <p>{relationshipLabels.join(' · ')}</p>
        {contacts.map(({ type, value }) => (
          <a key={value} href={`${type === 'phone' ? 'tel' : 'mailto'}:${value}`}>
            {value}
          </a>
        ))}
      </div>
    </li>
  );
}

function Learner({ learner, kind }: { learner: FamilyChild | FamilySibling; kind: string }) {
  return (
    <li className="family-tree__person">
      <LearnerPhoto studentId={learner.id} ready={learner.profilePhotoReady} name={learner.displayName} />
      <div>
        <strong>{learner.displayName}</strong> <Badge>{kind}</Badge>
        <p>
          {learner.grade.name} · {learner.section.name}
        </p>
      </div>
    </li>
  );
}
