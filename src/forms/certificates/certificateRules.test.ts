/*
 * Checks the pure rules behind certificates without drawing anything: how names, dates and tracks
 * read, which values a document takes, how files are named, which rows a filter keeps and which
 * lines stand below a teacher's name. The cases share one certificate, one learner and one
 * register, and spread them into new objects instead of changing them.
 */
import { expect, test } from 'vitest';
import { attendanceCertificateDocument, attendanceCertificateFileStem } from './certificateDocuments';
import { certificateLearnerName, formatCertificateDate, tvlTrackName } from './certificateTexts';
import type { AttendanceAwardRegister, AttendanceAwardRow, CertificateRecord } from './records';
import { filterCertificateRows, isCertificateIssuable } from './registerRows';
import { teacherLines } from './teacherLines';

const certificate: CertificateRecord = {
  id: 1,
  status: 'issued',
  serial_number: 'ATT-7',
  issued_at: '2026-10-05T07:30:00+08:00',
};
const ana: AttendanceAwardRow = { id: 7, section_id: 12, name: 'Ana Peña', eligible: true };
/**
 * The register's dates differ from the certificate's day of issue, so a test can tell from the
 * date alone which source was used.
 */
const register: AttendanceAwardRegister = {
  start_date: '2026-06-08',
  as_of_date: '2026-10-06',
  context: { school_name: 'Now' },
  items: [],
};

// A middle name that stands for "none" is dropped, and a real one shrinks to its initial. A
// learner with only a full name keeps its letter case, since capitals are applied to the name
// built from parts.
test.each([
  [{ firstname: 'Ana', middlename: 'n/a', lastname: 'Peña', suffix: 'Jr.' }, 'ANA PEÑA JR.'],
  [{ firstname: 'Ana', middlename: ' - ', lastname: 'Peña' }, 'ANA PEÑA'],
  [{ firstname: 'Ana', middlename: 'Ñora', lastname: 'Cruz' }, 'ANA Ñ. CRUZ'],
  [{ name: 'Ana Peña' }, 'Ana Peña'],
  [{}, 'Learner'],
])('%o is printed as %s', (learner, printed) => {
  expect(certificateLearnerName(learner)).toBe(printed);
});

test('dates and tracks as certificates print them', () => {
  // The late hour with its offset must not move the date to a neighbouring day.
  expect(['2027-06-14T23:30:00+08:00', ''].map(formatCertificateDate)).toEqual(['June 14, 2027', '—']);
  expect(['tvl ( Home Economics ) track', ' STEM ', null].map(tvlTrackName)).toEqual([
    'Home Economics',
    'STEM',
    '',
  ]);
});

test('an issued certificate keeps what it said at issue; a revoked one shows what holds now', () => {
  // No start or end date is in the snapshot, so the fallbacks are tested as well: the start comes
  // from the register, the end from the first ten characters of the time of issue.
  const snapshot = { lastname: 'Then', term: 2, document_context: { school_name: 'Then' } };
  const of = (status: string) =>
    attendanceCertificateDocument(
      { ...ana, lastname: 'Now', certificate: { ...certificate, status, snapshot } },
      register,
      '1',
    );
  expect(of('issued')).toMatchObject({
    issued: true,
    learner: { lastname: 'Then' },
    context: { school_name: 'Then' },
    start: '2026-06-08',
    end: '2026-10-05',
    term: 2,
  });
  // The snapshot is still attached here; the status alone makes the document pass over it. The
  // term is then the argument '1', not the stored 2.
  expect(of('revoked')).toMatchObject({
    issued: false,
    learner: { lastname: 'Now' },
    context: { school_name: 'Now' },
    end: '2026-10-06',
    issuedAt: '2026-10-06',
    term: '1',
  });
});

test('a file is named after learner and serial number, whatever the name holds', () => {
  const stemOf = (name: string) =>
    attendanceCertificateFileStem(attendanceCertificateDocument({ ...ana, name, certificate }, register, 1));
  // The slash, the " <" and the ">" each become one hyphen, while dots are kept. The last of these
  // hyphens meets the one before the serial number, hence the two in a row.
  expect(stemOf('../Ana <Peña>')).toBe('..-Ana-Peña--ATT-7');
  // The limit of 100 applies to the name alone; the serial number is added after the cut and stays
  // whole.
  expect(stemOf('é'.repeat(150))).toBe(`${'é'.repeat(100)}-ATT-7`);
});

test.each([
  [{ status: 'all' }, [1, 2, 3, 4]],
  [{ status: 'available' }, [1, 2, 3]],
  [{ status: 'eligible' }, [1, 2]],
  [{ status: 'issued' }, [2, 3]],
  [{ status: 'review' }, [4]],
  [{ section: '12' }, [1, 2]],
  [{ search: ' stem  7 ' }, [2]],
])('the filter %o keeps %o', (options, kept) => {
  // Section 112 contains the digits 12, so the section filter must compare whole ids. For the
  // search, rows 2 and 3 both have STEM, but only row 2 has a 7 in its LRN: every word has to
  // match. The serial ATT-7 in row 3 does not count.
  const rows: AttendanceAwardRow[] = [
    { ...ana, id: 1 },
    { ...ana, id: 2, certificate, section_name: 'Grade 11 STEM', lrn: '107' },
    { ...ana, id: 3, section_id: 112, eligible: false, certificate, section_name: 'STEM' },
    { ...ana, id: 4, section_id: 112, eligible: false, certificate: { ...certificate, status: 'revoked' } },
  ];
  expect(filterCertificateRows(rows, options).map(({ id }) => id)).toEqual(kept);
});

test("a row's own right to issue holds over the register's", () => {
  expect(isCertificateIssuable(ana, true)).toBe(true);
  expect(isCertificateIssuable({ ...ana, can_issue: false }, true)).toBe(false);
  expect(isCertificateIssuable({ ...ana, can_issue: true }, false)).toBe(true);
  // A learner who is not eligible passes here because the certificate is already issued, even
  // where the register gives no right to issue.
  expect(isCertificateIssuable({ eligible: false, certificate }, false)).toBe(true);
});

// Designations are split at bars and semicolons, and the class adviser's is left out in spite of
// its double space. "Department" is added only where it is lacking. Of two spellings that differ
// in case, the later one stays.
test.each([
  [{}, ['Teacher | Subject area not recorded', [], []]],
  [
    {
      position: 'Teacher II',
      subject_areas: ['Science Department'],
      designation: 'ICT Coordinator | Class  Adviser; Property Custodian',
    },
    ['Teacher II | Science Department', ['ICT Coordinator'], ['Property Custodian']],
  ],
  [
    { major_specialization: 'Mathematics', designations: ['Grade 7 Coordinator', 'grade 7 coordinator'] },
    ['Teacher | Mathematics Department', ['grade 7 coordinator'], []],
  ],
])('the lines below the name of %o', (teacher, lines) => {
  const { position, coordinatorships, otherDesignations } = teacherLines(teacher);
  expect([position, coordinatorships, otherDesignations]).toEqual(lines);
});
