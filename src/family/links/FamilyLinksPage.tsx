/*
 * Picks what an account gets to see of family links: a refusal, its own family or the directory.
 */
import { useWorkspace } from '@/app/shell/workspace';
import { StatePanel } from '@/app/ui/StatePanel';
import { FamilyDirectory } from './FamilyDirectory';
import { OwnFamilyLinks } from './OwnFamilyLinks';

/** Staff look up the families of their learners; learners and parents see their own. */
export function FamilyLinksPage() {
  const { access } = useWorkspace();
  if (!access.canViewFamilyLinks) {
    return (
      <StatePanel
        type="forbidden"
        wholePage
        title="Family Links is not assigned to this account"
        message="No active learner relationship or authorized school-record scope is assigned to this account for the selected school year."
      />
    );
  }
  // This comes before the directory, so a student or family account gets its own view even if it
  // also manages records or is an adviser.
  if (access.isStudent || access.isFamily) return <OwnFamilyLinks />;
  return <FamilyDirectory canEdit={access.canManageRecords || access.isAdviser} />;
}
