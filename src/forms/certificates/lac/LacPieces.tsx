/*
 * Supplies the parts from which a certificate is listed: the teacher with a tick box, the badges
 * of its standing, and a button to view it. The teacher's name and the view button both lead to
 * the preview of the page, while ticks go to the selection that the page holds. All state
 * therefore stays outside these parts.
 */
import { Eye } from 'lucide-react';
import { Badge } from '@/app/ui/Badge';
import { IconButton } from '@/app/ui/IconButton';
import { NameButton } from '@/app/ui/NameButton';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import type { LacItem } from '../records';
import { SelectBox } from '../SelectBox';
import { lacTypeOf } from './lacRules';
import type { LacCertificates } from './useLacCertificates';
import './LacPieces.css';

/**
 * Both belong together: the item has to be one that the selection and preview of this page can
 * take.
 */
type Props = { page: LacCertificates; item: LacItem };

/** The teacher, who opens the certificate. */
export function LacTeacher({ page, item }: Props) {
  // Only a manager gets a label for the box; for others the label is false. A photo counts as
  // ready unless it is expressly marked false, so a missing mark still lets it show.
  const { selection, manages, preview } = page;
  return (
    <SelectBox
      label={manages && `Select ${item.name} ${lacTypeOf(item)}`}
      checked={selection.has(item)}
      onChange={() => selection.toggle(item)}
    >
      <NameButton onClick={() => preview(item)}>
        <PersonIdentityCell
          type="teacher"
          accountId={item.id}
          ready={item.profile_photo_ready !== false}
          name={item.name}
          meta={item.employee_id ?? ''}
        />
      </NameButton>
    </SelectBox>
  );
}

/** What the certificate is for, and whether it can be downloaded. */
export function LacStanding({ item, withSerial = true }: { item: LacItem; withSerial?: boolean }) {
  // Without a profile record this reads 0%, whereas a missing participation percentage reads 100%.
  // The approved and pending badges are tested apart from each other, so an item may carry both.
  const profile = `Profile ${item.profile_completion?.percentage ?? 0}%`;
  return (
    <div className="lac-standing">
      <Badge tone="info">
        {lacTypeOf(item) === 'facilitator'
          ? 'Appreciation · Facilitator'
          : `${item.completion_percentage ?? 100}% participation`}
      </Badge>
      {withSerial && item.certificate && <span>{item.certificate.serial_number}</span>}
      {item.topic && <small>{item.topic}</small>}
      {item.eligibility_overridden && <Badge tone="success">Admin approved · {profile}</Badge>}
      {!item.can_download && <Badge tone="warning">Pending approval · {profile}</Badge>}
    </div>
  );
}

/**
 * The label names the teacher, since the title alone would sound the same in each row.
 */
export function ViewCertificate({ page, item }: Props) {
  return (
    <IconButton
      icon={Eye}
      title="View certificate"
      label={`View certificate for ${item.name}`}
      onClick={() => page.preview(item)}
    />
  );
}
