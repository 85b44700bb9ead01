import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import type { GeofencePolicy } from './api';
import { checkGeofence, distanceText } from './geofence';
import { type GeofenceDraft, policyOf } from './geofenceDraft';

/** Asks before the school's boundary leaves out where its centre was: the button may have been pressed at home. */
export function useMoveQuestion(policy: Partial<GeofencePolicy>) {
  const { confirmAction, confirmationModal } = useConfirmDialog();
  return {
    moveQuestion: confirmationModal,
    async mayMove(draft: GeofenceDraft): Promise<boolean> {
      const { distanceMeters, inside } = checkGeofence({ ...policy, accuracy_meters: 0 }, policyOf(draft));
      if (distanceMeters === null || inside) return true;
      return confirmAction({
        text: `Move the school by ${distanceText(distanceMeters)}?`,
        confirmLabel: 'Move',
      });
    },
  };
}
