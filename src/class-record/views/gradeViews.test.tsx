/*
 * Renders the grade tables, the learner's record, the grade card and the score cells in a browser,
 * then checks the text, computed styles and keyboard behaviour. Most tests start from the class
 * record that `record` builds and override a few of its fields, and `views` lets one expectation
 * run against several views of the same record. `termsIn` reads the term grades back from whatever
 * markup a view uses. The score tests mount `TypedScores` instead, which holds the scores in state
 * and feeds each change back into the cells.
 */
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Grid } from '@/app/ui/grid/Grid';
import { GridRow } from '@/app/ui/grid/GridRow';
import { FinalizedGradesList } from '../FinalizedGradesList';
import type { Score, ScoreNote, ScoreTyping } from '../scores';
import type { ClassRecord } from '../types';
import { AdviserGradeTable } from './AdviserGradeTable';
import { FinalGradeTable } from './FinalGradeTable';
import { GradeCard } from './GradeCard';
import { MyGradeRecord } from './MyGradeRecord';
import { ReleasedGradeTable } from './ReleasedGradeTable';
import { ScoreCell } from './ScoreCell';

// Some tests narrow the page to 390 pixels, so the width is set again before each one. The
// returned promise makes the runner wait for the resize.
beforeEach(() => page.viewport(1280, 800));

/** Term 1 is final; term 2 has a grade that isn't; term 3 has none. */
const record = (more: Partial<ClassRecord> = {}): ClassRecord => ({
  load: { id: 1, section_id: 1, subject: { id: 1, name: 'Science' } },
  period: { number: 1, label: 'Term 1', uses_terms: true },
  periods: [1, 2, 3],
  weights: { written_work: 20, performance_task: 50, quarterly_exam: 30 },
  items: [],
  students: [
    {
      id: 1,
      name: 'Cruz, Ana',
      sex: 'Female',
      profile_photo_ready: false,
      term_grades: { 1: 88, 2: 91, 3: null },
    },
  ],
  viewer_mode: 'released',
  finalized_periods: [1],
  ...more,
});

/**
 * The tables for staff take their learners apart from the record: a list in order and a set of
 * ids. Here the set holds each student's id, so nobody in the record is left out.
 */
const listed = ({ students }: ClassRecord) => ({
  inOrder: students,
  found: new Set(students.map(({ id }) => id)),
});

/**
 * Each entry takes one record, whatever props its view wants, so a test can pick a view by its
 * key.
 */
const views = {
  released: (shown: ClassRecord) => <ReleasedGradeTable records={[shown]} />,
  learner: (shown: ClassRecord) => <MyGradeRecord record={shown} />,
  adviser: (shown: ClassRecord) => (
    <AdviserGradeTable record={shown} learners={listed(shown)} onStudent={() => {}} />
  ),
};

/** The three terms of the learner, of whom the first grade is 88. */
function termsIn(container: Element): (string | null)[] {
  // A table has td cells, a grid has gridcell roles and the tiles have their own class; the
  // selector takes all three in document order.
  const cells = [...container.querySelectorAll('td, [role="gridcell"], .metric-tile__value')].map(
    (cell) => cell.textContent,
  );
  // The slice starts at the first cell whose whole text is 88, so a record read this way has to
  // keep 88 as its first term grade. Without such a cell the index is -1, the slice holds at most
  // one cell and the comparison fails.
  const first = cells.indexOf('88');
  return cells.slice(first, first + 3);
}

// Term 2 has 91 but isn't final. Without partial grades it reads as still to come, as does term 3;
// with them 91 appears and the empty term 3 becomes a dash. The adviser's cells stay blank either
// way.
test.each([
  ['released', false, ['88', 'Not yet final', 'Not yet final']],
  ['released', true, ['88', '91', '—']],
  ['learner', false, ['88', 'Not yet final', 'Not yet final']],
  ['learner', true, ['88', '91', '—']],
  ['adviser', false, ['88', '', '']],
  ['adviser', true, ['88', '', '']],
] as const)('%s view, partial grades released: %j', async (view, show_partial_grades, terms) => {
  const { container } = await render(views[view](record({ show_partial_grades })));
  expect(termsIn(container)).toEqual(terms);
});

test.each([
  ['released', false],
  ['released', true],
  ['learner', false],
  ['learner', true],
] as const)(
  '%s view goes by each term, partial grades of the open one released: %j',
  async (view, isShown) => {
    // A list of shown terms outranks the flag. With [2] and the flag off, 91 is still shown; with
    // [1, 2] and the flag on, term 3 stays "Not yet final", where the flag alone would have given
    // a dash.
    const shown_periods = isShown ? [1, 2] : [2];
    const { container } = await render(views[view](record({ show_partial_grades: isShown, shown_periods })));
    expect(termsIn(container)).toEqual(['88', '91', 'Not yet final']);
    if (view === 'learner') expect(container.textContent).toContain('released provisional grades');
  },
);

