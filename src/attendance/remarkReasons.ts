import { sf2AbsenceReasons } from '@/forms/sf2Reasons';

/** The remark suggestions: the official reasons, with the apostrophe that a keyboard types and stored remarks hold. */
export const attendanceRemarkReasons = sf2AbsenceReasons.map((reason) => reason.replace('’', "'"));
