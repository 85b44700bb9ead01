/*
 * Wraps the content of a profile tab in a card with a heading, an optional text and one place for
 * either a link or actions.
 */
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { Card } from '@/app/ui/Card';
import './ProfilePanel.css';

type Props = {
  eyebrow: string;
  title: string;
  text?: string;
  /** To the page that owns these records. */
  link?: readonly [label: string, to: string];
  /**
   * Shown when there is no link; a link takes the same place and wins if both are given.
   */
  actions?: ReactNode;
  children?: ReactNode;
};

/** The sheet under a tab of the own profile. */
export function ProfilePanel({ eyebrow, title, text, link, actions, children }: Props) {
  // Without a link both names are undefined, and the test of "to" falls through to the actions.
  const [label, to] = link ?? [];
  return (
    <Card
      className="profile-panel"
      eyebrow={eyebrow}
      title={title}
      actions={
        to ? (
          <Link className="button button--secondary button--sm" to={to}>
            {label}
          </Link>
        ) : (
          actions
        )
      }
    >
      {text && <p className="profile-panel__text">{text}</p>}
      {children}
    </Card>
  );
}
