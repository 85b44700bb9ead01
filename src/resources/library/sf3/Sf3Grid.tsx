/*
 * Draws the table of one sheet: a row per learner, a pair of date cells per title, and totals
 * where the class ends. It gets the whole class as well as the sheet, because a learner's number
 * and the totals depend on everyone, while the rows show only the sheet's own learners. Numbers
 * are positions within the male, female or remaining group, so they start again at 1 in each.
 */
import { Fragment } from 'react';
import { LearnerGroup } from '@/papers/pieces';
import type { Sf3Learner } from '../api';
import {
  bookOf,
  formatSf3Date,
  learnerGroups,
  remarksOf,
  type Sheet,
  titlesOnSheet,
  totalsOf,
} from './sheets';

/**
 * Head, rows and totals all map over these fixed places, not over the sheet's titles, so the
 * columns stay aligned when a sheet has fewer titles.
 */
const places = Array.from({ length: titlesOnSheet }, (_, place) => place);
/**
 * Two date columns per title, plus number, name and remarks: 2 × 10 + 3 = 23. It must change
 * together with the columns below.
 */
const columnCount = 2 * titlesOnSheet + 3;

type RowProps = { learner: Sf3Learner; number: number; titles: readonly string[] };

function LearnerRow({ learner, number, titles }: RowProps) {
  return (
    <tr data-listed>
      <td>{number}</td>
      <th scope="row" className="sf3-grid__name">
        {learner.name}
      </th>
      {places.map((place) => {
        // With 12 titles the second sheet has only two, so places 2 to 9 find no title and their
        // cells get no dates.
        const title = titles[place];
        const book = title === undefined ? undefined : bookOf(learner, title);
        return (
          <Fragment key={place}>
            <td>{formatSf3Date(book?.issued)}</td>
            <td>{formatSf3Date(book?.returned)}</td>
          </Fragment>
        );
      })}
      <td className="sf3-grid__remarks">{remarksOf(learner)}</td>
    </tr>
  );
}

type Props = { students: readonly Sf3Learner[]; sheet: Sheet };

/** Who got which book, and when it came back. */
export function Sf3Grid({ students, sheet }: Props) {
  const { titles, firstTitle, learners, endsClass } = sheet;
  const { male, female, others } = learnerGroups(students);
  // `includes` compares objects by identity, so the sheet must hold the very objects of
  // `students`; a copy of a learner would get no row.
  const isHere = (learner: Sf3Learner) => learners.includes(learner);
  // Their numbers go on from sheet to sheet.
  const rowIn = (group: readonly Sf3Learner[]) => (learner: Sf3Learner) => (
    <LearnerRow key={learner.id} learner={learner} number={group.indexOf(learner) + 1} titles={titles} />
  );
  // A group without learners keeps its band on every sheet, while a group with learners has one
  // only where some of them stand. With 26 boys on the first sheet and 24 girls on the second,
  // each sheet shows one band.
  const band = (label: string, group: readonly Sf3Learner[]) =>
    (group.length === 0 || group.some(isHere)) && (
      <LearnerGroup label={label} learners={group.filter(isHere)} columnCount={columnCount}>
        {rowIn(group)}
      </LearnerGroup>
    );
  return (
    <table className="records sf3-grid">
      <colgroup>
        <col style={{ width: 24 }} />
        <col style={{ width: 176 }} />
        <col span={2 * titlesOnSheet} />
        <col style={{ width: 118 }} />
      </colgroup>
      <thead>
        <tr>
          <th scope="col" rowSpan={3}>
            No.
          </th>
          <th scope="col" rowSpan={3}>
            Name of Learner
          </th>
          {places.map((place) => (
            <th key={place} scope="colgroup" colSpan={2}>
              Subject Area & Title {firstTitle + place}
            </th>
          ))}
          <th scope="col" rowSpan={3}>
            Remarks / Action Taken
          </th>
        </tr>
        <tr>
          {places.map((place) => (
            <th key={place} scope="colgroup" colSpan={2} className="sf3-grid__title">
              {titles[place]}
            </th>
          ))}
        </tr>
        <tr>
          {places.map((place) => (
            <Fragment key={place}>
              <th scope="col">Issued</th>
              <th scope="col">Returned</th>
            </Fragment>
          ))}
        </tr>
      </thead>
      <tbody>
        {band('MALE', male)}
        {band('FEMALE', female)}
        {others.filter(isHere).map(rowIn(others))}
        {endsClass && (
          <tr className="sf3-grid__totals">
            <th scope="row" colSpan={2}>
              COMBINED TOTAL
            </th>
            {places.map((place) => {
              // Counted over the whole class, not this sheet's learners, as the row appears only
              // where the class ends. A count of 0 is left blank.
              const { issued, returned } = totalsOf(students, titles[place] ?? '');
              return (
                <Fragment key={place}>
                  <td>{issued || ''}</td>
                  <td>{returned || ''}</td>
                </Fragment>
              );
            })}
            <td />
          </tr>
        )}
      </tbody>
    </table>
  );
}
