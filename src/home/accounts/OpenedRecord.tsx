/*
 * Tells the person who decides what an approval would do to the records. It stands both in the
 * request list and in the approval dialog, and gives learners and teachers different warnings.
 */
import { Badge } from '@/app/ui/Badge';
import { returnText } from './accountRules';
import type { RegistrationRequest } from './records';

/** Whose record approval gives away, and what that person would hardly say otherwise. */
export function OpenedRecord({ request }: { request: RegistrationRequest }) {
  const { full_name: asked, opens, request_type, enrolls_again, namesakes } = request;
  // The name on record goes before the one typed in the request, so the warnings speak of the
  // person whose record is affected.
  const name = opens?.full_name ?? asked;
  if (request_type !== 'teacher') {
    return (
      <>
        {opens && <Badge tone="warning">This LRN belongs to {opens.full_name}</Badge>}
        {enrolls_again && <Badge tone="warning">{returnText(name)}</Badge>}
        {request.stays_in_class && (
          <span>
            Approval opens the account, and leaves {name} in {request.from_section_name}
          </span>
        )}
      </>
    );
  }
  // No record and no one of that name: a new person is harmless to add, so this is plain text
  // without a warning.
  if (!opens && !namesakes.length) {
    return <span>This employee ID is not on record: approval adds the person</span>;
  }
  // With namesakes the same approval could double a person. Each gets a badge with the employee ID
  // or the lack of one, and the key joins name and ID because the names alone may be equal.
  if (!opens) {
    return (
      <>
        <span>This employee ID is not on record, but the name is. Approval would add a second person</span>
        {namesakes.map(({ full_name, employee_id }) => (
          <Badge key={`${full_name} ${employee_id}`} tone="warning">
            {`${full_name}, ${employee_id ? `employee ID ${employee_id}` : 'without employee ID'}`}
          </Badge>
        ))}
      </>
    );
  }
  // From here on the employee ID has a record. The two flags mark where the request differs from
  // it.
  const { full_name, email, other_firstname, other_email } = opens;
  return (
    <>
      <span>
        Opens the record of {full_name} · {email || 'no e-mail address on record'}
      </span>
      {other_firstname && <Badge tone="warning">Another first name</Badge>}
      {other_email && <Badge tone="warning">Another e-mail address</Badge>}
    </>
  );
}
