/*
 * Shows one learner's identity, a row for each evidence domain and, if there are any, the
 * recommendations. The rows follow evidenceDomains, not the keys of the learner's evidence, so
 * each card has the same rows in the same order. A decision pressed in a Recommendation comes back
 * up through here, where the learner's id and the recommendation are added for the page to open
 * its dialog with.
 */
import { Link } from 'react-router';
import { directoryPersonName } from '@/app/personNames';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import type { Deciding } from './DecisionDialog';
import { Recommendation } from './Recommendation';
import type { MonitoredLearner } from './records';
import { evidenceDomains } from './texts';

/**
 * Without onDecide the recommendations can still be read, but they carry no buttons.
 */
type Props = { learner: MonitoredLearner; onDecide?: (deciding: Deciding) => void };

/** A learner, what the records of each domain say, and what might be done. */
export function LearnerCard({ learner, onDecide }: Props) {
  const { id, lrn, section_name, profile_photo_ready, evidence, recommendations } = learner;
  const name = directoryPersonName(learner);
  return (
    <Card className="report-case support-case" label={name}>
      <div>
        <div className="support-learner">
          <LearnerPhoto studentId={id} ready={profile_photo_ready} name={name} iconFallback />
          <div>
            <h2>{name}</h2>
            <p>
              {section_name} · LRN {lrn || 'not recorded'}
            </p>
          </div>
          <Link to={`/students/${id}`}>Open learner record</Link>
        </div>
        <dl className="support-evidence">
          {evidenceDomains.map(({ key, label, icon: Icon }) => {
            // A domain missing from evidence reads "Not on record" and has no count. Null records
            // hide the count while 0 still shows one, hence the comparison with null and not a
            // test for truth. A summary of "Sep 30, 2026" with 2 records reads "Sep 30, 2026 2
            // records".
            const { summary = 'Not on record', records = null } = evidence[key] ?? {};
            return (
              <div key={key}>
                <dt>
                  <Icon size={15} aria-hidden /> {label}
                </dt>
                <dd>
                  {summary} {records !== null && <small>{counted(records, 'record')}</small>}
                </dd>
              </div>
            );
          })}
        </dl>
      </div>
      {recommendations.length > 0 && (
        <section className="support-recommendations">
          <header>
            <p className="eyebrow">Transparent rules</p>
            <h3>{counted(recommendations.length, 'recommendation')} for verification</h3>
          </header>
          {recommendations.map((recommendation) => (
            <Recommendation
              key={recommendation.key}
              recommendation={recommendation}
              onDecide={onDecide && ((decision) => onDecide({ learner: id, recommendation, decision }))}
            />
          ))}
        </section>
      )}
    </Card>
  );
}
