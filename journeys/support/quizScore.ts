import type { School } from './school.ts';

type QuizScore = Record<'load' | 'item' | 'learner', number> & { name: string };

/** A score that the teacher has given in this term's first quiz: where it stands, and whose it is. */
export function quizScore({ db }: School): QuizScore {
  const found = db.get<QuizScore>(
    `SELECT i.load_id AS load, i.id AS item, l.id AS learner, l.list_name AS name FROM grade_items i
     JOIN grade_scores g ON g.item_id = i.id JOIN learners l ON l.id = g.learner_id
     JOIN teaching_loads t ON t.id = i.load_id JOIN users u ON u.teacher_id = t.teacher_id
     WHERE u.username = 'teacher' AND i.period = 2 AND i.title = 'Quiz 1'`,
  );
  if (!found) throw new Error('The demo school has no scores of the first quiz.');
  return found;
}
