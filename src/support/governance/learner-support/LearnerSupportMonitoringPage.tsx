/*
 * Loads the learner support report through ReportPage and lets the reader search it, see the
 * totals and decide on recommendations. ReportPage hands the loaded report and a reload function
 * to Learners, which filters the list and passes each match to a LearnerCard. A decision pressed
 * on a card is kept as state here, and that state opens the DecisionDialog. The dialog gets
 * reload, so that the report can be read again after a save.
 */
import { ShieldCheck } from 'lucide-react';
import { useMemo, useState } from 'react';
import { directoryPersonName } from '@/app/personNames';
import { finderOf } from '@/app/textSearch';
import { Badge } from '@/app/ui/Badge';
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { GrowingList } from '@/app/ui/GrowingList';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { ReportPage } from '../ReportPage';
import { getLearnerSupport } from './api';
import { type Deciding, DecisionDialog } from './DecisionDialog';
import { LearnerCard } from './LearnerCard';
import type { LearnerSupportReport } from './records';
import { confidenceLabel } from './texts';
import './learnerSupport.css';

/** Which learner may need someone, by the school's own records. */
export const LearnerSupportMonitoringPage = () => (
  <ReportPage
    eyebrow="Human-verified rule recommendations"
    title="Learner Support Monitoring"
    about="Review transparent evidence patterns without automatically labeling, ranking, or diagnosing learners."
    loading="Loading learner support evidence"
    load={getLearnerSupport}
  >
    {(report, reload) => <Learners report={report} reload={reload} />}
  </ReportPage>
);

type Props = { report: LearnerSupportReport; reload: () => Promise<void> };

function Learners({ report, reload }: Props) {
  // Any part of the report may be absent. Without learners the totals are 0, and without
  // can_decide the cards get no onDecide and so show no buttons.
  const { notice, confidence_legend = {}, learners = [], can_decide = false } = report;
  const isPhone = useMediaQuery('phone');
  const [search, setSearch] = useState('');
  // Null means that no dialog is open. Otherwise it holds the learner and recommendation as they
  // were when the button was pressed, so a new report arriving behind the dialog doesn't change
  // what is being decided.
  const [deciding, setDeciding] = useState<Deciding | null>(null);
  // One finder is made for the search text and then asked about each learner's name, LRN and
  // section. The matches keep the report's order.
  const found = useMemo(() => {
    const isFound = finderOf(search);
    return learners.filter((learner) =>
      isFound(directoryPersonName(learner), learner.lrn, learner.section_name),
    );
  }, [learners, search]);
  // Counts over the learners found, not the whole report, so both totals follow the search.
  const recommendations = found.reduce((sum, learner) => sum + learner.recommendations.length, 0);

  // Built once and placed in one of two spots: folded into a details element on a phone, open
  // elsewhere. The code from the server also names the class that styles the entry.
  const legend = (
    <dl className="confidence-legend">
      {Object.entries(confidence_legend).map(([code, explanation]) => (
        <div key={code} className={`confidence--${code}`}>
          <dt>
            <Badge>{confidenceLabel(code)}</Badge>
          </dt>
          <dd>{explanation}</dd>
        </div>
      ))}
    </dl>
  );

  return (
    <>
      {notice && <Notice icon={ShieldCheck} title={notice} />}
      {isPhone ? (
        <details>
          <summary>Confidence levels</summary>
          {legend}
        </details>
      ) : (
        legend
      )}
      <div className="work-page__state">
        <CountStrip
          label="Learners"
          counts={[
            { label: found.length === 1 ? 'learner' : 'learners', value: grouped(found.length) },
            {
              label: recommendations === 1 ? 'recommendation' : 'recommendations',
              value: grouped(recommendations),
              tone: 'info',
            },
          ]}
        />
        <SearchBox
          label="Search learners"
          placeholder="Search learner, LRN, or section"
          value={search}
          onChange={setSearch}
        />
      </div>
      <GrowingList items={found} keyOf={({ id }) => id}>
        {(learner) => <LearnerCard learner={learner} onDecide={can_decide ? setDeciding : undefined} />}
      </GrowingList>
      {deciding && <DecisionDialog {...deciding} reload={reload} onClose={() => setDeciding(null)} />}
    </>
  );
}
