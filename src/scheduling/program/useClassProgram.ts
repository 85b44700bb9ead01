import { type ReactNode, useCallback, useEffect, useMemo, useState } from 'react';
import { useSearchParams } from 'react-router';
import { toList } from '@/app/access/roles';
import { useToday } from '@/app/dates/useToday';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import type { Choice } from '@/app/ui/ChoiceField';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { getSchoolCalendar } from '../calendarApi';
import { type ScheduleEditing, useScheduleEditing } from '../editor/useScheduleEditing';
import {
  getTeacherProgram,
  type ProgramSection,
  type ProgramSource,
  type ProgramStats,
  type TeacherProgram,
} from '../programApi';
import { type ScheduleEntry, weekdayNames } from '../programEntries';
import type { MergedScheduleEntry } from '../programGrid';
import { wholeClasses } from '../wholeClasses';
import { type DataQualityFinding, readFinding } from './dataQuality';
import { type DayNotice, dayNotice } from './dayNotice';
import { isShown, type ProgramFilter, sectionChoices, subjectChoices } from './programFilter';
import { classSheet, type ProgramSheetRecord, teacherSheet } from './programSheets';
import { type ClassProgram, loadSectionPrograms, mergeSectionPrograms } from './sectionPrograms';
import { type ProgramExport, useProgramExport } from './useProgramExport';
import { linkedSection, useProgramSelection } from './useProgramSelection';
import { type ProgramWrites, useProgramWrites } from './useProgramWrites';
import { type TeacherSelection, useTeacherSelection } from './useTeacherSelection';

type ProgramView = 'class' | 'teacher';

/** What the analytics dialog is open on: a figure with its title, or a class of the grid. */
type ProgramInsight = { title: string } | { entry: MergedScheduleEntry };

/** The class program page: what it shows and everything that can be done on it. Its views read and call this alone. */
export type ClassProgramState = ProgramWrites &
  ScheduleEditing &
  ProgramExport & {
    view: ProgramView;
    /** The views that the user is offered. */
    views: ProgramView[];
    showView: (view: ProgramView) => void;
    /** 1 to 3. */
    term: number;
    setTerm: (term: number) => void;
    /** Its label; empty for a year without one. */
    schoolYear: string;
    schoolYearId: number | undefined;
    /** The name that a program without a school of its own is headed with. */
    schoolName: string;

    /** Learners and families have nothing to select: they see the programs of their own sections. */
    selectable: boolean;
    /** Those that the user may see, and that have classes now. */
    sections: ProgramSection[];
    /** Plans the schedules of the school. */
    isManager: boolean;
    schoolId: number | undefined;
    /** Whose schedules the user coordinates. */
    coordinatedSections: number[];
    filter: ProgramFilter;
    choose: (key: keyof ProgramFilter, value: string) => void;
    choices: { grades: Choice[]; bases: Choice[]; subsections: Choice[]; subjects: Choice[] };
    teacher: TeacherSelection;

    loading: boolean;
    /** The text of a failed load, which takes the place of the programs. */
    loadError: string;
    /** Loads again what failed. */
    retry: () => void;
    /** Loads the choices and all that is shown. */
    refresh: () => void;

    /** The loaded section programs as one. */
    classProgram: ClassProgram | null;
    /** Always that of the chosen teacher and term. */
    teacherProgram: TeacherProgram | null;
    /** The entries of the view, after its filters. */
    entries: ScheduleEntry[];
    sheets: ProgramSheetRecord[];
    stats: ProgramStats;
    /** Entries a day, without empty days. */
    byDay: { label: string; total: number }[];
    source: ProgramSource | null;

    /** Set on a day on which the calendar closes classes. */
    closedDay: DayNotice | null;
    /** Set when the link of a data-quality finding led here. */
    finding: DataQualityFinding | null;

    /** Schedule managers and teachers. */
    manageable: boolean;
    managing: boolean;
    toggleManaging: () => void;
    /** The date (YYYY-MM-DD) whose schedules the class view shows; empty for the whole term. */
    effectiveDate: string;
    setEffectiveDate: (date: string) => void;

    insight: ProgramInsight | null;
    openInsight: (insight: ProgramInsight) => void;
    openEntry: (entry: MergedScheduleEntry) => void;
    closeInsight: () => void;
    /** The questions that the page asks; it renders them. */
    questions: ReactNode;
  };

const none: ScheduleEntry[] = [];

function countByDay(entries: readonly ScheduleEntry[], days: readonly string[]) {
  return days
    .map((day) => ({ label: day, total: entries.filter((entry) => entry.day === day).length }))
    .filter(({ total }) => total > 0);
}

