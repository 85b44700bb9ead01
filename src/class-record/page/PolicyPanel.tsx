/*
 * Shows which grading policy applies to the open record, with its order, classification and mode,
 * and a preview link if the policy has a document URL. It depends on the policy alone and, being
 * memoized, renders again only when it gets another policy object.
 */
import { FileText } from 'lucide-react';
import { memo } from 'react';
import { PreviewLink } from '@/app/documents/PreviewLink';
import { Badge } from '@/app/ui/Badge';
import type { GradingPolicy } from '../types';

export const PolicyPanel = memo(function PolicyPanel({ policy }: { policy: GradingPolicy }) {
  const { order, order_url, classification, grading_mode, exam_mode } = policy;
  // Any mode other than zero_based, a missing one included, falls to the adjusted text.
  const mode =
    grading_mode === 'zero_based' ? 'Zero-based grading' : 'Adjusted transmutation for SY 2026–2027';
  return (
    <section className="grading-policy">
      <div className="grading-policy__text">
        <p className="eyebrow">Official grading policy</p>
        <p>
          <strong>{order}</strong> {classification} · {mode}
        </p>
      </div>
      <Badge>Recommended weights · adjustment enabled</Badge>
      {exam_mode === 'standard' && <Badge>EXs: ST1 30% · ST2 30% · TE 40%</Badge>}
      {order_url && (
        <PreviewLink href={order_url} documentTitle={order} data-print="hide">
          <FileText size={15} aria-hidden /> View Morvad Order PDF
        </PreviewLink>
      )}
    </section>
  );
});
