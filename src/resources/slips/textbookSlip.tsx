/*
 * Builds the slip for a textbook handed to a learner: the facts of the assignment, an inspection
 * at release and one at return, and three signatures. Both inspections use the book checklist, so
 * they can be compared box by box. The link and the QR image are made from the same assignment,
 * and the builder is asynchronous only because of the image. SlipSheet lays out the result.
 */
import { formatInventoryDate } from '../inventory/formats';
import type { LibraryAssignment } from '../library/api';
import type { SlipDocument } from './slipDocument';
import { ConditionChecklist, lostRemarks, Remarks, signatureSection } from './slipParts';
import { transactionQrDataUrl, transactionVerificationUrl } from './transactionQr';

/** What a learner signs on getting a textbook and on giving it back. */
export async function buildTextbookSlip(
  assignment: Partial<LibraryAssignment> & { title?: string | null },
  school: SlipDocument['school'] = {},
): Promise<SlipDocument> {
  // Conditions come in pairs: release_condition goes before condition, and return_condition before
  // student_return_condition. They tick boxes only where the stored checklist has no tick of its
  // own. With nothing stored and no return_condition, a student's "poor" ticks "Other damage" at
  // return.
  const { release_condition, condition, student_return_condition, return_condition } = assignment;
  // Grade and section are joined from whatever is there: 7 and "A" give "Grade 7 A", and "A" alone
  // stays "A". With neither, the value is null, which prints as a dash.
  const { grade_level, section_name } = assignment;
  // Empty remarks count as missing, so the student's own are used then. For a lost book they
  // follow "Recorded as lost"; for any other, "None" stands where both are empty.
  const returnRemarks = assignment.remarks || assignment.student_return_remarks;
  // A missing id shows as 0 here and in the link alike. The roles of the signatories below serve
  // as React keys, so they must differ from each other.
  return {
    title: 'Textbook Assignment and Return Slip',
    subtitle: `${assignment.book_title || assignment.title || 'Learning resource'} · Transaction #${assignment.id ?? 0}`,
    school,
    qrDataUrl: await transactionQrDataUrl('library', assignment),
    verificationUrl: transactionVerificationUrl('library', assignment),
    meta: [
      ['Learner / assignee', assignment.student_name],
      ['LRN', assignment.lrn],
      [
        'Grade / section',
        [grade_level && `Grade ${grade_level}`, section_name].filter(Boolean).join(' ') || null,
      ],
      ['Subject', assignment.subject_name],
      ['Book number', assignment.book_number],
      ['ISBN', assignment.isbn],
      ['Assignment date', formatInventoryDate(assignment.assigned_date)],
      ['Due date', formatInventoryDate(assignment.return_due_date)],
      ['Return date', formatInventoryDate(assignment.returned_date)],
    ],
    sections: [
      {
        title: 'Assignment / release inspection',
        content: (
          <>
            <ConditionChecklist
              heading="Condition checklist at assignment / release"
              kind="book"
              stored={assignment.release_condition_checklist}
              condition={release_condition || condition}
            />
            <Remarks>{assignment.release_remarks || 'None'}</Remarks>
          </>
        ),
      },
      {
        // What the library finds counts more than what was reported on bringing the book.
        title: 'Return inspection',
        content: (
          <>
            <ConditionChecklist
              heading="Condition checklist at return"
              kind="book"
              stored={assignment.return_condition_checklist}
              condition={return_condition || student_return_condition}
            />
            <Remarks>
              {assignment.status === 'lost' ? lostRemarks(returnRemarks) : returnRemarks || 'None'}
            </Remarks>
          </>
        ),
      },
      signatureSection([
        { name: assignment.student_name, role: 'Learner / Assignee' },
        { name: assignment.issuing_teacher_name, role: 'Assigned Subject Teacher' },
        { name: assignment.librarian_name, role: 'Librarian / Learning Resource Coordinator' },
      ]),
    ],
  };
}
