/*
 * Lets a learner's family details be submitted and shows the family tree on record below them. One
 * load serves both halves: the form calls its reload after a submission, and the tree draws
 * whatever that load holds.
 */
import { useLoad } from '@/app/http/useLoad';
import { FamilyDetailsForm, type LearnerOfFamily } from '@/app/prompts/FamilyDetailsForm';
import { Card } from '@/app/ui/Card';
import { StatePanel } from '@/app/ui/StatePanel';
import { getLearnerFamily } from '@/family/api';
import { FamilyTreeView } from '@/family/FamilyTreeView';
import { familyTreeState } from '@/family/familyFailure';
import type { OwnProfile } from '../records';
import './ServicePanels.css';

type Props = { profile: Pick<OwnProfile, 'student_id' | 'school_id' | 'school_year_id'> };

export function FamilyTreePanel({ profile: { student_id, school_id, school_year_id } }: Props) {
  // The check stands outside Family so that its load starts with all three ids at hand. Hooks
  // can't be skipped within one component.
  if (!student_id || !school_id || !school_year_id) return null;
  return <Family student_id={student_id} school_id={school_id} school_year_id={school_year_id} />;
}

function Family(learner: LearnerOfFamily) {
  // What is left in `scope` is the school and the school year, which both the request and the tree
  // view need. The dependencies below name the ids because `scope` is a new object on each render.
  const { student_id, ...scope } = learner;
  const family = useLoad(
    (signal) => getLearnerFamily(student_id, { scope, signal }),
    [student_id, scope.school_id, scope.school_year_id],
    { fallback: 'Your family tree could not be loaded.' },
  );
  return (
    <div className="family-panels">
      <Card>
        <FamilyDetailsForm profile={learner} onSubmitted={family.reload} />
      </Card>
      <Tree family={family} scope={scope} />
    </div>
  );
}

/**
 * Derived from the loader, so a change to what getLearnerFamily returns shows up here at compile
 * time.
 */
type TreeProps = {
  family: ReturnType<typeof useLoad<Awaited<ReturnType<typeof getLearnerFamily>>>>;
  scope: Omit<LearnerOfFamily, 'student_id'>;
};

function Tree({ family, scope }: TreeProps) {
  const { data, error, loading, reload } = family;
  // Not-found is tested before the error, or a family that isn't on record could end as an error
  // panel.
  const state = familyTreeState(family);
  // Nobody is on record yet: the form above is the way to name them.
  if (state.notFound) return null;
  // With data from an earlier load an error falls through to the tree view, which gets the state
  // and the retry.
  if (error && !data) {
    return <StatePanel type="error" compact message={error} onRetry={reload} retrying={loading} />;
  }
  return (
    <FamilyTreeView
      inline
      state={state}
      selection={{
        schoolId: scope.school_id,
        schoolYearId: scope.school_year_id,
        parentId: data?.parent.id,
      }}
      onRetry={reload}
    />
  );
}