export function useClassProgram(): ClassProgramState {
  const { nimbraContext: context, access } = useWorkspace();
  const [query] = useSearchParams();
  const selectable = !access.isStudent && !access.isFamily;
  // A teacher who looks in as a parent is here for the children's classes.
  const ownTeacherId = selectable ? context.teacher?.id : undefined;
  const advisorySections = toList(context.tavrel?.advisory_section_ids ?? context.advisory_section_ids).map(
    Number,
  );

  const [view, showView] = useState<ProgramView>(() => {
    const asked = query.get('view');
    if (asked === 'class' || asked === 'teacher') return asked;
    return ownTeacherId && !linkedSection(query) ? 'teacher' : 'class';
  });
  const manageable = access.canManageSchedules || Boolean(ownTeacherId);
  // Whoever has no class to look after starts in the class view, and needs it only as the way back.
  const offersClassView = manageable || advisorySections.length > 0 || view === 'teacher';
  const [today] = useToday();
  const [managing, setManaging] = useState(false);
  const [chosenDate, setEffectiveDate] = useState('');
  // Without its field in sight, nobody would know why classes are missing.
  const effectiveDate = managing ? chosenDate : '';
  const [insight, openInsight] = useState<ProgramInsight | null>(null);
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Class program' });

  const { options, sections, listed, shown, filter, choose, showSection, term, setTerm } =
    useProgramSelection(advisorySections, selectable);
  const calendar = useLoad(getSchoolCalendar, [], { keepAs: 'calendar' });

  const { base, subsection, subject } = filter;
  const sectionIds = shown.map(({ id }) => id);
  const programs = useLoad(
    (signal) => loadSectionPrograms(sectionIds, term, signal),
    [sectionIds.join(), term],
    { enabled: sectionIds.length > 0, keepAs: 'class programs' },
  );
  const classProgram = useMemo(() => mergeSectionPrograms(programs.data ?? [], base), [programs.data, base]);
  const classEntries = useMemo(
    () => (classProgram?.entries ?? none).filter((entry) => isShown(entry, subject, effectiveDate)),
    [classProgram, subject, effectiveDate],
  );

  const teacher = useTeacherSelection({ access, ownTeacherId, classProgram, shownEntries: classEntries });
  const isTeacherView = view === 'teacher';
  // The present term is known with the options.
  const showsTeacher = isTeacherView && teacher.id !== '' && options.data !== null;
  const teachers = useLoad((signal) => getTeacherProgram(teacher.id, term, signal), [teacher.id, term], {
    enabled: showsTeacher,
    keepAs: 'teacher program',
  });
  const teacherProgram = teachers.data;

  const loads = showsTeacher ? [options, programs, teachers] : [options, programs];
  const entries = wholeClasses(isTeacherView ? (teacherProgram?.entries ?? none) : classEntries);

  const sheets = useMemo((): ProgramSheetRecord[] => {
    if (isTeacherView) return teacherProgram ? [teacherSheet(teacherProgram)] : [];
    const whole = base && !subsection && classProgram;
    return (whole ? [whole] : (programs.data ?? [])).map((program) =>
      classSheet(program, (entry) => isShown(entry, subject, effectiveDate)),
    );
  }, [isTeacherView, teacherProgram, base, subsection, subject, classProgram, programs.data, effectiveDate]);

  function reloadPrograms() {
    if (sectionIds.length > 0) void programs.reload();
    if (showsTeacher) void teachers.reload();
  }
  const { school, school_year } = context;
  const schoolYear =
    school_year?.name ?? options.data?.school_year?.name ?? classProgram?.school_year?.label ?? '';
  const schoolName = classProgram?.section.school?.name ?? school?.school_name ?? school?.name ?? '';
  const writes = useProgramWrites(confirmAction, reloadPrograms);
  const exporting = useProgramExport({ sheets, term, schoolYear, schoolName, classProgram, ...writes });
  const editing = useScheduleEditing({
    linked: query.get('schedule') ?? '',
    term,
    filter,
    sections: shown,
    entries: classProgram?.entries ?? none,
    teachers: teacher.choices,
    showSection: (id) => {
      setManaging(true);
      showView('class');
      showSection(id);
    },
    onSaved: (text) => {
      writes.announceChange(text);
      reloadPrograms();
    },
    onFailure: writes.refuse,
  });
  const { forget } = writes;
  const isEditing = editing.edited !== null;
  useEffect(() => {
    if (isEditing) forget();
  }, [isEditing, forget]);

  return {
    ...writes,
    ...editing,
    ...exporting,
    view,
    views: offersClassView ? ['class', 'teacher'] : ['teacher'],
    showView(next) {
      forget();
      showView(next);
    },
    term,
    setTerm,
    schoolYear,
    schoolYearId: school_year?.id,
    schoolName,

    selectable,
    sections,
    isManager: access.canManageSchedules,
    schoolId: options.data?.defaults?.school_id ?? undefined,
    coordinatedSections: (options.data?.coordinator_section_ids ?? []).map(Number),
    filter,
    choose,
    choices: {
      ...sectionChoices(listed, filter),
      subjects: classProgram ? subjectChoices(classProgram.entries, subject) : [],
    },
    teacher,

    loading: loads.some(({ loading }) => loading),
    loadError: loads.find(({ error }) => error)?.error ?? '',
    retry: () => {
      for (const load of loads) if (load.error) void load.reload();
    },
    refresh: () => {
      void options.reload();
      reloadPrograms();
    },

    classProgram,
    teacherProgram,
    entries,
    sheets,
    stats: (isTeacherView ? teacherProgram?.stats : classProgram?.stats) ?? {},
    byDay: countByDay(entries, (!isTeacherView && classProgram?.days) || weekdayNames),
    source: (isTeacherView ? teacherProgram?.source : classProgram?.source) ?? null,

    closedDay: dayNotice(calendar.data?.events ?? [], {
      day: effectiveDate || today,
      term,
      subsection,
    }),

    finding: readFinding(query),

    manageable,
    managing,
    toggleManaging: () => {
      setManaging(!managing);
      showView('class');
    },
    effectiveDate,
    setEffectiveDate,

    insight,
    openInsight,
    openEntry: useCallback((entry) => openInsight({ entry }), []),
    closeInsight: () => openInsight(null),
    questions: confirmationModal,
  };
}
