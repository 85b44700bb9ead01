import { manilaDate } from '../core/clock.ts';
import { invalid } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { idList } from '../directory/reach.ts';
import type { Category } from './ledger.ts';

type Asked = Pick<Category, 'title' | 'category_type' | 'subject_id'>;

const list = new Intl.ListFormat('en-GB');

/**
 * A family would pay what two ask for twice. Once the other notice was due, the same may be asked for again: a new adviser
 * goes on with the monthly class fund. `changed` is the notice that gets this title, if it isn't new.
 */
export function refuseAskedAlready(
  { db, viewer, now }: Call,
  { title, category_type, subject_id }: Asked,
  sections: number[],
  changed?: Pick<Category, 'created_by'>,
): void {
  const others = db.all<{ title: string; section: string | null }>(
    `SELECT c.title, s.section_name AS section FROM payment_categories c
     LEFT JOIN payment_category_sections p ON p.category_id = c.id LEFT JOIN sections s ON s.id = p.section_id
     WHERE c.school_id = :school AND c.school_year_id = :year AND c.status <> 'archived'
       AND c.created_by IS NOT :issuer AND (c.due_date IS NULL OR c.due_date >= :today)
       AND plain_text(c.title) = plain_text(:title) AND c.category_type = :category_type AND c.subject_id IS :subject_id
       AND (c.category_type = 'gpta' OR s.id IN (SELECT value FROM json_each(:sections)))
     ORDER BY s.section_name`,
    {
      ...{ title, category_type, subject_id, sections: idList(sections) },
      school: viewer.school_id,
      year: viewer.school_year_id,
      issuer: changed ? changed.created_by : viewer.account.id,
      today: manilaDate(now),
    },
  );
  const [other] = others;
  if (!other) return;
  // Who changes a notice chooses no sections.
  const named = changed ? [] : [...new Set(others.flatMap(({ section }) => section ?? []))];
  const texts = [
    `A colleague asks for “${other.title}” already.`,
    named.length > 0 && `Leave ${list.format(named)} out.`,
    'If this is something else, give it another title.',
  ];
  throw invalid({ title: [texts.filter(Boolean).join(' ')] });
}
