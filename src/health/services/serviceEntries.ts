import { type HealthServicesData, type ServiceEntry, type ServiceResult, serviceResults } from '../records';

export type ServiceStudent = HealthServicesData['students'][number];

/** What was entered since the list was loaded, by learner. */
export type Changes = ReadonlyMap<number, ServiceEntry>;

export const noChanges: Changes = new Map();

/** Each class and service has its own. Texts that stand on devices go by this name. */
export const listName = ({ selected_category_id, selected_section_id }: HealthServicesData): string =>
  `service ${selected_category_id} of section ${selected_section_id}`;

export const firstEntry: ServiceEntry = { result: 'no_findings', findings: '' };

export const entryOf = ({ id, service }: ServiceStudent, changes: Changes): ServiceEntry =>
  changes.get(id) ?? service ?? firstEntry;

export const resultLabel = (result?: ServiceResult) =>
  serviceResults.find(({ value }) => value === result)?.label;

export const inWords = ({ result, findings }: ServiceEntry): string =>
  [resultLabel(result), findings?.trim()].filter(Boolean).join(', ');

/** To the letter: a space is the beginning of the next word. */
const isSame = (one: ServiceEntry, other: ServiceEntry) =>
  one.result === other.result && (one.findings ?? '') === (other.findings ?? '');

/** What is as it was on record again isn't a change. A learner without an entry was examined, whatever was found. */
export function withEntry(changes: Changes, { id, service }: ServiceStudent, entry: ServiceEntry): Changes {
  const next = new Map(changes);
  if (service && isSame(service, entry)) next.delete(id);
  else next.set(id, entry);
  return next;
}

/** An entry that was made on an earlier page, and what was on record then. */
type FormerEntry = Pick<ServiceStudent, 'id' | 'service'> & { entry: ServiceEntry };

export const enteredIn = (changes: Changes, students: readonly ServiceStudent[]): FormerEntry[] =>
  students.flatMap(({ id, service }) => {
    const entry = changes.get(id);
    return entry ? [{ id, service, entry }] : [];
  });

/** Of what was entered on an earlier page, some may be on record by now, and some learners may have left the class. */
export const withEntries = (
  changes: Changes,
  students: readonly ServiceStudent[],
  entered: readonly FormerEntry[],
): Changes =>
  entered.reduce((all, { id, entry }) => {
    const student = students.find((other) => other.id === id);
    return student ? withEntry(all, student, entry) : all;
  }, changes);

/** The list as it was for those entries: the server then notices what a colleague has recorded since. */
export const asEntered = (
  students: readonly ServiceStudent[],
  entered: readonly FormerEntry[],
): ServiceStudent[] =>
  students.map((student) => {
    const former = entered.find(({ id }) => id === student.id);
    const isOnRecord = former && student.service && isSame(student.service, former.entry);
    return former && !isOnRecord ? { ...student, service: former.service } : student;
  });

export function withoutEntry(changes: Changes, id: number): Changes {
  const next = new Map(changes);
  next.delete(id);
  return next;
}

/** Without those who have left the class since: the school takes no entry for them here, nor the list with one. */
export const stillListed = (changes: Changes, students: readonly ServiceStudent[]): Changes =>
  new Map([...changes].filter(([learner]) => students.some(({ id }) => id === learner)));

/** Those of whom nothing is known yet. */
export const unexamined = (students: readonly ServiceStudent[], changes: Changes): ServiceStudent[] =>
  students.filter(({ id, service }) => !service && !changes.has(id));

/** Without what is on record by now: a save may have reached the school though its answer was lost. */
export const notOnRecord = (changes: Changes, students: readonly ServiceStudent[]): Changes =>
  new Map(
    [...changes].filter(([learner, entry]) => {
      const service = students.find(({ id }) => id === learner)?.service;
      return !service || !isSame(service, entry);
    }),
  );

/** What is sent, in the order of the learners' ids. */
export const recordsOf = (changes: Changes, others: readonly ServiceStudent[] = []) =>
  [...changes, ...others.map(({ id }) => [id, firstEntry] as const)]
    .sort(([one], [other]) => one - other)
    .map(([student_id, { result, findings }]) => ({ student_id, result, findings: findings ?? '' }));
