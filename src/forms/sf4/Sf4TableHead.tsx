/*
 * Builds the column widths and three heading rows from the lists that the body uses too, so that
 * headings and cells stay aligned. A group of several figures has its name in the first row and
 * their headings in the second; a group of one figure puts both into a single cell two rows high.
 * The third row holds the letters for the sexes.
 */
import { groupedBy } from '@/app/groupedBy';
import { figureColumns, sf4Figures, sf4Names } from './figures';

/**
 * One group has a single figure, Attendance has two and the three movements have three each, so
 * the spans are 3 + 6 + 9 + 9 + 9 = 36, the number of figure columns. Figures of one group must be
 * neighbours in `sf4Figures`, or the letters would stand under the wrong group.
 */
const groups = [...groupedBy(sf4Figures, ({ group }) => group)];

/** `whose` says on a further page which report runs on. */
export function Sf4TableHead({ whose }: { whose?: string }) {
  return (
    <>
      <colgroup>
        {sf4Names.map(({ heading, width }) => (
          <col key={heading} style={{ width }} />
        ))}
        {figureColumns.map(({ key, figure }) => (
          <col key={key} style={{ width: figure.isWide ? 46 : undefined }} />
        ))}
      </colgroup>
      <thead>
        {whose && (
          <tr>
            <td colSpan={sf4Names.length + figureColumns.length} className="sf4-table__whose">
              {whose}
            </td>
          </tr>
        )}
        <tr>
          {sf4Names.map(({ heading }) => (
            <th key={heading} scope="col" rowSpan={3}>
              {heading}
            </th>
          ))}
          {groups.map(([group, figures]) =>
            figures.length > 1 ? (
              <th key={group} scope="colgroup" colSpan={figures.length * 3}>
                {group}
              </th>
            ) : (
              <th key={group} scope="colgroup" colSpan={3} rowSpan={2}>
                {group}
                <br />
                {figures[0].heading}
              </th>
            ),
          )}
        </tr>
        <tr>
          {groups.flatMap(([, figures]) =>
            figures.length > 1
              ? figures.map(({ path, heading }) => (
                  <th key={path} scope="colgroup" colSpan={3}>
                    {heading}
                  </th>
                ))
              : [],
          )}
        </tr>
        <tr>
          {figureColumns.map(({ key, letter }) => (
            <th key={key} scope="col" data-figure={key}>
              {letter}
            </th>
          ))}
        </tr>
      </thead>
    </>
  );
}
