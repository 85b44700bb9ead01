/*
 * Tells above the loans what limits their use: families may only look on, and borrowing and
 * returning depend on the location of the device.
 */
import { MapPin } from 'lucide-react';
import { withheldText } from '@/app/secureAddress';
import { useWorkspace } from '@/app/shell/workspace';
import { Notice } from '@/app/ui/Notice';

export function LoanNotices({ isFamily }: { isFamily: boolean }) {
  const { school } = useWorkspace().nimbraContext;
  // A text from withheldText takes the place of the advice to turn on location. If the context has
  // no school, the sentence still ends with “school geofence”.
  return (
    <>
      {isFamily && (
        <Notice title="Parent / guardian view-only access">
          You can review the linked learner's library records. Only the learner can submit, acknowledge,
          cancel, or return a borrowing record.
        </Notice>
      )}
      <Notice icon={MapPin} title="School location required">
        {withheldText('your location') ?? 'Turn on precise location.'} Library borrowing and return
        transactions are accepted only while this device is within the{' '}
        {school?.school_name ?? school?.name ?? 'school'} geofence.
      </Notice>
    </>
  );
}