test.each(['released', 'learner'] as const)(
  '%s view has the partial grades of the terms that show them, whichever is open',
  async (view) => {
    // The open term is 2 with the flag on, then 3 with the flag off. The outcome must be the same,
    // because shown_periods alone decides.
    for (const number of [2, 3]) {
      const shown = record({
        period: { number, label: `Term ${number}`, uses_terms: true },
        show_partial_grades: number === 2,
        shown_periods: [2],
        has_provisional_grades: true,
      });
      const { container, unmount } = await render(views[view](shown));
      expect(termsIn(container)).toEqual(['88', '91', 'Not yet final']);
      expect(container.textContent).not.toContain('Only finalized term grades');
      // The first view goes before the second is rendered, so the two never share the page.
      await unmount();
    }
  },
);

test.each(['released', 'learner'] as const)(
  '%s view waits for a grade that a former class has yet to release',
  async (view) => {
    // The class has finalized term 2 and also shows partial grades, yet a term in
    // awaited_elsewhere overrules both. Term 3 isn't awaited, so its missing grade reads as a
    // dash.
    const shown = record({ finalized_periods: [1, 2], show_partial_grades: true });
    // Changing the learners in place is harmless to other tests, because `record` builds new
    // objects on each call.
    for (const learner of shown.students) {
      learner.term_grades = { 1: 88, 3: null };
      learner.awaited_elsewhere = [2];
    }
    const { container } = await render(views[view](shown));
    expect(termsIn(container)).toEqual(['88', 'Not yet final', '—']);
  },
);

test.each(['released', 'learner', 'adviser'] as const)(
  '%s view has the grade that a former class has released',
  async (view) => {
    const shown = record();
    // The class itself has finalized term 1 only. `isFinalFor` joins both lists, so term 2 counts
    // as final and its 91 may be read.
    for (const learner of shown.students) learner.finalized_elsewhere = [2];
    const { container } = await render(views[view](shown));
    expect(container.textContent).toContain('91');
  },
);

test('a family reads in each row which grades are to come and which there are not', async () => {
  // This subject has no term 3, so its last cell is a dash, while Science has a third term whose
  // grade is still to come.
  const ofTwoTerms = record({
    load: { id: 2, section_id: 1, subject: { id: 2, name: 'Statistics' } },
    periods: [1, 2],
  });
  const { container } = await render(<ReleasedGradeTable records={[record(), ofTwoTerms]} />);
  // The first cell of a row is skipped; the next four are the subject and its three terms. Both
  // records have the same learner, so the rows are sorted by subject name.
  const rows = [...container.querySelectorAll('tbody tr')].map((row) =>
    [...row.children].slice(1, 5).map((cell) => cell.textContent),
  );
  expect(rows).toEqual([
    ['Science', '88', 'Not yet final', 'Not yet final'],
    ['Statistics', '88', 'Not yet final', '—'],
  ]);
});

test.each([
  ['released', 1280],
  ['released', 390],
  ['learner', 1280],
] as const)(
  '%s view at %i pixels: a grade that may still change is paler than a final one',
  async (view, width) => {
    await page.viewport(width, 800);
    const screen = await render(views[view](record({ show_partial_grades: true })));
    // The order of the list matters: 88 belongs to the finalized term 1, and 91 is visible only
    // through the partial grades.
    const [final, early] = ['88', '91'].map((grade) => getComputedStyle(screen.getByText(grade).element()));
    expect(Number(final?.fontWeight)).toBeGreaterThan(Number(early?.fontWeight));
    expect(final?.color).not.toBe(early?.color);
  },
);

test('on a phone, too, a final grade that fails is red, and each grade is read out with its term', async () => {
  const shown = record({ finalized_periods: [1, 2, 3] });
  for (const learner of shown.students) learner.final_grade = 74;
  const screen = await render(<ReleasedGradeTable records={[shown]} />);
  // The style is read anew on each call, so the same helper can compare the colour before and
  // after the page narrows.
  const colorOf = (grade: string) => getComputedStyle(screen.getByText(grade).element()).color;
  // The colour is first proved to differ from that of a passing grade at full width. Otherwise the
  // later comparison would also hold if no grade were red.
  const red = colorOf('74');
  expect(red).not.toBe(colorOf('88'));
  await page.viewport(390, 800);
  expect(colorOf('74')).toBe(red);
  const cell = screen.getByRole('cell', { name: '91' }).element();
  // The term is generated by CSS, so it isn't in the cell's text and has to be read from the
  // pseudo-element.
  expect(getComputedStyle(cell, '::before').content).toContain('Term 2');
});

