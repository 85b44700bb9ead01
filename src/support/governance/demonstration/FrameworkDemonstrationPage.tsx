/*
 * Renders the evidence chain as a list of numbered buttons and, below it, a card for the selected
 * stage. One index held in state drives both: the numbered buttons set it directly, while Previous
 * and Next stage move it by one and are disabled at the ends, so it stays within the list. The
 * input on the card is not stored with the stage but taken from the output of the one before it.
 */
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { FactList } from '@/app/ui/FactList';
import { Notice } from '@/app/ui/Notice';
import { WorkPage } from '@/app/ui/WorkPage';
import { evidenceChainSteps } from './evidenceChain';
import './demonstration.css';

/** The way from a mark in the classroom to help for a learner, for those to whom the school explains it. */
export function FrameworkDemonstrationPage() {
  // Counts from zero, while the page shows it plus one: index 4 reads Stage 5 of 8. At 0 the
  // lookup of the stage before finds nothing at index -1, so the input falls back to Authorized
  // classroom evidence.
  const [selected, select] = useState(0);
  // The card is drawn only when the index finds a stage, so an empty list would leave just the
  // heading and the notice.
  const stage = evidenceChainSteps[selected];
  return (
    <WorkPage
      className="demonstration"
      eyebrow="Bottom-up research framework"
      title="From Classroom Evidence to Human Outcome"
      about="Select each stage to demonstrate how evidence remains explainable, authorized, and human-governed."
    >
      <ol className="demonstration-chain">
        {evidenceChainSteps.map(({ title, icon: Icon }, index) => (
          <li key={title}>
            <button
              type="button"
              aria-current={index === selected ? 'step' : undefined}
              onClick={() => select(index)}
            >
              <Icon size={20} aria-hidden />
              <strong>{index + 1}</strong> {title}
            </button>
          </li>
        ))}
      </ol>
      {stage && (
        <Card
          className="demonstration-stage"
          eyebrow={`Stage ${selected + 1} of ${evidenceChainSteps.length}`}
          title={
            <>
              <stage.icon size={24} aria-hidden /> {stage.title}
            </>
          }
          actions={
            <>
              <Button disabled={selected === 0} onClick={() => select(selected - 1)}>
                Previous
              </Button>
              <Button
                variant="primary"
                disabled={selected === evidenceChainSteps.length - 1}
                onClick={() => select(selected + 1)}
              >
                Next stage
              </Button>
            </>
          }
        >
          <p>{stage.control}</p>
          <FactList
            facts={[
              ['Input', evidenceChainSteps[selected - 1]?.output ?? 'Authorized classroom evidence'],
              ['Control', stage.control],
              ['Output', stage.output],
            ]}
          />
        </Card>
      )}
      <Notice title="Human authority remains final">
        No stage diagnoses a learner or silently alters an authoritative record. Uncertainty, source
        provenance, access decisions, and reviewer actions remain visible throughout the chain.
      </Notice>
    </WorkPage>
  );
}
