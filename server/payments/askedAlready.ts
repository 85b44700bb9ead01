import { plainText } from '../../src/app/textSearch.ts';
import { manilaDate } from '../core/clock.ts';
import { invalid } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { idList } from '../directory/reach.ts';
import type { Category } from './ledger.ts';

type Titles = Pick<Category, 'title'> & Partial<Pick<Category, 'package_title' | 'subgroup_title'>>;
type Asked = Titles & Pick<Category, 'category_type' | 'subject_id'>;

const list = new Intl.ListFormat('en-GB');

/** An item of a package has its title after those of the package and subgroup. */
function ownTitle({ title, package_title, subgroup_title }: Titles): string {
  const before = [package_title, subgroup_title, ''].filter((one) => one != null).join(' — ');
  return title.startsWith(before) ? title.slice(before.length) : title;
}

/** An item of a package may be what a single notice asks for; “Food” in two packages is of two things. */
function asksForSame(one: Titles, other: Titles): boolean {
  const isSame = (title: string, otherTitle: string) => plainText(title) === plainText(otherTitle);
  return (
    isSame(one.title, other.title) || isSame(one.title, ownTitle(other)) || isSame(ownTitle(one), other.title)
  );
}

/**
 * A family would pay what two ask for twice. Once the other notice was due, the same may be asked for again: a new adviser
 * goes on with the monthly class fund. `changed` is the notice that gets this title, if it isn't new.
 */
export function refuseAskedAlready(
  { db, viewer, now }: Call,
  asked: Asked,
  sections: number[],
  changed?: Pick<Category, 'created_by'>,
): void {
  const notices = db.all<Titles & { section: string | null }>(
    `SELECT c.title, c.package_title, c.subgroup_title, s.section_name AS section FROM payment_categories c
     LEFT JOIN payment_category_sections p ON p.category_id = c.id LEFT JOIN sections s ON s.id = p.section_id
     WHERE c.school_id = :school AND c.school_year_id = :year AND c.status <> 'archived'
       AND c.created_by IS NOT :issuer AND (c.due_date IS NULL OR c.due_date >= :today)
       AND c.category_type = :category_type AND c.subject_id IS :subject_id
       AND (c.category_type = 'gpta' OR s.id IN (SELECT value FROM json_each(:sections)))
     ORDER BY s.section_name`,
    {
      category_type: asked.category_type,
      subject_id: asked.subject_id,
      sections: idList(sections),
      school: viewer.school_id,
      year: viewer.school_year_id,
      issuer: changed ? changed.created_by : viewer.account.id,
      today: manilaDate(now),
    },
  );
  const others = notices.filter((notice) => asksForSame(asked, notice));
  const [other] = others;
  if (!other) return;
  const classes = new Set(others.flatMap(({ section }) => section ?? []));
  // Who changes a notice chooses no sections.
  const leftOut = changed ? [] : [asked.package_title && 'this item', list.format(classes)].filter(Boolean);
  const texts = [
    `A colleague asks for “${other.title}” already.`,
    leftOut.length > 0 && `Leave ${leftOut.join(' or ')} out.`,
    'If this is something else, give it another title.',
  ];
  throw invalid({ title: [texts.filter(Boolean).join(' ')] });
}
