import { apiClient } from '@/app/http/apiClient';
import type { SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import type { PersonName } from '@/app/personNames';
import type { ProgramSubject, ScheduleEntry } from './programEntries';
import type { EducationCredential } from './teacherCredentials';

/** A section, or a part of the section that `base_name` names. */
export type ProgramSection = {
  id: number;
  section_name: string;
  base_name?: string | null;
  grade_level: number;
  /** Of a section that was closed: the one in which that was. */
  last_term?: number;
};

export type ClassProgramOptions = {
  /** Those that the user may see. */
  sections: ProgramSection[];
  current_term?: number | null;
  defaults?: { school_id?: number | null } | null;
  school_year?: { id?: number | null; name?: string | null } | null;
  /** Sections whose schedules the user coordinates. */
  coordinator_section_ids?: number[] | null;
};

export type ReferenceTeacher = PersonName & {
  id: number;
  position?: string | null;
  employee_id?: string | null;
  /** The parts of the school in which the teacher has classes. */
  level_groups?: ('jhs' | 'shs')[] | null;
  /** Has no classes yet, and nobody has said in which part of the school that may be. */
  lacks_pool?: boolean;
  /** Tells the teacher from another one of the same name. */
  apart?: string;
};

export type ReferenceRoom = { id: number; room_name: string; building?: string | null };

export type ReferenceSubject = ProgramSubject & { id: number };

/** What a schedule entry can be given. */
export type ProgramReferences = {
  subjects: ReferenceSubject[];
  teachers: ReferenceTeacher[];
  rooms: ReferenceRoom[];
};

/** Where the program comes from. */
export type ProgramSource = {
  type?: string | null;
  filename?: string | null;
  blocker_count?: number | null;
};

type ProgramSignatory = { name?: string | null; position?: string | null; signature?: string | null };

export type SectionProgram = {
  section: {
    id: number;
    section_name: string;
    grade?: { level?: number | null; name?: string | null } | null;
    adviser?: { name?: string | null } | null;
    school?: { name?: string | null } | null;
  };
  entries: ScheduleEntry[];
  days: string[];
  references: ProgramReferences;
  can_manage: boolean;
  source?: ProgramSource | null;
  signatory?: ProgramSignatory | null;
  school_year?: { label?: string | null } | null;
};

export type ProgramStats = {
  schedule_entries?: number;
  subjects?: number;
  teachers?: number;
  sections?: number;
  rooms?: number;
  weekly_minutes?: number;
};

export type TeacherProgram = {
  teacher: {
    id: number;
    firstname?: string | null;
    middlename?: string | null;
    lastname?: string | null;
    suffix?: string | null;
    name?: string | null;
    position?: string | null;
    appointment_status?: string | null;
    education_credentials?: EducationCredential[] | null;
    vocational_training?: string | null;
    national_certificates?: string | null;
    profile_photo_ready?: boolean | null;
  };
  entries: ScheduleEntry[];
  stats?: ProgramStats | null;
  source?: ProgramSource | null;
  signatory?: ProgramSignatory | null;
};

export async function getProgramOptions(signal?: AbortSignal): Promise<ClassProgramOptions> {
  return unwrapResponseData(await apiClient.get('/tavrel/class-program/options', { signal }));
}

export async function getSectionProgram(
  sectionId: number,
  term: number,
  signal?: AbortSignal,
): Promise<SectionProgram> {
  const request = { params: { period: term }, signal };
  return unwrapResponseData(await apiClient.get(`/tavrel/class-program/sections/${sectionId}`, request));
}

export async function getTeacherProgram(
  teacherId: number | string,
  term: number | undefined,
  signal?: AbortSignal,
): Promise<TeacherProgram> {
  const request = { params: { period: term }, signal };
  return unwrapResponseData(await apiClient.get(`/tavrel/class-program/teachers/${teacherId}`, request));
}

/** Puts a class into another room, or none; if asked, also its other periods with the same teacher. */
export async function moveClass(id: number, room: string, everywhere: boolean, options: SaveOptions) {
  const path = '/tavrel/class-program/schedules/location';
  const change = { schedule_ids: [id], room: room || null, apply_to_all: everywhere };
  const { data } = await apiClient.patch<{ message?: string } | null>(path, change, options);
  return data?.message || 'The schedule location was updated.';
}

/** Archives the entry: attendance and grades stay. Answers on which days the class is planned all the same. */
export async function deleteSchedule(id: number | string): Promise<string> {
  const path = `/tavrel/class-program/schedules/${id}`;
  const { data } = await apiClient.delete<{ message?: string } | null>(path);
  return data?.message ?? '';
}
