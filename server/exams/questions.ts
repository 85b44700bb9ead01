/** A question of the learning system with its answers, which never leave the server. */
export type Question = {
  /** HTML. In `gaps`, `[1]` stands where the first gap is. */
  text: string;
  points: number;
} & (
  | { kind: 'choice'; choices: string[]; answer: number }
  | { kind: 'several'; choices: string[]; answers: number[] }
  | { kind: 'text'; accepted: string[] }
  /** `answers` has the place in `choices` for each item. */
  | { kind: 'pairs'; items: string[]; choices: string[]; answers: number[] }
  | { kind: 'gaps'; gaps: ({ accepted: string[] } | { choices: string[]; answer: number })[] }
  /** Read by the teacher, so without points here. */
  | { kind: 'essay' }
);

/** Form fields by their names, such as `q12:3_answer`. */
export type Answers = Record<string, string>;

/** The number of the question that a form field belongs to; null for a field of another attempt. */
export function slotOf(attempt: number, field: string): number | null {
  const [, usage, slot] = /^q(\d+):(\d+)_./.exec(field) ?? [];
  return Number(usage) === attempt ? Number(slot) : null;
}

/** The question as a learner gets it. */
export function renderQuestion(question: Question, attempt: number, slot: number): string {
  const key = `q${attempt}:${slot}`;
  const bookkeeping = [':sequencecheck', 'flagged'].map(
    (name) => `<input type="hidden" name="${key}_${name}" value="${name === 'flagged' ? 0 : 1}">`,
  );
  return `<div class="que">${bookkeeping.join('')}${body(question, key)}</div>`;
}

function body(question: Question, key: string): string {
  const text = `<div class="qtext">${question.text}</div>`;
  switch (question.kind) {
    case 'choice':
    case 'several': {
      const type = question.kind === 'choice' ? 'radio' : 'checkbox';
      const options = question.choices.map((choice, index) => {
        const [name, value] = type === 'radio' ? ['answer', index] : [`choice${index}`, 1];
        return `<div><label><input type="${type}" name="${key}_${name}" value="${value}"> ${escaped(choice)}</label></div>`;
      });
      return `${text}<div class="answer">${options.join('')}</div>`;
    }
    case 'text':
      return `${text}<p><label>Answer: <input type="text" name="${key}_answer" autocomplete="off"></label></p>`;
    case 'pairs': {
      const rows = question.items.map((item, index) => {
        const list = select(`${key}_sub${index}`, item, question.choices);
        return `<tr><td>${escaped(item)}</td><td>${list}</td></tr>`;
      });
      return `${text}<table class="answer"><tbody>${rows.join('')}</tbody></table>`;
    }
    case 'gaps':
      return question.gaps.reduce((html, gap, index) => {
        const name = `${key}_sub${index}`;
        const label = `Gap ${index + 1}`;
        const field =
          'choices' in gap
            ? select(name, label, gap.choices)
            : `<input type="text" name="${name}" size="12" aria-label="${label}" autocomplete="off">`;
        return html.replace(`[${index + 1}]`, () => field);
      }, text);
    case 'essay':
      // The system's own editor would take its place.
      return `${text}<textarea name="${key}_answer" rows="8" style="display:none" hidden aria-hidden="true"></textarea>`;
  }
}

function select(name: string, label: string, choices: string[]): string {
  const options = choices.map((choice, index) => `<option value="${index + 1}">${escaped(choice)}</option>`);
  return `<select name="${name}" aria-label="${escaped(label)}"><option value="">Choose…</option>${options.join('')}</select>`;
}

const signs: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => signs[sign] ?? sign);

/** The points that the answers earn: the share of a question's parts that is right. */
export function pointsFor(question: Question, answers: Answers, attempt: number, slot: number): number {
  const given = (name: string) => answers[`q${attempt}:${slot}_${name}`] ?? '';
  return question.points * shareRight(question, given);
}

function shareRight(question: Question, given: (name: string) => string): number {
  switch (question.kind) {
    case 'choice':
      return given('answer') === String(question.answer) ? 1 : 0;
    case 'several': {
      const ticked = question.choices.flatMap((_, index) => (given(`choice${index}`) ? [index] : []));
      const right = ticked.filter((index) => question.answers.includes(index)).length;
      // Who ticks everything has found nothing.
      return Math.max(0, right - (ticked.length - right)) / question.answers.length;
    }
    case 'text':
      return isAccepted(given('answer'), question.accepted) ? 1 : 0;
    case 'pairs':
      return shareOf(question.answers.map((answer, index) => given(`sub${index}`) === String(answer + 1)));
    case 'gaps':
      return shareOf(
        question.gaps.map((gap, index) => {
          const answer = given(`sub${index}`);
          return 'choices' in gap ? answer === String(gap.answer + 1) : isAccepted(answer, gap.accepted);
        }),
      );
    case 'essay':
      return 0;
  }
}

const shareOf = (parts: boolean[]) => parts.filter(Boolean).length / parts.length;

/** Capitals, spaces and the commas of large numbers don't matter. */
const plain = (text: string) => text.toLowerCase().replace(/\s+|,(?=\d{3})/g, '');
const isAccepted = (answer: string, accepted: string[]) =>
  accepted.some((right) => plain(right) === plain(answer));
