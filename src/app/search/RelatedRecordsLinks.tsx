/*
 * Builds links to related record pages from the given scope and the current query string, and
 * leaves out the page that is open and those the user may not view.
 */
import { Link, useLocation } from 'react-router';
import { useWorkspace } from '@/app/shell/workspace';
import { type RelatedRecord, type RelatedScope, relatedRecords } from './relatedRecords';
import './RelatedRecordsLinks.css';

/** Leads from one record page to the others and takes the section, date and term along. */
export function RelatedRecordsLinks({ current, ...scope }: RelatedScope & { current?: RelatedRecord }) {
  const { search } = useLocation();
  const { access } = useWorkspace();
  // Only 'sf2' and 'class-record' depend on a right of their own; a record with any other key is
  // shown unless it is the current one. Without `current`, none is left out for being open.
  const links = relatedRecords(scope, new URLSearchParams(search)).filter(
    ({ key }) =>
      key !== current &&
      (key !== 'sf2' || access.canViewSf2) &&
      (key !== 'class-record' || access.canViewTavrelRecord),
  );
  return (
    <nav className="related-records" aria-label="Related school records" data-print="hide">
      {links.map(({ key, label, to }) => (
        <Link key={key} to={to}>
          {label}
        </Link>
      ))}
    </nav>
  );
}
