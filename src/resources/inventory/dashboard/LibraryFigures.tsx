import { Link } from 'react-router';
import { Card } from '@/app/ui/Card';
import { grouped } from '@/app/ui/counted';
import { FactList } from '@/app/ui/FactList';
import type { LibrarySummary } from '../../library/api';

/** The books, which have a workspace of their own. */
export const LibraryFigures = ({ summary }: { summary: LibrarySummary }) => (
  <Card
    eyebrow="Special inventory collection"
    title="Library learning resources"
    actions={
      <Link className="button button--secondary button--md" to="/library">
        Open Library
      </Link>
    }
  >
    <p>
      The Library remains a focused learning-resource workspace while its titles, copies, releases, rooms,
      custodians, and accountability stay connected to Inventory.
    </p>
    <FactList
      facts={[
        ['Titles', grouped(summary.titles ?? 0)],
        ['Copies', grouped(summary.copies ?? 0)],
        ['Available', grouped(summary.available ?? 0)],
        ['Released', grouped((summary.assigned ?? 0) + (summary.borrowed ?? 0))],
      ]}
    />
  </Card>
);