test('provisional grades carry the watermark', async () => {
  // Both records hold the same grades, so the watermark can only follow has_provisional_grades.
  const screen = await render(<ReleasedGradeTable records={[record({ has_provisional_grades: true })]} />);
  await expect.element(screen.getByText('GRADES ARE NOT FINAL')).toBeInTheDocument();
  await screen.rerender(<ReleasedGradeTable records={[record()]} />);
  await expect.element(screen.getByText('GRADES ARE NOT FINAL')).not.toBeInTheDocument();
});

test('a learner without a linked record is told so', async () => {
  const screen = await render(<MyGradeRecord record={record({ students: [] })} />);
  await expect.element(screen.getByText('No grade record is available')).toBeVisible();
});

test('the final-grade table names who left and opens the learner', async () => {
  const onStudent = vi.fn();
  // Only one score of term 1 is given. The row must therefore show 17.5 and eleven dashes before
  // the final grade, which also proves that missing terms don't shift the columns.
  const shown = record({
    students: [
      {
        id: 4,
        name: 'Diaz, Leo',
        sex: 'Male',
        lrn: '12',
        profile_photo_ready: false,
        exit_type: 'dropped_out',
        attendance_end_date: '2026-08-14',
        period_summaries: { 1: { written_work_ws: 17.5 } },
        final_grade: 74,
        final_remarks: 'Failed',
      },
    ],
  });
  const screen = await render(
    // Its head stays below the top bar of the page.
    <main style={{ marginTop: 'var(--page-top)' }}>
      <FinalGradeTable record={shown} learners={listed(shown)} onStudent={onStudent} />
    </main>,
  );
  const cells = [...screen.container.querySelectorAll('[data-learner] > *')].map((cell) => cell.textContent);
  expect(cells[0]).toMatch(/DIAZ, Leo.*Dropped out · Aug 14, 2026$/);
  expect(cells.slice(1)).toEqual(['17.5', ...Array(11).fill('—'), '74', 'Failed']);
  // Gives the text of the marked cell, or undefined when none is marked: the final grade is marked
  // under the pointer, the remarks aren't.
  const guided = () => screen.container.querySelector('.tvr-hover-target')?.textContent;
  await screen.getByRole('gridcell', { name: '74' }).hover();
  expect(guided()).toBe('74');
  await screen.getByRole('gridcell', { name: 'Failed' }).hover();
  expect(guided()).toBeUndefined();
  await screen.getByRole('button', { name: /DIAZ, Leo/ }).click();
  expect(onStudent).toHaveBeenCalledWith(shown.students[0]);
});

const subject = {
  id: 1,
  name: 'Science',
  teacher_ids: [9],
  schedule: [{ day: 'Monday', time_start: '07:30' }],
};
/**
 * Only id 9 is among the subject's teachers. The other one is there to show that the card doesn't
 * simply take the first.
 */
const teachers = [
  { id: 8, name: 'Jose Cruz' },
  { id: 9, name: 'Ana Reyes' },
];

test.each([
  [
    true,
    ['Teacher preview · not yet finalized', 'Term grade'],
    ['Final grade', 'Mon', 'Download grade image'],
  ],
  [false, ['Official finalized result', 'Final grade', 'Mon7:30 AM', 'Download grade image'], ['Term grade']],
])('a grade card, preview: %j', async (preview, present, absent) => {
  const { container } = await render(
    <GradeCard
      preview={preview}
      subject={subject}
      teachers={teachers}
      student={{ name: 'Ana' }}
      periodMode="quarters"
      result={{ period: 2, grade: 90, written_work: 0 }}
    />,
  );
  // A score of zero must read as 0 and a missing one as a dash, so the result has written work of
  // 0 and no performance task.
  for (const text of ['Quarter 2', 'LRN —', 'WW0', 'PT—', 'Ana Reyes', ...present]) {
    expect(container.textContent).toContain(text);
  }
  for (const text of ['Jose Cruz', ...absent]) expect(container.textContent).not.toContain(text);
});

test('the list of finalized grades shows nothing until there is one', async () => {
  const { container, rerender } = await render(<FinalizedGradesList subjects={[subject]} />);
  expect(container.textContent).toBe('');
  await rerender(
    <FinalizedGradesList
      subjects={[
        {
          ...subject,
          finalized_grades: [
            { period: 1, grade: 80 },
            { period: 2, grade: 81 },
          ],
        },
      ]}
    />,
  );
  expect(container.querySelectorAll('article')).toHaveLength(2);
});

/**
 * Keyed by the learner's name; a name without an entry has no score.
 */
type ShownScores = Record<string, { value: Score; note?: ScoreNote }>;

/**
 * Ben's cell is locked, so Enter in Ana's cell leads to Cara's.
 */
