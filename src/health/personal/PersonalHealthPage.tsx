/*
 * Puts together a learner's own health page: the header with its actions, the latest results, the
 * evidence, the gauge, the calendar, the term cards and the full comparison. It keeps no state;
 * data flows down to the sections, and each action goes up through a callback. Without personal
 * data an empty panel replaces the sections, while the header and its print button remain.
 */
import { Plus, Printer } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { PageHeader } from '@/app/ui/PageHeader';
import { StatePanel } from '@/app/ui/StatePanel';
import { BmiGauge } from '../BmiGauge';
import {
  approvedOf,
  type HealthMonthSlot,
  type HealthStudentOption,
  type HealthWorkspaceData,
} from '../records';
import { LatestMeasurement } from './LatestMeasurement';
import { MonthlyCalendar } from './MonthlyCalendar';
import { OwnEvidence } from './OwnEvidence';
import { OwnMeasurements } from './OwnMeasurements';
import { TermCards } from './TermCards';
import './PersonalHealthPage.css';

type Props = {
  data: HealthWorkspaceData;
  /** Shows the results alone: nothing can be added. */
  statistics?: boolean;
  /** Why the report could not be printed. */
  error?: string | null;
  /**
   * The caller does the printing and hands a failure back through error, which appears below the
   * header.
   */
  onPrint: () => void;
  /**
   * For a measurement without a given month; onAddMonth is the way in from a calendar month.
   */
  onAdd: () => void;
  onAddMonth: (slot: HealthMonthSlot) => void;
  /**
   * Needs to be told which learner it is about, unlike the callbacks of the sections below, which
   * pass nothing.
   */
  onOpenHistory: (learner: HealthStudentOption) => void;
};

/** What learners see of their own growth. Only approved measurements make results; the others wait in the table. */
export function PersonalHealthPage({
  data: { personal, permissions, terms },
  statistics = false,
  error,
  onPrint,
  onAdd,
  onAddMonth,
  onOpenHistory,
}: Props) {
  // Governs both ways of adding: the header button and the months of the calendar. The permission
  // alone isn't enough, since the statistics view is for reading and the header is drawn even when
  // there is no personal data. In the statistics view the calendar is still shown, with its months
  // disabled.
  const mayMeasure = permissions.can_self_measure && !statistics && personal !== undefined;
  // Adds the student that the sections don't know of. Without personal data it does nothing.
  const openHistory = () => personal && onOpenHistory(personal.student);
  return (
    <div className="personal-health">
      <PageHeader
        eyebrow="My private health screening"
        title="My Health Record"
        about="Review your own term measurements and BMI-for-age screening. Only your role-authorized personal record is shown."
        actions={
          <>
            <Button icon={Printer} onClick={onPrint}>
              Print / PDF
            </Button>
            {mayMeasure && (
              <Button variant="primary" icon={Plus} onClick={onAdd}>
                Add measurement
              </Button>
            )}
          </>
        }
      />
      {error && <Notice tone="danger">{error}</Notice>}
      {!personal && (
        <StatePanel
          type="empty"
          title="No class in this school year"
          message="Choose a school year in which you were enrolled to see your measurements."
        />
      )}
      {personal && (
        <>
          <LatestMeasurement latest={personal.latest} history={personal.history} />
          <OwnEvidence evidence={personal.evidence} />
          <Card>
            <BmiGauge record={personal.latest} records={approvedOf(personal.history)} />
          </Card>
          <MonthlyCalendar months={personal.monthly_calendar} mayMeasure={mayMeasure} onOpen={onAddMonth} />
          <TermCards terms={terms} term_comparison={personal.term_comparison} onOpenHistory={openHistory} />
          <OwnMeasurements history={personal.history} onOpenHistory={openHistory} />
        </>
      )}
    </div>
  );
}
