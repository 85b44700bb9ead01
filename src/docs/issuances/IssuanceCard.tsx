/*
 * Draws one issuance as a list item, which belongs inside a list element of the caller. The card
 * keeps no state: the title and the button 'View details & PDF' both call `onOpen`, and the caller
 * decides what opens. The link to the source is separate from these and leaves the card closed.
 */
import { ExternalLink, FileText } from 'lucide-react';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { formatPublishedAt, kindOfIssuance } from './issuances';
import type { Issuance } from './records';
import './IssuanceCard.css';

type Props = { issuance: Issuance; onOpen: () => void };

/** The button around the title covers the card, except for the actions. */
export function IssuanceCard({ issuance, onOpen }: Props) {
  const { title, search_snippet, description, issued_at, cached, source_url } = issuance;
  return (
    <li className="issuance-card">
      <div className="issuance-card__text">
        <p className="eyebrow">{kindOfIssuance(issuance)}</p>
        <h2>
          <button type="button" aria-label={`View ${title}`} onClick={onOpen}>
            {title}
          </button>
        </h2>
        <p className="issuance-card__excerpt">
          {search_snippet || description || 'Official issuance from the source agency.'}
        </p>
        <p className="issuance-card__state">
          {formatPublishedAt(issued_at)}
          {cached ? (
            <Badge tone="success">Cached & searchable</Badge>
          ) : (
            <Badge>Downloads on first view</Badge>
          )}
        </p>
      </div>
      <div className="issuance-card__actions" data-print="hide">
        <Button variant="primary" size="sm" icon={FileText} onClick={onOpen}>
          View details & PDF
        </Button>
        {source_url && /^https?:\/\//i.test(source_url) && (
          <a
            className="button button--secondary button--sm"
            href={source_url}
            target="_blank"
            rel="noreferrer"
            // A PDF opens in the viewer, under this name.
            data-pdf-title={title}
          >
            <ExternalLink size={15} aria-hidden />
            Source
          </a>
        )}
      </div>
    </li>
  );
}
