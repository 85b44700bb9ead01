/*
 * Lays out a verdict card from its props alone, with no state of its own; the score drives both
 * the ring and the printed percentage.
 */
import type { ComponentProps, ReactNode } from 'react';
import { Card } from '@/app/ui/Card';
import { FactList } from '@/app/ui/FactList';
import { ProgressRing } from '@/app/ui/ProgressRing';

type Props = {
  label: string;
  /** 0 to 100 */
  score: number;
  /**
   * Completes the modifier class, so success gives verdict-panel--success.
   */
  tone: 'success' | 'warning' | 'danger';
  heading: string;
  line: string;
  /**
   * Typed from FactList's own prop, so the two cannot drift apart.
   */
  facts: ComponentProps<typeof FactList>['facts'];
  /**
   * Set inside a paragraph, so it should be inline content; a block element there is invalid HTML.
   */
  children?: ReactNode;
};

/** What a whole report comes to: its score, its verdict in words, and the figures behind it. */
export function VerdictPanel({ label, score, tone, heading, line, facts, children }: Props) {
  return (
    <Card className={`verdict-panel verdict-panel--${tone}`} label={label}>
      <ProgressRing value={score}>
        <strong>{score.toFixed(1)}%</strong>
      </ProgressRing>
      <div>
        <p className="eyebrow">Current authorized scope</p>
        <h2>{heading}</h2>
        <p className="verdict-panel__line">{line}</p>
        <p>{children}</p>
      </div>
      <FactList facts={facts} />
    </Card>
  );
}
