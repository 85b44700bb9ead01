/*
 * Compares the school's workflows before and after, and lets those with can_edit add or change
 * measurements. ReportPage loads the report and passes it on with a reload function. The add
 * button and the rows of the list open the same dialog by setting the same state; the dialog saves
 * and reloads the report by itself.
 */
import { Plus, ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { ReportPage } from '../ReportPage';
import { getResearchEvaluations } from './api';
import { MeasurementDialog } from './MeasurementDialog';
import { MeasurementList } from './MeasurementList';
import { evaluationFormDefaults, type MeasurementForm } from './measurementForm';
import { PhasePanel } from './PhasePanel';
import './research.css';

/** Whether the school's work has become easier, measured apart from the records of its learners. */
export function ResearchEvaluationPage() {
  // Null means that the dialog is closed. The state lives out here because two places set it: the
  // button among the page's actions and the list in its body. A new measurement starts from the
  // defaults, which have no id. An edited one is laid over them and brings its id along, so
  // measurement 7 is saved as 7 and not as another one.
  const [edited, setEdited] = useState<MeasurementForm | null>(null);
  return (
    <ReportPage
      eyebrow="Protected research evidence"
      title="Research Evaluation Module"
      about="Compare workflow performance before and after implementation without mixing evaluation data into learner records."
      loading="Loading research evaluation"
      load={getResearchEvaluations}
      actions={({ can_edit }) =>
        can_edit && (
          <Button icon={Plus} variant="primary" onClick={() => setEdited(evaluationFormDefaults)}>
            Add measurement
          </Button>
        )
      }
    >
      {({ separation_notice, summary = {}, records = [], can_edit }, reload) => (
        <>
          {separation_notice && <Notice icon={ShieldCheck} title={separation_notice} />}
          <div className="research-phases">
            <PhasePanel phase="before" summary={summary.before} />
            <PhasePanel phase="after" summary={summary.after} />
          </div>
          <Card title="Evaluation measurements">
            <MeasurementList
              measurements={records}
              onEdit={can_edit ? (one) => setEdited({ ...evaluationFormDefaults, ...one }) : undefined}
            />
          </Card>
          {edited && <MeasurementDialog form={edited} reload={reload} onClose={() => setEdited(null)} />}
        </>
      )}
    </ReportPage>
  );
}
