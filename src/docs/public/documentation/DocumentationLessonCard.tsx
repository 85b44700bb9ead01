/*
 * Renders a fixed card that invites the reader to the flowchart page. It takes no props and asks
 * for no session: whether a reader may see it is decided by DocumentationArticle, which mounts it
 * only for administrators in the embedded page. The role badge is plain text and follows no check.
 */
import { ArrowRight } from 'lucide-react';
import { Link } from 'react-router';
import { Badge } from '@/app/ui/Badge';
import { Card } from '@/app/ui/Card';
import './DocumentationLessonCard.css';

/**
 * Another place that mounts this card has to bring its own role condition, since nothing in here
 * looks at the user. The Link moves within the app through the router, without reloading the page,
 * so its target must match a route of the app. The arrow is hidden from screen readers because the
 * words beside it already name the action.
 */
export function DocumentationLessonCard() {
  return (
    <Card
      eyebrow="Administrator lesson"
      title="Explore how every Tavrel module works"
      aside={<Badge tone="info">Admin / Superadmin</Badge>}
    >
      <p>
        Open the dedicated RBAC flowchart and use its tabs to study the system flow, Agile process, and
        development-method comparison.
      </p>
      <div className="lesson-launcher">
        <div>
          <strong>Interactive system flow and methodology guide</strong>
          <p>
            Trace role-filtered login and module branches, then study how Agile and alternative development
            methods apply across Tavrel.
          </p>
        </div>
        <Link to="/documentation/flowchart" className="button button--primary" data-print="hide">
          Open flow explorer
          <ArrowRight size={17} aria-hidden />
        </Link>
      </div>
    </Card>
  );
}
