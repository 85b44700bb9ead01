/*
 * Lays out a senior-high card as two landscape A4 sheets with two panels on each. The card hands
 * the same props to both sheets, and each sheet picks its own panels and decides whether it bears
 * the mark of provisional grades. The shared sheet and panel pieces below put the content of a
 * panel into a fitted frame. Panels are numbered in the reading order of the folded booklet, so
 * the outer sheet holds 4 and 1, the inner one 2 and 3.
 */
import type { ReactNode } from 'react';
import { PaperSheet } from '@/papers/PaperSheet';
import type { SchoolFormReport } from '../api';
import { FittedContent } from './FittedContent';
import { ProvisionalMark } from './ProvisionalMark';
import { AttendancePanel, FrontPanel, LastTermPanel, SecondTermPanel } from './Sf9bPanels';
import './reportCard.css';
import './Sf9bReportCard.css';

/**
 * The two sides keep the proportion of landscape A4: 1500 / 1060 is about 1.415, as 297 / 210 is
 * about 1.414. The sheet below takes only the width, so change both together.
 */
export const sf9bPageSize = { width: 1500, height: 1060 };

type Props = { data: SchoolFormReport; blankGrades?: boolean };

/** The senior-high report card: printed back to back and folded, its two pages are a booklet. */
export function Sf9bReportCard(props: Props) {
  return (
    <>
      <Sf9bOuterPage {...props} />
      <Sf9bInnerPage {...props} />
    </>
  );
}

export function Sf9bOuterPage({ data, blankGrades = false }: Props) {
  // The mark needs a flag that is exactly true: a report without the flag counts as final, and a
  // card with blank grades has nothing to mark.
  return (
    <Page isProvisional={!blankGrades && data.has_provisional_grades === true}>
      <Panel number={4}>
        <AttendancePanel data={data} />
      </Panel>
      <Panel number={1}>
        <FrontPanel data={data} blankGrades={blankGrades} />
      </Panel>
    </Page>
  );
}

export function Sf9bInnerPage({ data, blankGrades = false }: Props) {
  return (
    <Page isProvisional={!blankGrades && data.has_provisional_grades === true}>
      <Panel number={2}>
        <SecondTermPanel data={data} blankGrades={blankGrades} />
      </Panel>
      <Panel number={3}>
        <LastTermPanel data={data} blankGrades={blankGrades} />
      </Panel>
    </Page>
  );
}

function Page({ isProvisional, children }: { isProvisional: boolean; children: ReactNode }) {
  return (
    <PaperSheet
      paper="a4"
      landscape
      width={sf9bPageSize.width}
      margin={0}
      className="report-card report-card-serif card-page sf9b-page"
    >
      {isProvisional && <ProvisionalMark />}
      <div className="sf9b-panels">{children}</div>
    </PaperSheet>
  );
}

function Panel({ number, children }: { number: number; children: ReactNode }) {
  return (
    <section className="sf9b-panel" data-panel={number}>
      <FittedContent>{children}</FittedContent>
    </section>
  );
}
