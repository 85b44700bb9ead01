/*
 * Turns each use of the directory into a request and gives its reply a type. It keeps no state;
 * most paths grow from `recordPath`, and `addOnce` marks additions that must not happen twice.
 * Functions that load take an abort signal and hand back the unwrapped data, while those that save
 * hand back the new state, a message or the plain reply, whichever their callers go on with. The
 * types are a promise about the server: apart from the list of courses, nothing here looks at the
 * shape of what arrives.
 */
import { apiClient } from '@/app/http/apiClient';
import { formerValues } from '@/app/http/formerValues';
import { recordsAt, type SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import type { ChartTerm, OrganizationChart, SchoolOrganizationData } from './chartRecords';
import type {
  SectionOfficerRoster,
  StaffCatalogs,
  StaffCatalogType,
  TeacherDesignation,
  TeacherDesignationList,
  TeacherSubjectAreas,
} from './governanceRecords';
import type { PasswordResetReply } from './passwordReset';
import type {
  DirectoryList,
  DirectoryOptions,
  DirectoryRecords,
  DirectoryType,
  Learner,
  RoomOccupancy,
  Section,
  TeacherProfile,
} from './records';
import type {
  LearnerMovement,
  ManualEnrollment,
  SectionLearnerRegistry,
  SubsectionCreate,
} from './rosterRecords';

/** Adds something that would be there twice, or be refused, when its reply is lost and the user sends it again. */
const addOnce = <T>(path: string, body: object) => apiClient.post<T>(path, body, { about: 'the new record' });

/**
 * By the name of a section of the page, whether it is shown.
 */
export type SectionVisibility = Record<string, boolean>;

export async function getSectionVisibility(page: string, signal?: AbortSignal): Promise<SectionVisibility> {
  const reply = await apiClient.get('/tavrel/section-visibility', { params: { page }, signal });
  // A reply without sections gives an empty record, so callers can look up a name without a check
  // of their own.
  return unwrapResponseData<{ sections?: SectionVisibility }>(reply).sections ?? {};
}

/**
 * Sends the state of a single section, not the whole record that `getSectionVisibility` loads.
 */
export const putSectionVisibility = (page: string, section: string, visible: boolean) =>
  apiClient.put('/tavrel/section-visibility', { page, section, visible });

// Records

const recordPath = (type: DirectoryType, id?: number) => `/tavrel/${type}${id === undefined ? '' : `/${id}`}`;

/**
 * Path and record type come from the same argument, so a list asked for under one type can not be
 * read as another.
 */
const recordsOf = <Type extends DirectoryType>(type: Type) =>
  recordsAt<DirectoryRecords[Type], DirectoryList<DirectoryRecords[Type]>>(recordPath(type));

/**
 * A filter may be undefined, so a caller can name each of its filters without leaving out the
 * unset ones.
 */
export const listRecords = <Type extends DirectoryType>(
  type: Type,
  filters?: Record<string, string | boolean | undefined>,
  signal?: AbortSignal,
) => recordsOf(type).list(filters, signal);

export async function getDirectoryOptions(signal?: AbortSignal): Promise<DirectoryOptions> {
  return unwrapResponseData(await apiClient.get('/tavrel/options', { signal }));
}

/** What is to be said of a record beside that it was saved. */
type Saved = { id: number; remark?: string };

/** Adds the record, or changes what the body names of the one with the id. */
export async function saveRecord(
  type: DirectoryType,
  body: Record<string, unknown>,
  id?: number,
  options?: SaveOptions,
): Promise<Saved> {
  // Not `recordsOf`, since a save is answered with an id and perhaps a remark instead of the whole
  // record.
  const records = recordsAt<Saved>(recordPath(type));
  // Compared with undefined and not just tested, so that an id of 0 would still mean a change;
  // `recordPath` draws the line in the same place.
  if (id === undefined) return records.add(body, options);
  // The id stands last: it is there even if the reply leaves it out, and the caller gets back the
  // one it gave.
  return { ...(await records.change(id, body, options)), id };
}

/** `seen` is what the question before it went by. */
export const deactivateRecord = (type: DirectoryType, id: number, seen: object = {}) =>
  recordsOf(type).remove(id, { headers: formerValues(seen) });

export async function getLearnerRecord(id: number, signal?: AbortSignal): Promise<Learner> {
  return unwrapResponseData(await apiClient.get(recordPath('students', id), { signal }));
}

/**
 * Who uses the room depends on the school year, so the year is asked for along with the room.
 */
export async function getRoomOccupancy(
  id: number,
  school_year_id: number | undefined,
  signal?: AbortSignal,
): Promise<RoomOccupancy> {
  const params = { school_year_id };
  return unwrapResponseData(await apiClient.get(`${recordPath('rooms', id)}/occupancy`, { params, signal }));
}

/**
 * The four parts of a name go together, and one the learner lacks goes as an empty text. Learner 4
 * is renamed at '/tavrel/students/4/name'.
 */
export const renameLearner = (
  id: number,
  name: { firstname: string; middlename: string; lastname: string; suffix: string },
  options?: SaveOptions,
) => apiClient.patch(`${recordPath('students', id)}/name`, name, options);

/**
 * Handed to the reset dialog as its endpoint; learner 4 gives '/tavrel/students/4/reset-password'.
 */
export const learnerPasswordPath = (id: number) => `${recordPath('students', id)}/reset-password`;

/**
 * Takes a path instead of an id, because learners and other accounts are reset at different
 * addresses. The body is one of two kinds, so a request for the first password carries no typed
 * one.
 */
export async function resetPassword(
  path: string,
  body: { reset_to_initial: true } | { password: string; password_confirmation: string },
): Promise<PasswordResetReply> {
  // The whole body goes back, not just its `data`, as `resetOutcome` is given the entire reply.
  return (await apiClient.post<PasswordResetReply>(path, body)).data;
}

// Class lists

const classListPath = (section: number) => `${recordPath('sections', section)}/learners`;

/**
 * The message stands at the top of the body, which is why the functions that read it do not unwrap
 * the reply.
 */
type Confirmation = { message?: string };

/** Answers with what the new dates have changed that the user may not have meant. */
export async function saveLearnerMovement(
  section: number,
  learner: number,
  movement: LearnerMovement,
  options?: SaveOptions,
): Promise<string> {
  const path = `${classListPath(section)}/${learner}/attendance-scope`;
  // An empty text means that the server had nothing to say about the change.
  return (await apiClient.put<Confirmation>(path, movement, options)).data.message ?? '';
}

export async function getClassList(
  section: number,
  search: string,
  signal?: AbortSignal,
): Promise<SectionLearnerRegistry> {
  // Without a search the parameter is left out altogether, so the whole list is asked for.
  const params = search ? { search } : undefined;
  return unwrapResponseData(await apiClient.get(classListPath(section), { params, signal }));
}

/** They come today; in a year that is over, and after another class, the first day must be given. */
const comingOn = (enrollment_date: string | null) => (enrollment_date ? { enrollment_date } : {});

export async function addLearners(
  section: number,
  student_ids: number[],
  firstDay: string | null,
): Promise<string | undefined> {
  // With a first day of null the body holds only the ids; `enrollment_date` is missing then, not
  // sent as null.
  const body = { student_ids, ...comingOn(firstDay) };
  return (await apiClient.post<Confirmation>(classListPath(section), body)).data.message;
}

export async function enrollLearner(
  section: number,
  learner: ManualEnrollment,
  firstDay: string | null,
): Promise<string | undefined> {
  const body = { ...learner, ...comingOn(firstDay) };
  // Goes through `addOnce`, as a learner typed in by hand could be entered a second time if the
  // reply were lost and the form sent again.
  return (await addOnce<Confirmation>(`${classListPath(section)}/manual`, body)).data.message;
}

export async function removeLearner(section: number, learner: number): Promise<string> {
  const { message } = (await apiClient.delete<Confirmation>(`${classListPath(section)}/${learner}`)).data;
  // Stands in only for a missing message; an empty one from the server would be passed on as it
  // is.
  return message ?? 'Learner removed from the section roster.';
}

export async function addSubsection(section: number, subsection: SubsectionCreate): Promise<Section> {
  // Answers the new section itself, so the caller has its id without loading the list again.
  return unwrapResponseData(await addOnce(`${recordPath('sections', section)}/subsections`, subsection));
}

// Officers

const officersPath = (section: number) => `${recordPath('sections', section)}/officers`;

export async function getClassOfficers(
  section: number,
  school_year_id: number | undefined,
  signal?: AbortSignal,
): Promise<SectionOfficerRoster> {
  // The scope is fixed when loading, whereas saving takes it from the roster that was loaded.
  const params = { school_year_id, scope_type: 'section' };
  return unwrapResponseData(await apiClient.get(officersPath(section), { params, signal }));
}

/**
 * The roster goes back with the `officers_version` it came with, by which the server can tell
 * which state was edited. The school year, optional when loading, must be given here.
 */
export async function saveClassOfficers(
  section: number,
  roster: Pick<SectionOfficerRoster, 'scope_type' | 'officers' | 'officers_version'> & {
    school_year_id: number;
  },
): Promise<SectionOfficerRoster> {
  return unwrapResponseData(await apiClient.put(officersPath(section), roster));
}

// Teachers

export async function getTeacherProfile(id: string, signal?: AbortSignal): Promise<TeacherProfile> {
  // This id is a text and could hold signs that mean something in a path: 'a/b' becomes 'a%2Fb'
  // and stays one segment. The numeric ids elsewhere need no such step.
  const path = `/tavrel/teachers/${encodeURIComponent(id)}`;
  return unwrapResponseData(await apiClient.get(path, { signal }));
}

export async function getTeacherDesignations(signal?: AbortSignal): Promise<TeacherDesignationList> {
  return unwrapResponseData(await apiClient.get('/tavrel/teacher-designations', { signal }));
}

export async function getTeacherSubjectAreas(
  teacher: number,
  signal?: AbortSignal,
): Promise<TeacherSubjectAreas> {
  return unwrapResponseData(await apiClient.get(`/tavrel/teacher-subject-areas/${teacher}`, { signal }));
}

export async function getStaffCatalogs(signal?: AbortSignal): Promise<StaffCatalogs> {
  return unwrapResponseData(await apiClient.get('/tavrel/teacher-catalogs', { signal }));
}

/**
 * Only the designations must be given. In JSON an undefined field is dropped while null is sent,
 * so leaving a date out and setting it to null reach the server as different things.
 */
export type GovernanceUpdate = {
  designations: TeacherDesignation[];
  effective_start?: string | null;
  effective_end?: string | null;
  employment_status?: string;
  employment_status_date?: string | null;
  employment_status_reason?: string | null;
  governance_version?: string;
};

/** Answers the version of what is stored now. */
export async function saveTeacherDesignations(
  teacher: number,
  update: GovernanceUpdate,
  options?: SaveOptions,
): Promise<string | undefined> {
  const reply = await apiClient.put(`/tavrel/teacher-designations/${teacher}`, update, options);
  // The caller needs it for its next save: the version it sent before belongs to the state that
  // has just been replaced.
  return unwrapResponseData<Pick<GovernanceUpdate, 'governance_version'>>(reply).governance_version;
}

/**
 * Takes the teacher's areas as one list; there is no call here that adds or removes a single one.
 */
export const saveTeacherSubjectAreas = (teacher: number, areas: string[]) =>
  apiClient.put(`/tavrel/teacher-subject-areas/${teacher}`, { areas });

// Organization charts

export async function getSchoolOrganization(
  params: { school_id?: number; school_year_id?: number },
  signal?: AbortSignal,
): Promise<SchoolOrganizationData> {
  return unwrapResponseData(await apiClient.get('/tavrel/school-organization', { params, signal }));
}

type ManagementAssignment = {
  teacher_id: number;
  position: string;
  /**
   * Goes together with `grade_level_id`, which has to be present in either case and is null for
   * someone who coordinates no grade.
   */
  is_grade_level_coordinator: boolean;
  /** Only of a coordinator. */
  grade_level_id: number | null;
};

export const saveManagementAssignment = (assignment: ManagementAssignment) =>
  apiClient.put('/tavrel/school-organization/management', assignment);

/**
 * The term is not optional, so a caller that wants the whole year has to say 'all'. The reply is
 * handed on as it came; marking the chart with its term is left to the caller.
 */
export async function getSectionChart(
  section: number,
  params: { school_year_id?: number; term: ChartTerm },
  signal?: AbortSignal,
): Promise<OrganizationChart> {
  const path = `${recordPath('sections', section)}/organization-chart`;
  return unwrapResponseData(await apiClient.get(path, { params, signal }));
}

/**
 * Takes null as well as undefined for a year that is not known, and passes either on unchanged.
 */
export async function getSslgChart(
  school_year_id: number | null | undefined,
  signal?: AbortSignal,
): Promise<OrganizationChart> {
  const params = { school_year_id };
  return unwrapResponseData(await apiClient.get('/tavrel/sslg/organization-chart', { params, signal }));
}

/**
 * Each entry ties a position to a learner, with a grade level for those positions that have one.
 * The answer is the whole chart after saving, so it can be shown without another load.
 */
export async function saveSslgOfficers(
  school_year_id: number | undefined,
  officers: { position: string; grade_level_id?: number | null; student_id: number }[],
  officers_version?: string,
): Promise<OrganizationChart> {
  const body = { school_year_id, officers, officers_version };
  // The year goes both in the body and in the query, where `getSslgChart` puts it too.
  const params = { school_year_id };
  return unwrapResponseData(await apiClient.put('/tavrel/sslg/officers', body, { params }));
}

export async function getFacultyAssociation(
  school_year_id: number | undefined,
  signal?: AbortSignal,
): Promise<OrganizationChart> {
  const params = { school_year_id };
  return unwrapResponseData(await apiClient.get('/tavrel/faculty-association', { params, signal }));
}

/**
 * Works like `saveSslgOfficers`, but the officers are teachers and no position belongs to a grade
 * level.
 */
export async function saveFacultyOfficers(
  school_year_id: number | undefined,
  officers: { position: string; teacher_id: number }[],
  officers_version?: string,
): Promise<OrganizationChart> {
  const body = { school_year_id, officers, officers_version };
  const params = { school_year_id };
  return unwrapResponseData(await apiClient.put('/tavrel/faculty-association/officers', body, { params }));
}

// The learning system

export type LmsCourse = { id: number; fullname?: string; name?: string; shortname?: string };
/**
 * Names the teachers with their sections for choosing among them, and beside that lists ids on
 * their own.
 */
export type LmsEligibility = {
  teachers: { id: number; name: string; sections: { name: string }[] }[];
  teacher_ids: number[];
};
/**
 * Provider, course and teacher are null where nothing is chosen, and `enabled` is kept apart from
 * them, so a link can be switched off without losing its course.
 */
export type LmsLink = {
  provider: 'quillet' | 'quorlan' | null;
  course_id: string | null;
  teacher_id: number | null;
  teacher_ids: number[];
  enabled: boolean;
};

export async function getLmsChoices(
  subject: number,
  signal?: AbortSignal,
): Promise<LmsEligibility & { courses: LmsCourse[] }> {
  // Both requests run at the same time and share the signal. If either fails the whole call fails,
  // so a caller does not get courses without teachers or the reverse.
  const [courses, eligibility] = await Promise.all([
    apiClient.get('/tavrel/quillet/courses', { signal }),
    apiClient.get(`${recordPath('subjects', subject)}/lms-eligibility`, { signal }),
  ]);
  // Read as unknown because the reply may be something other than a list; whatever is not an array
  // counts as no courses, and the choices can still be drawn.
  const listed = unwrapResponseData<unknown>(courses);
  return {
    ...unwrapResponseData<LmsEligibility>(eligibility),
    courses: Array.isArray(listed) ? listed : [],
  };
}

/**
 * Sends the complete link each time, including the fields that did not change.
 */
export const saveLmsLink = (subject: number, link: LmsLink) =>
  apiClient.put(`${recordPath('subjects', subject)}/lms-integration`, link);

export async function addStaffCatalogItem(type: StaffCatalogType, name: string): Promise<StaffCatalogs> {
  // Answers the catalogs as a whole, in the form `getStaffCatalogs` gives them, so the new item
  // can be shown at once.
  return unwrapResponseData(await addOnce('/tavrel/teacher-catalogs', { type, name }));
}

/**
 * Gives back the plain reply and not the catalogs, unlike `addStaffCatalogItem`; a caller that
 * shows them has to take the item out or load them again.
 */
export const removeStaffCatalogItem = (id: number) => apiClient.delete(`/tavrel/teacher-catalogs/${id}`);
