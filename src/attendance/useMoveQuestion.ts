import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import type { GeofencePolicy } from './api';
import { checkGeofence, distanceText } from './geofence';
import { type GeofenceDraft, policyOf } from './geofenceDraft';

/** The grounds of a school are smaller: whoever moves it farther may have pressed the button at home. */
const farMeters = 1000;

/** Asks before the school's boundary is saved far from where it was. */
export function useMoveQuestion(policy: Partial<GeofencePolicy>) {
  const { confirmAction, confirmationModal } = useConfirmDialog();
  return {
    moveQuestion: confirmationModal,
    async mayMove(draft: GeofenceDraft): Promise<boolean> {
      const { distanceMeters } = checkGeofence({ ...policyOf(draft), accuracy_meters: 0 }, policy);
      if (distanceMeters === null || distanceMeters < farMeters) return true;
      return confirmAction({
        text: `Move the school by ${distanceText(distanceMeters)}?`,
        confirmLabel: 'Move',
      });
    },
  };
}
