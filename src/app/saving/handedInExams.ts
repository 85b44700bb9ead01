/** An exam that was handed in on this device and that the server doesn't have yet. */
export type HandedInExam = {
  attempt_id: number;
  exam: { title: string };
  created_at: string;
  /** Why the server will not take it. */
  refusal?: string;
};

type Exams = {
  list: (actorId: number) => Promise<HandedInExam[]>;
  /** Answers how many have arrived. */
  send: (actorId: number) => Promise<number>;
};

let exams: Exams = { list: async () => [], send: async () => 0 };

/** The exams keep what was handed in themselves; the shell, which knows them, makes them known to whoever sends what waits. */
export function introduceExams(known: Exams): void {
  exams = known;
}

export const listHandedInExams: Exams['list'] = (actorId) => exams.list(actorId);
export const sendHandedInExams: Exams['send'] = (actorId) => exams.send(actorId);
