/*
 * Shows the report as a short table with one row per line of the sheet, and opens the full figures
 * of a line in a dialog. The rows come from the same line list that also holds the sheet's bands,
 * which are dropped here because they carry no figures. Which line is open is the only state;
 * closing the dialog clears it.
 */
import { useState } from 'react';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { NameButton } from '@/app/ui/NameButton';
import { Table } from '@/app/ui/table/Table';
import type { Sf4Report } from './api';
import { figureText, sexes, sf4Figures } from './figures';
import { type FigureLine, isBand, sf4Lines } from './sf4Lines';

/**
 * The section is added only where there is one, so a line without it gets no dangling dot.
 */
const nameOf = ({ name, figures }: FigureLine) => [name, figures.section].filter(Boolean).join(' · ');

/** On a phone the sheet's figures are too small to read: they open from here. */
export function Sf4List({ report }: { report: Sf4Report }) {
  // Holds the line itself and not its key, so an open dialog keeps the figures it was opened with
  // even if a new report arrives.
  const [opened, setOpened] = useState<FigureLine | null>(null);
  // The type guard lets the code below read `figures` and `kind` without checking for bands again.
  const lines = sf4Lines(report).filter((line): line is FigureLine => !isBand(line));
  // The last line is taken as that of the whole school, so this relies on the order in which
  // `sf4Lines` returns them. A slice gives an empty list when there are no lines, where an index
  // would give undefined.
  const school = lines.slice(-1);
  // The school's line is left out of its own kind, or it would be listed twice with the same React
  // key.
  const ofKind = (kind: FigureLine['kind']) =>
    lines.filter((line) => line.kind === kind && !school.includes(line));
  // The widest figures come first. Lines in the order section A, section B, grade, school are
  // listed as school, grade, section A, section B. Within a kind the order of the sheet remains.
  const listed = [...school, ...ofKind('total'), ...ofKind('grade'), ...ofKind('section')];
  return (
    <>
      <Table data-print="hide" aria-label="Sections">
        <thead>
          <tr>
            <th scope="col">Section</th>
            <th scope="col">Registered</th>
            <th scope="col">Attendance</th>
          </tr>
        </thead>
        <tbody>
          {listed.map((line) => (
            <tr key={line.key}>
              <th scope="row">
                <NameButton onClick={() => setOpened(line)}>
                  <strong>{nameOf(line)}</strong>
                </NameButton>
              </th>
              <td>{figureText(line.figures.registered?.total)}</td>
              <td>{figureText(line.figures.attendance?.percentage?.total)}%</td>
            </tr>
          ))}
        </tbody>
      </Table>
      {opened && (
        <ModalDialog open title={nameOf(opened)} onClose={() => setOpened(null)}>
          {opened.figures.adviser && <p>{opened.figures.adviser}</p>}
          <Table>
            <thead>
              <tr>
                <th scope="col">Figure</th>
                {sexes.map(({ sex, letter, name }) => (
                  <th key={sex} scope="col" title={name}>
                    {letter}
                  </th>
                ))}
              </tr>
            </thead>
            <tbody>
              {sf4Figures.map(({ path, label, unit = '', of }) => (
                <tr key={path}>
                  <th scope="row">{label}</th>
                  {sexes.map(({ sex }) => (
                    <td key={sex}>
                      {figureText(of(opened.figures)?.[sex])}
                      {unit}
                    </td>
                  ))}
                </tr>
              ))}
            </tbody>
          </Table>
        </ModalDialog>
      )}
    </>
  );
}
