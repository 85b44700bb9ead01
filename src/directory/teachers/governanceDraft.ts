import { dateLabel } from '@/app/dates/calendarDates';
import type { GovernanceUpdate } from '../api';
import { heldAmong, isInCharge, periodsAfter } from '../designationPeriod';
import type {
  GovernedTeacher,
  StaffCatalogs,
  TeacherDesignation,
  TeacherDesignationList,
  TeacherSubjectAreas,
} from '../governanceRecords';
import { mergeOtherEntries, type SplitDesignations, splitDesignations } from './designationEntries';

export type TeacherGovernance = {
  teacher: GovernedTeacher;
  functions: TeacherDesignationList['catalog'];
  subjectAreas: TeacherSubjectAreas;
  catalogs: StaffCatalogs;
};

export type GovernanceDraft = SplitDesignations & {
  otherTitle: string;
  start: string;
  end: string;
  status: 'active' | 'resigned' | 'retired';
  statusDate: string;
  statusNote: string;
  /** The areas that leadership has assigned; nothing is sent while they are as they were loaded. */
  areas: string[];
  areasTouched: boolean;
  /** Of the stored state that was edited. */
  version?: string;
};

const byLeadership = new Set(['head_teacher', 'school_manager']);

export function governanceDraft({ teacher, subjectAreas, catalogs }: TeacherGovernance): GovernanceDraft {
  const split = splitDesignations(teacher.designations, catalogs);
  const status = teacher.employment_status;
  return {
    ...split,
    otherTitle: split.functions.find(({ key }) => key === 'other')?.name ?? '',
    start: teacher.designations[0]?.effective_start ?? '',
    end: teacher.designations[0]?.effective_end ?? '',
    status: status === 'resigned' || status === 'retired' ? status : 'active',
    statusDate: teacher.employment_status_date ?? '',
    statusNote: teacher.employment_status_reason ?? '',
    areas: subjectAreas.areas
      .filter(({ sources }) => sources.some((source) => byLeadership.has(source)))
      .map(({ key }) => key),
    areasTouched: false,
    version: teacher.governance_version,
  };
}

/** Of one designation: the fields show the period of the first one alone. */
export const periodText = ({ effective_start, effective_end }: Partial<TeacherDesignation> = {}) =>
  [
    effective_start && `from ${dateLabel(effective_start)}`,
    effective_end && `until ${dateLabel(effective_end)}`,
  ]
    .filter(Boolean)
    .join(' ');

const designationsOf = (draft: GovernanceDraft) =>
  mergeOtherEntries(draft.functions, draft.otherTitle, draft.coordinatorships, draft.committees);

/**
 * Names the designations that get the days in the fields, of which there is one pair for all. The first day is named only if
 * it was typed: without that, the server may have a new school head begin today.
 */
export function periodNote({ teacher }: Pick<TeacherGovernance, 'teacher'>, draft: GovernanceDraft) {
  const { designations, ...period } = governanceUpdate(draft);
  const periodOf = periodsAfter(designations, teacher.designations, period);
  const held = heldAmong(teacher.designations);
  const isStartTyped = draft.start !== (teacher.designations[0]?.effective_start ?? '');
  const changed = designations.flatMap((one) => {
    const [before, after] = [held(one), periodOf(one)];
    if (!one.name || periodText(after) === periodText(before)) return [];
    const days = periodText(isStartTyped ? after : { effective_end: after.effective_end });
    return before || days ? `${one.name} ${days || 'without a last day'}` : [];
  });
  return changed.length > 0 ? `Will be saved: ${changed.join('; ')}.` : null;
}

/** There are many words for who stands in for the principal, and papers know one. */
export const titleHint = (title: string) =>
  /\b(oic|acting|in.charge)\b/i.test(title) && !isInCharge(title)
    ? 'To sign official papers in place of the principal, the title must be “OIC School Principal”.'
    : undefined;

/** What keeps a draft from being saved. */
export function governanceProblem(draft: GovernanceDraft): string | null {
  if (designationsOf(draft).some(({ key, name }) => key === 'other' && !name.trim())) {
    return 'Specify the exact title for the Other designation.';
  }
  if (draft.committees.some(({ name, role }) => Boolean(name) !== Boolean(role))) {
    return 'Select both a committee and its role before saving.';
  }
  if (draft.start && draft.end && draft.end < draft.start) {
    return 'The designation end date cannot be before its start date.';
  }
  if (draft.status !== 'active' && !draft.statusDate) {
    return 'Enter the date on which the teacher left, under Employment.';
  }
  return null;
}

export function governanceUpdate(draft: GovernanceDraft): GovernanceUpdate {
  const hasLeft = draft.status !== 'active';
  return {
    designations: designationsOf(draft),
    effective_start: draft.start || null,
    effective_end: draft.end || null,
    employment_status: draft.status,
    employment_status_date: (hasLeft && draft.statusDate) || null,
    employment_status_reason: (hasLeft && draft.statusNote) || null,
    governance_version: draft.version,
  };
}
