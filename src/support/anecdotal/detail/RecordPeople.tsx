/*
 * Shows the people of one record as titled groups of name and small text: learners, reporter and
 * current route. Values of the loaded detail come before those of the register's row, so the
 * groups can be drawn while the detail is still null.
 */
import type { AnecdotalRecordDetail, AnecdotalRecordView } from '../records';
import { inWords } from '../register/registerRules';

type Props = { record: AnecdotalRecordView; detail: AnecdotalRecordDetail | null };

export function RecordPeople({ record, detail }: Props) {
  const { raw, section, teacher } = record;
  const learners = detail?.learners ?? raw.learners ?? [];
  const route = detail?.routed_to;
  // Most fallbacks use `||`, so an empty string also gives way to the next source: a learner whose
  // grade_section is '' is shown with the section of the record.
  const groups = [
    {
      title: 'Learners involved',
      people: learners.map(({ name, grade_section }) => [name, grade_section || section]),
    },
    {
      title: 'Reporter',
      people: [[detail?.observer.name || teacher, inWords(raw.creator_context) || 'Authorized reporter']],
    },
    {
      title: 'Current route',
      people: [
        [
          route?.name || raw.routed_to?.name || 'Class adviser',
          inWords(route?.role) || 'Awaiting workflow action',
        ],
      ],
    },
  ];
  return (
    <div className="anecdotal-people">
      {groups.map(({ title, people }) => (
        <section key={title}>
          <h3>{title}</h3>
          <ul>
            {people.map(([name, role]) => (
              <li key={name} className="anecdotal-cell">
                <strong>{name}</strong>
                <small>{role}</small>
              </li>
            ))}
          </ul>
        </section>
      ))}
    </div>
  );
}
