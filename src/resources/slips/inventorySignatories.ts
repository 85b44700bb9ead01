/*
 * Decides who signs an inventory slip and in which role, with the borrower first. The teacher's
 * role is worded by whether a separate custodian signs as well.
 */
import { namePartsIn } from '@/app/personNames';
import type { BorrowingRequest } from '../borrowing/api';
import type { Signatory } from './slipParts';

const sameName = (one: string, other: string) =>
  one.trim().toLocaleLowerCase('en-PH') === other.trim().toLocaleLowerCase('en-PH');

/** Who signs for borrowed equipment. A custodian who is also the teacher signs once; one chosen alone signs without the teacher. */
export function inventorySignatories(request: Partial<BorrowingRequest>): Signatory[] {
  const { schedule, custodian_name } = request;
  const teacherText = request.supervising_teacher_name || schedule?.teacher_name;
  // Name parts go before a name in one text, and the request's parts before the schedule's.
  const teacher =
    namePartsIn(request, 'supervising_teacher') ?? namePartsIn(schedule, 'teacher') ?? teacherText;
  // Case and outer spaces don't count: " ana reyes " is the same person as "Ana Reyes", so no
  // second signature is asked for.
  const hasCustodian = Boolean(custodian_name?.trim()) && !sameName(custodian_name ?? '', teacherText ?? '');
  const borrower = { name: request.borrower_name, role: 'Student Borrower' };
  // Without a separate custodian the teacher signs whatever signatory_choice says, so someone
  // always stands beside the borrower.
  if (!hasCustodian) return [borrower, { name: teacher, role: 'Subject Teacher / Custodian' }];
  const custodian = { name: custodian_name, role: 'Workshop / Laboratory Custodian' };
  return request.signatory_choice === 'custodian'
    ? [borrower, custodian]
    : [borrower, { name: teacher, role: 'Subject Teacher' }, custodian];
}
