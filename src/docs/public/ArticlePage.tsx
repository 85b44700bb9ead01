import { type ReactNode, useEffect } from 'react';
import { Link, useLocation } from 'react-router';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { anchorOf } from './anchorOf';
import './ArticlePage.css';

type Props = {
  eyebrow?: string;
  title: string;
  lead: string;
  /** The headings that a reader may look for. */
  topics: readonly string[];
  children: ReactNode;
};

/** A text to read, with a list of what is in it. */
export function ArticlePage({ eyebrow = 'Nimbra public information', title, lead, topics, children }: Props) {
  useTopicOfAddress();
  const isWide = useMediaQuery('desk');
  return (
    <article className="article-page">
      <div className="article-page__columns">
        <header>
          <p className="eyebrow">{eyebrow}</p>
          <h1>{title}</h1>
          <p className="article-page__lead">{lead}</p>
        </header>
        <details key={String(isWide)} className="article-page__topics" open={isWide} data-print="hide">
          <summary>On this page</summary>
          <nav aria-label="On this page">
            {topics.map((topic) => (
              <Link key={topic} to={{ hash: anchorOf(topic) }}>
                {topic}
              </Link>
            ))}
          </nav>
        </details>
        <div className="article-page__text">{children}</div>
      </div>
    </article>
  );
}

/** The router moves to another address without the browser's own jump to the place that it names. */
function useTopicOfAddress(): void {
  const { hash, key } = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same link pressed again leads there again
  useEffect(() => {
    if (!hash) return;
    // After the frame around the page has gone to its top.
    const frame = requestAnimationFrame(() => {
      const place = document.getElementById(hash.slice(1));
      place?.scrollIntoView();
      place?.focus({ preventScroll: true });
    });
    return () => cancelAnimationFrame(frame);
  }, [hash, key]);
}
