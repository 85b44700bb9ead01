/*
 * Turns permissions and review states into the flags that decide which actions a measurement
 * offers.
 */
import type { HealthMeasurement, HealthPermissions } from '../records';

/** What the viewer may do with a measurement. The server decides again. */
export function rightsOf(
  record: HealthMeasurement,
  history: HealthMeasurement[],
  permissions: HealthPermissions,
) {
  const { can_edit_scoped, can_self_measure, can_review_measurements, can_manage_health } = permissions;
  const isReviewer = can_review_measurements || can_manage_health;
  const isPending = ({ review_status }: HealthMeasurement) => review_status === 'pending';
  // True for a record that is pending itself and for one that a pending record revises.
  const waits = history.some(
    (other) => isPending(other) && (other.id === record.id || other.revises === record.id),
  );
  // can_edit_scoped allows editing even while a change waits or no updates are left; those
  // conditions bind can_self_measure alone.
  return {
    canEdit: can_edit_scoped || (can_self_measure && record.self_edits_remaining > 0 && !waits),
    canReview: isReviewer && isPending(record),
    canReset: isReviewer,
    canDelete: can_edit_scoped,
  };
}
