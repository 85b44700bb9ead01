/*
 * Shows a fixed 404 notice with a link to the start page. It reads neither session nor workspace,
 * so it can be drawn for a visitor who isn't signed in.
 */
import { ArrowLeft } from 'lucide-react';
import { Link } from 'react-router';
import { SchoolPicture } from '@/app/sign-in/SchoolPicture';
import '@/app/sign-in/SchoolMorning.css';
import './NotFoundPage.css';

export function NotFoundPage() {
  return (
    <main className="school-morning not-found-page">
      <p>404</p>
      <h1>That Nimbra page was not found.</h1>
      <p>The link may be outdated or unavailable to this application.</p>
      <Link className="button button--secondary button--md" to="/">
        <ArrowLeft size={17} aria-hidden />
        Return to overview
      </Link>
      <SchoolPicture />
    </main>
  );
}