function TypedScores({ before = {} }: { before?: ShownScores }) {
  const [scores, setScores] = useState(before);
  // Remembers, for each typing, the score from before it began. The initializer runs once, so the
  // map outlives the renders between two keys.
  const [former] = useState(() => new WeakMap<ScoreTyping, Score>());
  return (
    <Grid label="Scores" columns={[{ width: 10 }]} head={null}>
      {['Ana', 'Ben', 'Cara'].map((name) => (
        <GridRow key={name}>
          <ScoreCell
            value=""
            {...scores[name]}
            column="quiz"
            max={20}
            lock={name === 'Ben' ? 'Shared' : ''}
            label={name}
            onChange={(_, { score, note }, typing) => {
              // Only the first change of a typing finds `current` unset. Later keys must not
              // overwrite the remembered score: typing 15 over 12 has to keep 12, not 1.
              if (!typing.current) former.set(typing, scores[name]?.value ?? '');
              typing.current = { former: [] };
              // A change without a score puts the remembered one back. The note is replaced each
              // time, so an old one doesn't linger.
              setScores({ ...scores, [name]: { value: score ?? former.get(typing) ?? '', note } });
            }}
          />
        </GridRow>
      ))}
    </Grid>
  );
}

test('scores are typed down a column, within their limits, and Escape puts the former one back', async () => {
  const screen = await render(<TypedScores />);
  const cell = (name: string) => screen.getByLabelText(name, { exact: true });
  await cell('Ana, no score of 20').click();
  await userEvent.keyboard('7.05{Enter}99');
  await expect.element(cell('Ana, 7.05 of 20')).toHaveTextContent('7.05');
  // Not only the eye learns that this is not what was typed, also after the next key.
  await expect.element(screen.getByRole('alert')).toHaveTextContent('99 lowered');
  // Back in Ana's cell, 12 replaces 7.05, while Cara keeps the 20 that 99 was lowered to, along
  // with its note.
  await userEvent.keyboard('{ArrowUp}12');
  await expect.element(screen.getByRole('textbox')).toHaveValue('12');
  await expect.element(cell('Cara, 20 of 20')).toHaveTextContent('2099 lowered');
  // Escape undoes the 12, and Enter moves on to Cara again.
  await userEvent.keyboard('{Escape}{Enter}');
  await expect.element(cell('Ana, 7.05 of 20')).toBeVisible();
  // One Backspace empties the whole 20, and the note goes with it.
  await userEvent.keyboard('{Backspace}');
  await expect.element(cell('Cara, no score of 20')).toHaveValue('');
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});

test('a press replaces the score, also where the field waits for the next Enter', async () => {
  const screen = await render(<TypedScores before={{ Cara: { value: 12 } }} />);
  const cell = (name: string) => screen.getByLabelText(name, { exact: true });
  await cell('Ana, no score of 20').click();
  // Cara's cell is already a field while Ana's is being typed in, and pressing it must still
  // select the old score.
  await expect.element(cell('Cara, 12 of 20')).toHaveValue('12');
  await cell('Cara, 12 of 20').click();
  await userEvent.keyboard('5');
  await expect.element(cell('Cara, 5 of 20')).toHaveValue('5');
  await userEvent.keyboard('{Escape}');
  await expect.element(cell('Cara, 12 of 20')).toBeVisible();
  await cell('Cara, 12 of 20').click();
  await userEvent.keyboard('7');
  await expect.element(cell('Cara, 7 of 20')).toHaveValue('7');
  // Nobody comes after Cara.
  await userEvent.keyboard('{Enter}9');
  // The 9 lands nowhere; appended to the 7 it would have made 79, which is over the limit.
  await expect.element(cell('Cara, 7 of 20')).toHaveTextContent('7');
});

test('whoever returns to a field before it has closed replaces its score, and Escape keeps the last one', async () => {
  const screen = await render(<TypedScores before={{ Ana: { value: 12 } }} />);
  const cell = (name: string) => screen.getByLabelText(name, { exact: true });
  await cell('Ana, 12 of 20').click();
  await userEvent.keyboard('15');
  const field = cell('Ana, 15 of 20').element() as HTMLInputElement;
  // Blur and press follow each other without an await, so the field has no time to close in
  // between.
  field.blur();
  const press = new MouseEvent('mousedown', { bubbles: true, cancelable: true });
  field.dispatchEvent(press);
  // The default action of a press would place the caret and undo the selection.
  expect(press.defaultPrevented).toBe(true);
  // Both digits of 15 are selected, so the next key replaces them.
  expect([field.selectionStart, field.selectionEnd]).toEqual([0, 2]);
  await userEvent.keyboard('9');
  await expect.element(cell('Ana, 9 of 20')).toHaveValue('9');
  await userEvent.keyboard('{Escape}');
  // Coming back began a new typing, so Escape returns to 15 and not to the 12 from before the
  // first.
  await expect.element(cell('Ana, 15 of 20')).toHaveValue('15');
});
