import type { PersonName } from '@/papers/signatoryName';
import type { BorrowingRequest } from '../borrowing/api';
import type { Signatory } from './slipParts';

const sameName = (one: string, other: string) =>
  one.trim().toLocaleLowerCase('en-PH') === other.trim().toLocaleLowerCase('en-PH');

const isNamed = ({ firstname, middlename, lastname }: PersonName) =>
  Boolean(firstname || middlename || lastname);

/** Who signs for borrowed equipment; a custodian who is also the teacher signs once. */
export function inventorySignatories(request: Partial<BorrowingRequest>): Signatory[] {
  const { schedule, custodian_name } = request;
  const supervisor: PersonName = {
    firstname: request.supervising_teacher_firstname,
    middlename: request.supervising_teacher_middlename,
    lastname: request.supervising_teacher_lastname,
    suffix: request.supervising_teacher_suffix,
  };
  const scheduled: PersonName = {
    firstname: schedule?.teacher_firstname,
    middlename: schedule?.teacher_middlename,
    lastname: schedule?.teacher_lastname,
    suffix: schedule?.teacher_suffix,
  };
  const teacherText = request.supervising_teacher_name || schedule?.teacher_name;
  const teacher = [supervisor, scheduled].find(isNamed) ?? teacherText;
  const hasCustodian = Boolean(custodian_name?.trim()) && !sameName(custodian_name ?? '', teacherText ?? '');
  return [
    { name: request.borrower_name, role: 'Student Borrower' },
    { name: teacher, role: hasCustodian ? 'Subject Teacher' : 'Subject Teacher / Custodian' },
    ...(hasCustodian ? [{ name: custodian_name, role: 'Workshop / Laboratory Custodian' }] : []),
  ];
}
