/*
 * Tells the user that an address leads nowhere and offers a link to the start page, without
 * reading the address or the session.
 */
import { ArrowLeft } from 'lucide-react';
import { Link } from 'react-router';
import './NotFoundPage.css';

export function NotFoundPage() {
  return (
    <main className="not-found-page">
      <p className="eyebrow">404</p>
      <h1>That Nimbra page was not found.</h1>
      <p>The link may be outdated or unavailable to this application.</p>
      <Link className="button button--primary button--md" to="/">
        <ArrowLeft size={17} aria-hidden />
        Return to overview
      </Link>
    </main>
  );
}
