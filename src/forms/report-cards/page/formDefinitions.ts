/*
 * Holds the wording and icon of each school form in one table, and the helpers that tell the two
 * shapes of a loaded record apart.
 */
import { BookOpenCheck, FileText, GraduationCap, type LucideIcon } from 'lucide-react';
import type { PermanentRecord, ReportForm, SchoolFormReport } from '../api';

export type FormRecord = SchoolFormReport | PermanentRecord;

type FormDefinition = {
  title: string;
  label: string;
  description: string;
  tab: string;
  icon: LucideIcon;
};

/**
 * The Record type makes the compiler ask for an entry per ReportForm; the order of the entries is
 * the order of the tabs.
 */
export const schoolFormDefinitions: Record<ReportForm, FormDefinition> = {
  sf9: {
    title: 'School Form 9',
    label: 'SF9',
    description:
      'Generate an individual learner progress report from the authorized three-term class records.',
    tab: 'School Form 9',
    icon: FileText,
  },
  sf9b: {
    title: 'SF9 Report Card',
    label: 'SF9',
    description: 'Generate the Senior High School report card for authorized Grade 11 and 12 learners.',
    tab: 'SF9 Report Card · SHS',
    icon: GraduationCap,
  },
  sf10: {
    title: 'School Form 10',
    label: 'SF10',
    description: 'Review the role-scoped permanent academic record for an authorized class.',
    tab: 'School Form 10',
    icon: BookOpenCheck,
  },
};

/** A report card is of one learner, the permanent record may be of several. */
export const isReportCard = (record: FormRecord): record is SchoolFormReport => 'student' in record;

/**
 * For a permanent record the first student stands for the whole record; with an empty list there
 * is none.
 */
export const learnerOf = (record: FormRecord) => (isReportCard(record) ? record.student : record.students[0]);
