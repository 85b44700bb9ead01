import { namePartsIn } from '@/app/personNames';
import type { BorrowingRequest } from '../borrowing/api';
import type { Signatory } from './slipParts';

const sameName = (one: string, other: string) =>
  one.trim().toLocaleLowerCase('en-PH') === other.trim().toLocaleLowerCase('en-PH');

/** Who signs for borrowed equipment; a custodian who is also the teacher signs once. */
export function inventorySignatories(request: Partial<BorrowingRequest>): Signatory[] {
  const { schedule, custodian_name } = request;
  const teacherText = request.supervising_teacher_name || schedule?.teacher_name;
  const teacher =
    namePartsIn(request, 'supervising_teacher') ?? namePartsIn(schedule, 'teacher') ?? teacherText;
  const hasCustodian = Boolean(custodian_name?.trim()) && !sameName(custodian_name ?? '', teacherText ?? '');
  return [
    { name: request.borrower_name, role: 'Student Borrower' },
    { name: teacher, role: hasCustodian ? 'Subject Teacher' : 'Subject Teacher / Custodian' },
    ...(hasCustodian ? [{ name: custodian_name, role: 'Workshop / Laboratory Custodian' }] : []),
  ];
}
